#include "formats/ChunkData.h"

#include "formats/PrayFormat.h"

const ChunkData::Bytes* ChunkData::GetCompressed(wxString& error) const
{
    Bytes& compressed = m_contents->compressed;
    if (Bytes fresh; compressed.empty()) {
        if (!PrayFormat::Compress(Get(), fresh, error))
            return nullptr;
        compressed.assign(fresh.begin(), fresh.end()); // without the room that it could have needed
    }
    return &compressed;
}
