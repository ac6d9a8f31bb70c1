#include "Measure.h"
#include "core/AllCores.h"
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
    std::vector<Bytes> contents(document.files.size());
    DoOnAllCores(contents.size(), [&](std::size_t i) {
        const ChunkData& file = document.files[i].data;
        Bytes& data = contents[i];
        data.resize(file.size());
        uLongf size = data.size();
        wxString ignored;
        const Bytes& payload = *file.GetCompressed(ignored);
        uncompress(data.data(), &size, payload.data(), payload.size());
    });
    return contents;
}

} // namespace

/// Compares reading an agent file of 100 MB with zlib's own work on its chunks, both on all cores.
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
