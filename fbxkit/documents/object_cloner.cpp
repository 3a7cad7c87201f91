#include "fbxkit/documents/object_cloner.h"

#include <algorithm>
#include <set>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

// What objects hold without connections

/// Lets an element of a cloned geometry refer to the clones of materials and textures; those without a clone
/// leave gaps. False when the two elements don't match.
bool ReassignElement(const FbxLayerElement* element, const FbxLayerElement* cloneElement,
                     const FbxCloneMap& map) {
    if (!element || !element->directArray || element->directArray->IsEmpty()) return true;
    if (!cloneElement || !cloneElement->directArray) return false;
    const std::span<const FbxObjectHandle> objects = element->directArray->View<FbxObjectHandle>();
    const std::span<FbxObjectHandle> clones = cloneElement->directArray->Edit<FbxObjectHandle>();
    if (clones.size() != objects.size()) return false;
    std::ranges::transform(objects, clones.begin(),
                           [&](const FbxObject* object) { return map.FindClone(object); });
    return true;
}

bool ReassignLayerElements(const FbxLayerContainer& container, const FbxLayerContainer& clone,
                           const FbxCloneMap& map) {
    bool isComplete = true;
    for (int i = 0; i < container.GetLayerCount(); ++i) {
        const FbxElementLayer* const cloneLayer = clone.GetLayer(i);
        if (!cloneLayer) return false;
        const auto reassign = [&](int kind) {
            isComplete &= ReassignElement(container.GetLayer(i)->GetElementOfKind(kind),
                                          cloneLayer->GetElementOfKind(kind), map);
        };
        reassign(FbxLayerElement::kMaterial);
        for (int channel = FbxLayerElement::kFirstChannel; channel <= FbxLayerElement::kLastChannel;
             ++channel) {
            reassign(channel);
        }
    }
    return isComplete;
}

/// Gives a cloned pose the entries of the original, for the clones of their nodes where there are any.
/// Connections alone would lose the matrices of the entries.
void ReassignPose(const FbxPose& pose, FbxPose& clone, const FbxCloneMap& map) {
    while (clone.GetEntryCount() > 0) clone.RemoveEntry(clone.GetEntryCount() - 1);
    for (int i = 0; i < pose.GetEntryCount(); ++i) {
        FbxNode* const node = pose.GetEntryNode(i);
        FbxObject* const nodeClone = map.FindClone(node);
        clone.AddNodeMatrix(nodeClone ? nodeClone->As<FbxNode>() : node, pose.GetEntryMatrix(i),
                            pose.IsEntryLocal(i));
    }
}

void ReassignCameraSwitcher(const FbxScene& scene, FbxScene& clone, const FbxCloneMap& map) {
    FbxObject* const switcher = map.FindClone(scene.GetCameraSettings().GetCameraSwitcher());
    if (switcher) clone.GetCameraSettings().SetCameraSwitcher(switcher->As<FbxCameraSwitcher>());
}

bool ReassignReferences(const FbxObject& object, FbxObject& clone, const FbxCloneMap& map) {
    if (const auto* pose = object.As<FbxPose>()) ReassignPose(*pose, static_cast<FbxPose&>(clone), map);
    if (const auto* scene = object.As<FbxScene>())
        ReassignCameraSwitcher(*scene, static_cast<FbxScene&>(clone), map);
    const auto* container = object.As<FbxLayerContainer>();
    return !container || ReassignLayerElements(*container, static_cast<FbxLayerContainer&>(clone), map);
}

// Connections

/// The property of another object that has the same name and place as this one.
FbxPropertyRef FindCounterpart(const FbxPropertyRef& property, const FbxObject& of) {
    return property.IsRoot() ? of.RootProperty()
                             : of.FindPropertyHierarchical(property.GetHierarchicalName());
}

class ConnectionCloner {
public:
    explicit ConnectionCloner(const FbxCloneMap& map) : map(map) {
        for (const auto& [object, entry] : map) clones.insert(entry.clone);
    }

