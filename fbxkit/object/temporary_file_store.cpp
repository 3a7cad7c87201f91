#include "fbxkit/object/temporary_file_store.h"

namespace fbxkit {

bool FbxTempFileObjectStore::UnloadContent(FbxObject& object) {
    const auto* content = dynamic_cast<const FbxStoredContent*>(&object);
    if (!content || !stream.Open(nullptr)) return false;
    stream.Seek(0, kSeekEnd);
    const std::int64_t place = stream.GetPosition();
    stream.ClearError();
    const bool isWritten = content->ContentWriteTo(stream);
    stream.Seek(0, kSeekEnd);  // writes what is still in memory
    if (!isWritten || stream.GetError() != 0) return false;
    places[object.GetUniqueId()] = place;
    return true;
}

bool FbxTempFileObjectStore::LoadContent(FbxObject& object) {
    auto* content = dynamic_cast<FbxStoredContent*>(&object);
    const auto place = places.find(object.GetUniqueId());
    if (!content || place == places.end()) return false;
    stream.SetPosition(place->second);
    return content->ContentReadFrom(stream);
}

void FbxTempFileObjectStore::Reset() {
    stream.Flush();
    places.clear();
}

}  // namespace fbxkit
