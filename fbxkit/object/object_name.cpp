#include "fbxkit/object/object_name.h"

namespace fbxkit {

void FbxObjectName::SetName(std::string_view name) {
    if (!wasRenamed) {
        initialName.SwapBuffers(currentName);
        wasRenamed = true;
    }
    currentName = name;
}

void FbxObjectName::SetInitialName(std::string_view name) {
    currentName = name;
    initialName.Clear();
    wasRenamed = false;
}

FbxUtf8String FbxObjectName::GetNameWithoutNameSpace() const {
    const std::string_view name = currentName;
    const std::size_t position = nameSpace.IsEmpty() ? name.npos : name.find(nameSpace);
    if (position == name.npos) return currentName;
    FbxUtf8String result(name.substr(0, position));
    result += name.substr(position + nameSpace.GetLength());
    return result.Substring(1);  // without the separator behind the name space
}

std::vector<FbxUtf8String> FbxObjectName::GetNameSpaceParts(char separator) const {
    std::vector<FbxUtf8String> parts;
    std::string_view rest = nameSpace;
    while (!rest.empty()) {
        const std::size_t position = rest.rfind(separator);
        parts.emplace_back(rest.substr(position == rest.npos ? 0 : position + 1));
        rest = rest.substr(0, position == rest.npos ? 0 : position);
    }
    return parts;
}

}  // namespace fbxkit
