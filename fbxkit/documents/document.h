#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/collection.h"
#include "fbxkit/object/take_record.h"

namespace fbxkit {

class FbxAnimStack;
class FbxDocumentInfo;
class FbxObjectFilter;
class FbxResultStatus;

/// A collection of objects that came from one file, together with what the file says about itself as a whole.
/// Documents can be members of other documents.
class FbxDocument : public FbxCollection {
    FBX_OBJECT_CLASS(FbxDocument, FbxCollection)
public:
    /// Where the file lay, who wrote it, and so on. Null after Clear, until somebody sets one.
    FbxDocumentInfo* GetDocumentInfo() const { return documentInfo; }
    /// Takes the information over and destroys what the document had before.
    void SetDocumentInfo(FbxDocumentInfo* info);

    // Animation stacks are members. A take record is what the file says of a stack, under the stack's name.

    FbxAnimStack* FindAnimStackByName(std::string_view name) const;
    bool HasAnimStackNamed(std::string_view name) const { return FindAnimStackByName(name) != nullptr; }
    /// The names of all stacks, in the order in which they joined.
    std::vector<FbxUtf8String> CollectAnimStackNames() const;
    /// Creates a stack with an empty layer "Layer0". False when the document has a stack of that name.
    bool ConstructAnimStackWithLayer(std::string_view name, FbxResultStatus* status = nullptr);
    /// False when the document has no stack of that name.
    bool DestroyAnimStackNamed(std::string_view name);
    /// Keeps a copy of the record and lets the stack take its description and time spans from it. False when
    /// there is no stack of that name.
    bool StoreTakeRecord(const FbxTakeRecord& record);
    /// Stores a copy of each record whose stack exists; others are left out. Faster than one by one.
    void StoreTakeRecords(std::span<const FbxTakeRecord> records);
    /// The record of the stack of that name; null when it has none. The pointer holds until another record is
    /// stored or the document is copied to.
    const FbxTakeRecord* GetTakeRecord(std::string_view name) const;

    // Top objects: those that an application shows first.

    bool IsTopObject(const FbxObject* object) const { return SourceObject().IsConnectedSrcObject(object); }
    int GetTopObjectCount(const FbxObjectFilter* filter = nullptr) const {
        return SourceObject().GetSrcCount(filter);
    }
    FbxObject* GetTopObjectAt(int index, const FbxObjectFilter* filter = nullptr) const {
        return SourceObject().GetSrc(index, filter).GetOwner();
    }

    // Nested documents.

    /// The name of an object behind the names of the documents that it is in: "Top::Sub::Cube".
    static FbxUtf8String GetDocumentPathName(const FbxObject& object);
    /// The documents that have objects made after a member of this document: such objects take their values
    /// from that member until they are given their own.
    std::vector<FbxDocument*> ListDerivingDocuments() const;
    /// The members of another document, and of documents in it, that were made after this document or one of
    /// its members.
    std::vector<FbxObject*> ListDerivingObjects(const FbxDocument& other) const;
    /// Moves this document, with its members, into another one. Null takes it out of the one that it is in.
    void SetDocument(FbxObject* document) override;

    // Taking the content of members (such as the points of a mesh) out of memory, into a store that the
    // caller provides and keeps.

    void SetOffloadPeripheral(FbxContentStore* peripheral) { offloadPeripheral = peripheral; }
    FbxContentStore* GetOffloadPeripheral() const { return offloadPeripheral; }
    FbxContentStore* GetContentStore() const override { return offloadPeripheral; }
    /// Moves the content of all members into the store and answers how many had any. 0, with a message in the
    /// status, when there is no store.
    int OffloadMembers(FbxResultStatus* status = nullptr);
    /// Brings the content of all members back and answers how many had been moved.
    int ReloadMembers(FbxResultStatus* status = nullptr);

    // Copies.

    /// Takes over what another document says about itself, not its members. Its take records are added to the
    /// present ones.
    FbxObject& Copy(const FbxObject& other) override;
    /// Removes all members, which stay alive, and destroys the document information.
    bool Clear() override;
    /// Gives back memory that the members don't need at present.
    void Compact() override;

    // Properties.

    enum PropertyId { kSourceObject = FbxCollection::kPropertyEnd, kActiveAnimStackName, kPropertyEnd };
    FbxPropertyRef SourceObject() const { return Property(kSourceObject); }
    /// The name of the stack that a scene is evaluated with unless another one is set.
    FbxPropertyT<FbxUtf8String> ActiveAnimStackName() const {
        return Property<FbxUtf8String>(kActiveAnimStackName);
    }

    /// Refuses a second connection of a member, and documents that contain themselves.
    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    ~FbxDocument() override;
    void Construct(FbxObject* prototype) override;
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;

    void RemoveAllTakeRecords() { Vector<FbxTakeRecord>().swap(takeRecords); }

private:
    friend class FbxDocumentInfo;
    int MoveContent(ContentResult (FbxObject::*move)(), FbxResultStatus* status);

    FbxDocumentInfo* documentInfo = nullptr;
    FbxContentStore* offloadPeripheral = nullptr;
    Vector<FbxTakeRecord> takeRecords;
};

}  // namespace fbxkit
