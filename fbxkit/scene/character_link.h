#pragma once

#include <cstdint>

namespace fbxkit {

class FbxCharacterLinkOwner;

/// A place in a character that refers to a node. The node lists them, so that
/// characters don't keep pointing at it when it ends.
struct FbxNodeCharacterLink {
    enum Kind : std::int32_t {
        kCharacterLink = 0,
        kControlSetLink = 1,
        kControlSetEffector = 2,
        kControlSetAuxEffector = 3,
    };

    FbxCharacterLinkOwner* character = nullptr;
    std::int32_t kind = kCharacterLink;
    std::int32_t id = 0;
    std::int32_t subId = 0;  // only used by the last kind

    bool operator==(const FbxNodeCharacterLink&) const = default;
};

/// A character, as nodes see it.
class FbxCharacterLinkOwner {
public:
    /// The node of this link is about to end.
    virtual void ForgetLinkedNode(const FbxNodeCharacterLink& link) = 0;

protected:
    ~FbxCharacterLinkOwner() = default;
};

}  // namespace fbxkit
