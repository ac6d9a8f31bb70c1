#include "Measure.h"
#include "formats/AgentIO.h"

#include <zlib.h>

#include <cstdio>
#include <random>

using Bytes = std::vector<std::uint8_t>;

namespace {

/// Runs of like bytes, which compress about as well as the pictures that agents carry.
Bytes PictureLikeData(std::size_t size)
{
    std::mt19937 random(1);
    Bytes data(size);
    std::uint8_t colour = 0;
    for (std::uint8_t& byte : data) {
        if (random() % 4 == 0)
            colour = static_cast<std::uint8_t>(random() % 64);
        byte = colour;
    }
    return data;
}

std::vector<Bytes> InflateFiles(const AgentDocument& document)
{
    std::vector<Bytes> contents;
    for (const AgentFileBlock& file : document.files) {
        Bytes& data = contents.emplace_back(file.data.size());
        uLongf size = data.size();
        wxString ignored;
        const Bytes& payload = *file.data.GetCompressed(ignored);
        uncompress(data.data(), &size, payload.data(), payload.size());
    }
    return contents;
}

} // namespace

/// Compares reading an agent file of 100 MB with zlib's own work on its chunks.
int main()
{
    AgentDocument document;
    while (document.files.size() < 64)
        document.files.push_back({"picture.c16", true, PictureLikeData(4 << 20)});
    Bytes file;
    wxString error;
    if (!AgentIO::SaveToBuffer(document, file, error) || !AgentIO::LoadFromBuffer(file, document, error)) {
        std::fprintf(stderr, "%s\n", static_cast<const char*>(error.utf8_str()));
        return 1;
    }

    const double inflate = ShortestTime([&] { InflateFiles(document); }, 5);
    const double read = ShortestTime(
        [&] {
            AgentDocument copy;
            AgentIO::LoadFromBuffer(file, copy, error);
        },
        5);
    std::printf("%zu MB: read %.0f ms, inflate %.0f ms, ratio %.2f\n", file.size() / 1'000'000, read * 1e3,
                inflate * 1e3, read / inflate);
}
