// Objects for tests of the floors below the scene: a context that knows what a
// document is, and a few classes to fill it with.
#pragma once

#include "fbxkit/object/collection.h"
#include "fbxkit/object/object.h"

namespace fbxkit::test {

/// Registers a class under a name for the whole test program.
template <class T>
FbxClassHandle RegisterClass(const FbxClassRecord::Names& names, FbxClassHandle parent) {
    static const FbxClassRecord record(names, parent, &FbxObjectClass<T>::Allocate);
    return FbxObjectClass<T>::Handle() = FbxClassHandle(&record);
}

/// Has a property of each common kind and refuses what its fields tell it to.
class TestThing : public FbxObject {
    FBX_OBJECT_CLASS(TestThing, FbxObject)

public:
    enum PropertyId { kWeight = FbxObject::kPropertyEnd, kPlace, kTitle, kPropertyEnd };
    FbxPropertyT<double> Weight() const { return Property<double>(kWeight); }
    FbxPropertyT<FbxVec3> Place() const { return Property<FbxVec3>(kPlace); }
    FbxPropertyT<FbxUtf8String> Title() const { return Property<FbxUtf8String>(kTitle); }

    bool refusesWrites = false;
    bool refusesConnections = false;
    std::vector<int> connectEvents;

    bool PropertyNotify(PropertyEvent event, FbxPropertyRef property) override {
        if (event == PropertyEvent::kSetRequest && refusesWrites) return false;
        return FbxObject::PropertyNotify(event, property);
    }
    bool ConnectNotify(const FbxConnectEvent& event) override {
        connectEvents.push_back(event.type);
        if (event.type == FbxConnectEvent::kConnectRequest && refusesConnections) return false;
        return FbxObject::ConnectNotify(event);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override {
        static constexpr FbxPropertyDefinition kProperties[] = {
            {.id = kWeight, .name = "Weight", .type = kNumberType, .value = 1.5},
            {.id = kPlace, .name = "Place", .type = kVectorType},
            {.id = kTitle, .name = "Title", .type = kKStringType, .value = "untitled"},
        };
        FbxObject::ConstructProperties(table);
        table.DefineProperties<TestThing>(kProperties);
    }
};

class TestDocument : public FbxCollection {
    FBX_OBJECT_CLASS(TestDocument, FbxCollection)
};

class TestContext : public FbxObjectContext {
public:
    TestContext() {
        RegisterClass<FbxObject>({.className = "FbxObject", .fbxTypeName = "Object"}, {});
        RegisterClass<FbxCollection>({"FbxCollection", "Collection", "", "Collection::"},
                                     FbxObject::ClassId());
        RegisterClass<TestThing>({"TestThing", "Thing", "Plain", "Thing::"}, FbxObject::ClassId());
        RegisterClass<TestDocument>({"TestDocument", "Document"}, FbxCollection::ClassId());
        SetKnownClasses({.document = TestDocument::ClassId(), .implementation = FbxObject::ClassId()});
    }
};

}  // namespace fbxkit::test
