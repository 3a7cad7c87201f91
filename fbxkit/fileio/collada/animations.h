#pragma once

#include <string_view>

#include "fbxkit/fileio/collada/anim_channel.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/property_ref.h"

struct _xmlNode;

namespace fbxkit {

class FbxAnimLayer;
class FbxColladaContext;
class FbxNode;
struct FbxTransformMatrix;

/// Gives properties the curves that the document has for them. A target path is what a channel names: the id
/// of an element, "/" and the sid of the value, perhaps with a component behind it ("box/translate.X").
class FbxColladaAnimations {
public:
    explicit FbxColladaAnimations(FbxColladaContext& context) : context(context), sources(context) {}

    /// Finds the channels and clips of the document, and makes the stack "Take 001" with "Layer0" for what is
    /// in no clip.
    void IndexDocument();

    bool IsAnimated(std::string_view targetPath) const { return targets.contains(targetPath); }
    /// No channel name means the first channel of the property. The scale leads from the document's
    /// values to those of the property. False when nothing animates the path, and when the animation can't be
    /// read.
    bool AnimateProperty(FbxPropertyRef property, std::string_view targetPath, FbxTextView channelName = {},
                         double scale = 1);
    /// For a whole matrix. `outer` holds the node's transform elements before it, `inner` those behind it.
    /// False only when the animation can't be read.
    bool AnimateNodeMatrix(FbxNode& node, std::string_view targetPath, const FbxTransformMatrix& outer,
                           const FbxTransformMatrix& inner);

private:
    struct Channel {
        FbxColladaSampler sampler;
        std::size_t clip = 0;
        double lengthFactor = 1;  // from the animation's unit of length to the document's
    };
    struct Clip {
        FbxUtf8String name;
        FbxAnimLayer* layer = nullptr;  // once an animation needs it
    };
    using ClipIndices = HashMap<FbxUtf8String, std::size_t>;  // by the ids of animations

    ClipIndices IndexClips();
    void IndexChannels(const _xmlNode* animation, std::size_t clip);
    FbxColladaSampler FindSources(const _xmlNode* sampler) const;
    double GetLengthFactor(const _xmlNode* animation) const;
    FbxAnimLayer& GetLayer(std::size_t clip);

    FbxColladaContext& context;
    HashMap<FbxUtf8String, Vector<Channel>> targets;
    Vector<Clip> clips;  // the first is for what is in none
    FbxColladaKeySources sources;
};

}  // namespace fbxkit
