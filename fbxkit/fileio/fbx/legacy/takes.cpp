#include "fbxkit/fileio/fbx/legacy/takes.h"

#include <map>
#include <set>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/fbx/legacy/channels.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/fileio/fbx/take_file.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/take_record.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

FbxUtf8String GetCurrentTakeName(const FbxLegacyReadEngine& engine) {
    return engine.importer.GetIOSettings().ReadString(fbx_options::kCurrentTakeName, "");
}

/// Properties that have the values of the current take.
using SettledProperties = std::set<FbxPropertyRef>;

/// Puts one take into its animation stack.
class TakeReader {
public:
    /// `file` is the scene's file, or the take's own when it has one.
    TakeReader(FbxLegacyReadEngine& engine, FbxFieldFile& file, FbxAnimStack& stack,
               SettledProperties& settled)
        : engine(engine),
          file(file),
          scene(*engine.scene),
          stack(stack),
          settled(settled),
          isNewStack(!stack.GetSrcObject<FbxAnimLayer>()),
          isVersion5(engine.file.GetVersionNumber() < 6000),
          isCurrent(stack.GetNameAsString() == GetCurrentTakeName(engine)) {}

    void Read(FbxTakeRecord& take) {
        ReadLayerNames(take);
        ReadTimeWarps(take.name);
        while (file.OpenNextField()) {
            if (FbxObject* const object = FindAnimatedObject(file.NextString())) ReadObject(*object);
        }
    }

private:
    void ReadLayerNames(FbxTakeRecord& take);
    void ReadTimeWarps(std::string_view takeName);
    FbxObject* FindAnimatedObject(std::string_view fullName) const;
    void ReadObject(FbxObject& object);
    void ReadProperty(const FbxPropertyRef& property);
    void MoveCurves(FbxLegacyCurveNode& from, FbxAnimCurveNode& to);
    FbxAnimLayer* GetLayer(int index);
    FbxAnimCurveNode* GetCurveNode(const FbxPropertyRef& property, int layer);

    FbxLegacyReadEngine& engine;
    FbxFieldFile& file;
    FbxScene& scene;
    FbxAnimStack& stack;
    SettledProperties& settled;
    const bool isNewStack;
    const bool isVersion5;
    const bool isCurrent;
    std::map<std::pair<FbxPropertyRef, int>, FbxAnimCurveNode*> curveNodes;  // by property and layer
    FbxLegacyTimeWarps timeWarps;
    HashMap<const FbxLegacyCurveNode*, FbxAnimCurve*> timeWarpCurves;
};

void TakeReader::ReadLayerNames(FbxTakeRecord& take) {
    const FbxFieldBlock block(file, "LayerNames");
    if (!block) return;
    file.ForEachField("LN", [&] {
        const std::int32_t id = file.NextInt();
        take.layers.push_back({file.NextString(), id});
    });
    take.currentLayer = file.ReadIntField("CurrentLayer", -1);
}

void TakeReader::ReadTimeWarps(std::string_view takeName) {
    FbxTimeWarpSet& curves = scene.CreateTimeWarpSet(takeName);
    const FbxFieldBlock block(file, "TimeWarps");
    if (!block) return;
    FbxLegacyChannelReader channels(file, engine.status);
    file.ForEachField("TW", [&] {
        const std::int32_t id = file.NextInt();
        const FbxFieldBlock content(file);
        Owned<FbxLegacyCurveNode> node = content ? channels.ReadNext() : nullptr;
        if (!node || timeWarps.contains(id)) return;
        FbxAnimCurve* curve = FbxAnimCurve::CreateInContainer(&scene, node->GetUserName());
        if (node->GetCurve()) curve->SetKFCurve(std::move(*node->GetCurve()));
        curves.Add(id, curve);
        timeWarpCurves.emplace(node.get(), curve);
        timeWarps.emplace(id, std::move(node));
    });
}

/// Finds a node, constraint, generic node, texture or material by its full name. Null for other objects,
/// which had no animation in these versions.
FbxObject* TakeReader::FindAnimatedObject(std::string_view fullName) const {
    constexpr std::string_view kOtherTypes[] = {"Constraint::", "GenericNode::", "Texture::", "Material::"};
    FbxObject* object = engine.FindObject(fullName);
    FbxUtf8String typedName;
    if (!object) {  // FBX 5 may leave the type to the field
        typedName = FbxUtf8StringConcat(file.FieldName(), "::", FbxObject::StripTypePrefix(fullName));
        object = engine.FindObject(typedName);
        fullName = typedName;
    }
    const bool isOther = std::ranges::any_of(
        kOtherTypes, [&](std::string_view type) { return fullName.find(type) != fullName.npos; });
    return object && (isOther || object->Is<FbxNode>()) ? object : nullptr;
}

void TakeReader::ReadObject(FbxObject& object) {
    if (const FbxFieldBlock block(file); block)
        ForEachAnimatedProperty(file, object, [this](FbxPropertyRef property) { ReadProperty(property); });
}

/// Moves the curves of a property into the layers of the stack. In FBX 5 the value without animation stands
/// here too; that of the current take counts.
void TakeReader::ReadProperty(const FbxPropertyRef& property) {
    FbxAnimCurveNode* curveNode = GetCurveNode(property, 0);
    if (!curveNode) return;
    const Owned<FbxLegacyCurveNode> content = FbxLegacyCurveNode::CreateFor(*curveNode);
    FbxLegacyChannelReader(file, engine.status, &timeWarps, !engine.options.onlyStill).Read(*content);
    if (isVersion5 && (isCurrent || !settled.contains(property))) SetChannelValue(property, *content);
    if (isVersion5 && isCurrent) settled.insert(property);
    MoveCurves(*content, *curveNode);
    for (int i = 1; FbxLegacyCurveNode* layer = content->GetLayer(i); ++i) {
        if (FbxAnimCurveNode* const inLayer = GetCurveNode(property, i)) MoveCurves(*layer, *inLayer);
    }
}