    bool Clone(const FbxObject& object, const FbxCloneEntry& entry) const {
        constexpr std::uint32_t kClonedFlags = 0x7f;
        const FbxPropertyRef root = object.RootProperty();
        const FbxPropertyTable& table = *root.GetTable();
        bool isComplete = CloneLinks(root, entry.clone->RootProperty(), entry);
        // What an object doesn't hold itself is as in the clone.
        for (int id = table.NextOwnId(root.GetId()); id != -1; id = table.NextOwnId(id)) {
            const FbxPropertyRef property(&table, id);
            const std::uint32_t flags = property.GetOverriddenFlags() & kClonedFlags;
            if (flags == 0 && property.GetSrcCount() + property.GetDstCount() == 0) continue;
            FbxPropertyRef counterpart = FindCounterpart(property, *entry.clone);
            if (!counterpart.IsValid()) continue;
            isComplete &= CloneLinks(property, counterpart, entry);
            counterpart.TakeFlags(property.GetFlags(), flags);
        }
        return isComplete;
    }

private:
    bool CloneLinks(const FbxPropertyRef& property, FbxPropertyRef counterpart,
                    const FbxCloneEntry& entry) const {
        const bool hasSources = ConnectSources(property, counterpart, entry.sourcePolicy);
        const bool isPlaced =
            !entry.destinationPolicy || ConnectToDestinations(property, counterpart, entry.destinationPolicy);
        return hasSources && isPlaced;
    }

    bool ConnectSources(const FbxPropertyRef& property, FbxPropertyRef counterpart, int policy) const {
        bool isComplete = true;
        std::set<FbxPropertyRef> connected;  // so far; a node can have a material several times
        for (int i = 0; i < property.GetSrcCount(); ++i) {
            const FbxPropertyRef source = property.GetSrc(i);
            const FbxObject* const owner = source.GetOwner();
            if (!owner || (source.IsRoot() && FbxObjectCloner::IsBoundToGeometry(*owner))) continue;
            FbxPropertyRef newSource;
            if ((policy & FbxCloneEntry::kConnectClonesOfSources) && IsInSet(*owner)) {
                const FbxObject* const clone = map.FindClone(owner);
                isComplete &= clone != nullptr;
                if (clone) newSource = FindCounterpart(source, *clone);
            }
            if (!newSource.IsValid() && (policy & FbxCloneEntry::kConnectSources)) newSource = source;
            if (!newSource.IsValid()) continue;
            // Copying can have given the clone the sources of the original.
            if (newSource != source && counterpart.IsConnectedSrc(source)) counterpart.DisconnectSrc(source);
            if (!connected.contains(newSource) && counterpart.IsConnectedSrc(newSource)) continue;
            isComplete &= counterpart.ConnectSrc(newSource);
            connected.insert(newSource);
        }
        return isComplete;
    }

    /// Makes the clone a source of what the original is a source of, leaving out objects that have a clone or
    /// are one. Poses are left out as well: they have a matrix for each of their nodes.
    bool ConnectToDestinations(const FbxPropertyRef& property, FbxPropertyRef counterpart, int policy) const {
        bool isComplete = true;
        const FbxObject* rootNode = nullptr;
        for (int i = 0; i < property.GetDstCount(); ++i) {
            const FbxPropertyRef destination = property.GetDst(i);
            const FbxObject* const owner = destination.GetOwner();
            if (!owner || IsInSet(*owner) || clones.contains(const_cast<FbxObject*>(owner))) continue;
            if (FbxObjectCloner::IsBoundToGeometry(*owner) || owner == rootNode || owner->Is<FbxPose>())
                continue;
            if (!(policy & FbxCloneEntry::kConnectToDestinations) && !IsHolder(destination, property))
                continue;
            if (const FbxScene* scene = destination.IsRoot() ? owner->As<FbxScene>() : nullptr) {
                rootNode = scene->GetRootNode();
            } else if (!destination.IsConnectedSrc(counterpart)) {
                isComplete &= counterpart.ConnectDst(destination);
            }
        }
        return isComplete;
    }

    /// Whether the destination is where the object is: the node above it, or a collection. Others use it.
    static bool IsHolder(const FbxPropertyRef& destination, const FbxPropertyRef& object) {
        if (!destination.IsRoot() || !object.IsRoot()) return false;
        const FbxObject& owner = *destination.GetOwner();
        return owner.Is<FbxCollection>() || (owner.Is<FbxNode>() && object.GetOwner()->Is<FbxNode>());
    }

    bool IsInSet(const FbxObject& object) const { return map.contains(const_cast<FbxObject*>(&object)); }

    const FbxCloneMap& map;
    HashSet<FbxObject*> clones;
};

}  // namespace

// The set

bool FbxObjectCloner::CheckSameDocument(const FbxObject* object, const FbxObject* container) {
    if (!object || isSameDocument) return true;
    if (!container) return isSameDocument = true;
    if (container->Is<FbxDocument>()) return isSameDocument = object->IsConnectedDstObject(container);
    const std::vector<FbxDocument*> documents = object->GetDstObjects<FbxDocument>();
    return isSameDocument = std::ranges::any_of(documents, [=](const FbxDocument* document) {
               return container->IsConnectedDstObject(document);
           });
}

