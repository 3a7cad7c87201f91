#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

enum class FbxConstraintType : std::int32_t {
    kUnspecified = 0,
    kPosition = 1,
    kRotation = 2,
    kScale = 3,
    kParent = 4,
    kSingleChainIK = 5,
    kAim = 6,
    kCharacter = 7,
    kCustom = 8,
};

/// Ties an object to others, its sources: it follows them, looks at them and the like. Scenes store
/// constraints; nothing here evaluates them.
///
///     auto* constraint = FbxConstraintParent::CreateInContainer(scene, "Carry");
///     constraint->SetConstrainedObject(box);
///     constraint->AddConstraintSource(hand, 100);
class FbxConstraint : public FbxObject {
    FBX_OBJECT_CLASS(FbxConstraint, FbxObject)
public:
    virtual FbxConstraintType GetConstraintType() const { return FbxConstraintType::kUnspecified; }

    // Kinds that don't constrain one object answer false or null; kinds without sources have none.

    /// Constrains this object instead of the former one.
    bool SetConstrainedObject(FbxObject* object) { return ConstrainedObject().SetReferredObject(object); }
    FbxObject* GetConstrainedObject() const { return ConstrainedObject().GetReferredObject(); }
    int GetConstraintSourceCount() const { return Source().GetSrcObjectCount(); }
    FbxObject* GetConstraintSource(int index) const { return Source().GetSrcObject(index); }

    // The weight of a source is a property that bears the source's name: one that gets another name is back
    // at 100, the weight of all sources that were given none.

    double GetSourceWeight(const FbxObject* source) const;
    void SetSourceWeight(const FbxObject* source, double weight);
    static FbxUtf8String GetSourceWeightPropertyName(const FbxObject& source);

    /// A reference to the constrained object; invalid for kinds that don't constrain one object.
    virtual FbxPropertyRef ConstrainedObject() const { return {}; }
    /// A reference to the sources; invalid for kinds without sources.
    virtual FbxPropertyRef Source() const { return {}; }

    enum PropertyId { kActive = FbxObject::kPropertyEnd, kLock, kWeight, kPropertyEnd };
    FbxPropertyT<bool> Active() const { return Property<bool>(kActive); }
    FbxPropertyT<bool> Lock() const { return Property<bool>(kLock); }
    FbxPropertyT<double> Weight() const { return Property<double>(kWeight); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

    /// Adds a source with its weight. One that is there already gets the new weight.
    void AddSource(FbxPropertyRef sources, FbxObject* source, double weight);
};

}  // namespace fbxkit