void TakeReader::MoveCurves(FbxLegacyCurveNode& from, FbxAnimCurveNode& to) {
    const auto timeWarp = timeWarpCurves.find(from.GetTimeWarp().get());
    if (timeWarp != timeWarpCurves.end()) to.ConnectSrcObject(timeWarp->second);

    std::vector<FbxPropertyRef> channels = to.GetChannels();
    for (std::size_t i = 0; i < channels.size(); ++i) {
        const int index = static_cast<int>(i);
        const FbxLegacyCurveNode* channel = channels.size() == 1 ? &from : from.GetChild(index);
        KFCurve* keys = channel ? channel->GetCurve() : nullptr;
        if (!keys) continue;
        channels[i].Set(keys->GetDefaultValue());
        FbxAnimCurve* curve = channels[i].GetSrcObject<FbxAnimCurve>();
        if (!curve && keys->KeyGetCount() > 0) curve = to.CreateCurve(to.GetName(), index);
        if (curve) curve->SetKFCurve(std::move(*keys));
    }
}

FbxAnimLayer* TakeReader::GetLayer(int index) {
    if (auto* layer = stack.GetSrcObject<FbxAnimLayer>(index)) return layer;
    const bool isBase = index == 0 && !isVersion5;
    const FbxUtf8String name = isBase ? "Base Layer" : FbxUtf8StringConcat("Layer", index);
    FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(&scene, name);
    stack.ConnectSourceMember(layer);
    return layer;
}

/// The curve node of a property in a layer, made when there is none. A new stack has none, so the search
/// among those of all other takes, which can be very many, is left out.
FbxAnimCurveNode* TakeReader::GetCurveNode(const FbxPropertyRef& property, int layer) {
    FbxAnimCurveNode*& curveNode = curveNodes[{property, layer}];
    if (!curveNode) {
        curveNode = isNewStack ? GetLayer(layer)->CreateCurveNode(property)
                               : FbxGetCurveNode(property, GetLayer(layer), true);
    }
    return curveNode;
}

// Takes

/// Gives the document the picture of the take, unless the document has a picture.
void ReadTakeThumbnail(FbxLegacyReadEngine& engine) {
    FbxDocumentInfo* const info = engine.document.GetDocumentInfo();
    if (!info || info->GetThumbnail()) return;
    FbxPropertyBlockReader properties(engine.file, engine.status);
    info->SetThumbnail(ReadThumbnailField(engine.file, engine.manager, properties));
}

/// Reads the take in the current block into its stack, which is made when it is null. False when the take is
/// in a file of its own that isn't there.
bool ReadTake(FbxLegacyReadEngine& engine, FbxAnimStack*& stack, FbxTakeRecord& take,
              SettledProperties& settled) {
    FbxResultStatus status;
    FbxFieldFile takeFile(status);
    const std::string_view fileName = engine.file.ReadStringField("FileName");
    const bool hasOwnFile =
        OpenTakeFile(engine.file, fileName, engine.manager.GetService<FbxLoadBudget>(), takeFile);
    if (!fileName.empty() && !hasOwnFile && !engine.file.IsVersion2000OrLater()) return false;
    ReadTakeThumbnail(engine);
    if (!stack) stack = FbxAnimStack::CreateInContainer(engine.scene, take.name);
    TakeReader(engine, hasOwnFile ? takeFile : engine.file, *stack, settled).Read(take);
    return true;
}

}  // namespace

bool ReadTakes(FbxLegacyReadEngine& engine, std::span<const FbxTakeRecord> records) {
    const FbxIOSettings& settings = engine.importer.GetIOSettings();
    const bool isVersion5 = engine.file.GetVersionNumber() < 6000;
    // The takes of version 5 also say where nodes stand, even to those who want no animation.
    const bool isWanted = isVersion5 ? settings.ReadBool(fbx_options::kIncludeAnimation, true)
                                     : engine.options.animation && !engine.options.onlyStill;
    if (!engine.scene || !isWanted) return true;
    HashMap<FbxUtf8String, const FbxTakeRecord*> wanted;
    for (const FbxTakeRecord& record : records) {
        if (record.isSelected && !record.name.IsEmpty()) wanted.emplace(record.name, &record);
    }
    HashMap<FbxUtf8String, FbxAnimStack*> stacks;
    for (FbxAnimStack* stack : engine.scene->GetSrcObjects<FbxAnimStack>())
        stacks.emplace(stack->GetName(), stack);

    Vector<FbxTakeRecord> takes;
    SettledProperties settled;
    bool areRead = true;
    if (const FbxFieldBlock section(engine.file, "Takes"); section) {
        engine.file.ForEachField("Take", [&] {
            const auto found = wanted.find(engine.file.NextString());
            const FbxFieldBlock block(engine.file);
            if (!block || found == wanted.end()) return;
            FbxTakeRecord take = *found->second;
            wanted.erase(found);
            const bool isRead = ReadTake(engine, stacks[take.name], take, settled);
            if (isRead) takes.push_back(std::move(take));
            areRead &= isRead;
        });
    }
    engine.document.StoreTakeRecords(takes);
    for (const FbxTakeRecord& take : takes) MoveTake(*stacks[take.name], take);

    const FbxUtf8String current = GetCurrentTakeName(engine);
    if (engine.document.GetTakeRecord(current)) engine.document.ActiveAnimStackName().Set(current);
    return areRead;
}

}  // namespace fbxkit
