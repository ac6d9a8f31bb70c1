#include "formats/PngDecoder.h"

#include <cstring>
#include <new>
#include <png.h>
#include <utility>

namespace {

/// The most that compressed data can grow, by the design of its compression.
constexpr std::uint64_t kMaxExpansion = 1032;

void TakeBytes(png_structp png, png_bytep out, std::size_t count)
{
    auto& rest = *static_cast<std::span<const std::uint8_t>*>(png_get_io_ptr(png));
    if (count > rest.size())
        png_error(png, "Unexpected end of data");
    std::memcpy(out, rest.data(), count);
    rest = rest.subspan(count);
}

void OnError(png_structp png, png_const_charp)
{
    png_longjmp(png, 1);
}

void OnWarning(png_structp, png_const_charp) {}

/// The library's state for one picture. Its functions leave by a jump on an error: whoever calls one sets the return
/// point first and holds nothing that would have to be destroyed.
class PngReader
{
public:
    explicit PngReader(std::span<const std::uint8_t> data)
        : m_rest(data), m_png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning))
    {
        if (m_png)
            m_info = png_create_info_struct(m_png);
        if (!m_info)
            return;
        png_set_read_fn(m_png, &m_rest, TakeBytes);
        // Only the picture itself is wanted. Texts and profiles beside it could unpack to gigabytes.
        png_set_keep_unknown_chunks(m_png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
    }
    ~PngReader() { png_destroy_read_struct(&m_png, &m_info, nullptr); }
    PngReader(const PngReader&) = delete;
    PngReader& operator=(const PngReader&) = delete;

    bool ReadHeader()
    {
        if (!m_info || setjmp(png_jmpbuf(m_png)))
            return false;
        png_read_info(m_png, m_info);
        return true;
    }

    std::uint32_t Width() const { return png_get_image_width(m_png, m_info); }
    std::uint32_t Height() const { return png_get_image_height(m_png, m_info); }
    /// The size of the picture's data before compression.
    std::uint64_t RawSize() const { return std::uint64_t{png_get_rowbytes(m_png, m_info)} * Height(); }

    /// Fills `pixels`, which has room for the whole picture.
    bool ReadPixels(std::uint32_t* pixels)
    {
        if (setjmp(png_jmpbuf(m_png)))
            return false;
        png_set_expand(m_png);
        png_set_strip_16(m_png);
        png_set_gray_to_rgb(m_png);
        png_set_add_alpha(m_png, 0xFF, PNG_FILLER_AFTER);
        const int passes = png_set_interlace_handling(m_png);
        png_read_update_info(m_png, m_info);
        for (int pass = 0; pass < passes; ++pass) {
            for (std::uint32_t row = 0; row < Height(); ++row)
                png_read_row(m_png, reinterpret_cast<png_bytep>(pixels + std::size_t{row} * Width()), nullptr);
        }
        png_read_end(m_png, nullptr);
        return true;
    }

private:
    std::span<const std::uint8_t> m_rest;
    png_structp m_png;
    png_infop m_info = nullptr;
};

} // namespace

bool DecodePng(std::span<const std::uint8_t> data, CobImage& picture, std::uint64_t maxPixels)
{
    PngReader reader(data);
    if (!reader.ReadHeader())
        return false;

    const std::uint64_t pixelCount = std::uint64_t{reader.Width()} * reader.Height();
    if (pixelCount > maxPixels || reader.RawSize() / kMaxExpansion > data.size())
        return false;

    CobImage decoded;
    decoded.width = static_cast<std::int32_t>(reader.Width());
    decoded.height = static_cast<std::int32_t>(reader.Height());
    try {
        decoded.pixels.resize(static_cast<std::size_t>(pixelCount));
    } catch (const std::bad_alloc&) {
        return false;
    }
    if (!reader.ReadPixels(decoded.pixels.data()))
        return false;
    picture = std::move(decoded);
    return true;
}