void FbxObjectCloner::AddDependents(FbxCloneMap& map, const FbxObject& object, const FbxCloneEntry& rules,
                                    const FbxObjectFilter* filter, int depth) const {
    FbxObjectSet dependents;
    FbxCollectConnectedObjects(dependents, &object, filter, depth);
    for (FbxObject* dependent : dependents) {
        if (!isSameDocument && dependent->Is<FbxAnimCurveNode>()) {
            FbxAnimLayer* const layer = dependent->GetDstObject<FbxAnimLayer>();
            FbxAnimStack* const stack = layer ? layer->GetDstObject<FbxAnimStack>() : nullptr;
            if (layer) map.try_emplace(layer, rules);
            if (stack) map.try_emplace(stack, rules);
        }
        map.try_emplace(dependent, rules);
    }
}

void FbxObjectCloner::AddCharacterDependents(const FbxObject& object, const FbxCloneMap& map,
                                             FbxObjectSet& found) {
    const FbxPropertyRef root = object.RootProperty();
    for (int i = 0; i < root.GetDstCount(); ++i) {
        const FbxPropertyRef user = root.GetDst(i);
        FbxObject* const owner = user.IsRoot() ? nullptr : user.GetOwner();
        const FbxCharacter* const character = owner ? owner->As<FbxCharacter>() : nullptr;
        if (!character || map.contains(owner)) continue;
        FbxObject* const input = character->GetInputObject();
        if (input && !map.contains(input)) found.insert(input);
        found.insert(owner);
    }
}

bool FbxObjectCloner::IsBoundToGeometry(const FbxObject& object) {
    const auto isChannelBound = [](const FbxObject* channel) {
        const auto* const blendShape = channel ? channel->GetDstObject<FbxBlendShape>() : nullptr;
        return blendShape && blendShape->GetDstObject<FbxGeometry>();
    };
    if (object.Is<FbxDeformer>()) return object.GetDstObject<FbxGeometry>();
    if (object.Is<FbxCluster>()) return object.GetDstObject<FbxDeformer>();
    if (object.Is<FbxBlendShapeChannel>()) return isChannelBound(&object);
    return object.Is<FbxShape>() && isChannelBound(object.GetDstObject<FbxBlendShapeChannel>());
}

void FbxObjectCloner::RemoveBoundToGeometry(FbxCloneMap& map) {
    std::erase_if(map, [](const auto& item) { return !item.second.clone && IsBoundToGeometry(*item.first); });
}

bool FbxObjectCloner::CloneSet(FbxCloneMap& map, FbxObject* container) {
    bool isComplete = true;
    // Geometries add the clones of their deformers while they are cloned.
    for (auto& [object, entry] : map) {
        if (entry.clone) continue;
        // Members of a document that is cloned as well go there.
        FbxObject* const documentClone = map.FindClone(object->FindDocument());
        entry.clone = object->Clone(entry.kind, documentClone ? documentClone : container, &map);
        isComplete &= entry.clone != nullptr;
    }
    const ConnectionCloner connections(map);
    for (auto& [object, entry] : map) {
        if (!entry.clone) continue;
        if (!std::exchange(entry.layerElementsReassigned, true))
            isComplete &= ReassignReferences(*object, *entry.clone, map);
        if (!std::exchange(entry.connectionsCloned, true)) isComplete &= connections.Clone(*object, entry);
    }
    return isComplete;
}

FbxObject* FbxObjectCloner::CloneWithDependents(FbxObject* object, FbxCloneMap* map, FbxObject* container) {
    if (!object) return nullptr;
    FbxCloneMap ownMap;
    if (!map) map = &ownMap;
    FbxObjectCloner cloner;
    cloner.CheckSameDocument(object, container);
    const bool joins = cloner.isSameDocument;
    const FbxCloneEntry rules{.destinationPolicy = joins ? FbxCloneEntry::kConnectToHolders : 0};
    map->try_emplace(object,
                     FbxCloneEntry{.destinationPolicy = joins ? FbxCloneEntry::kConnectToDestinations : 0});
    cloner.AddDependents(*map, *object, rules);

    FbxObjectSet characters;
    for (const auto& [dependent, entry] : *map) {
        if (!IsBoundToGeometry(*dependent)) AddCharacterDependents(*dependent, *map, characters);
    }
    for (FbxObject* dependent : characters) {
        cloner.AddDependents(*map, *dependent, rules);
        map->try_emplace(dependent, rules);
    }
    RemoveBoundToGeometry(*map);
    return CloneSet(*map, container) ? map->FindClone(object) : nullptr;
}

}  // namespace fbxkit
