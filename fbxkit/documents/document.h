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

/// A collection of objects that came from one file, together with what the file
/// says about itself as a whole. Documents can be members of other documents.
class FbxDocument : public FbxCollection {
    FBX_OBJECT_CLASS(FbxDocument, FbxCollection)
public:
    /// Null after Clear, until somebody sets one.
    FbxDocumentInfo* GetDocumentInfo() const { return documentInfo; }
    /// The document takes the information over and destroys what it had.
    void SetDocumentInfo(FbxDocumentInfo* info);

    // Animation stacks are members. A take record is what the file says of a stack, under the stack's name.

    FbxAnimStack* FindAnimStackByName(std::string_view name) const;
    bool HasAnimStackNamed(std::string_view name) const { return FindAnimStackByName(name) != nullptr; }
    std::vector<FbxUtf8String> CollectAnimStackNames() const;
    /// Creates a stack with an empty layer "Layer0". False when there is one of that name.
    bool ConstructAnimStackWithLayer(std::string_view name, FbxResultStatus* status = nullptr);
    bool DestroyAnimStackNamed(std::string_view name);
    /// Keeps a copy of the record and lets the stack take its description and time spans from it. False when
    /// there is no stack of that name.
    bool StoreTakeRecord(const FbxTakeRecord& record);
    /// The same for many.
    void StoreTakeRecords(std::span<const FbxTakeRecord> records);
    /// Null when the stack has none. Storing and copying records moves them.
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

    /// The object's name behind those of the documents around it: "Top::Sub::Cube".
    static FbxUtf8String GetDocumentPathName(const FbxObject& object);
    /// The documents with objects that take values from members of this one.
    std::vector<FbxDocument*> ListDerivingDocuments() const;
    /// The members of the other document, and of those in it, that take values from this one or its members.
    std::vector<FbxObject*> ListDerivingObjects(const FbxDocument& other) const;
    /// Moves to another document. Members stay with this one.
    void SetDocument(FbxObject* document) override;

    // Content that can leave memory. The peripheral stays the caller's.

    void SetOffloadPeripheral(FbxContentStore* peripheral) { offloadPeripheral = peripheral; }
    FbxContentStore* GetOffloadPeripheral() const { return offloadPeripheral; }
    FbxContentStore* GetContentStore() const override { return offloadPeripheral; }
    /// Both answer how many members were moved.
    int OffloadMembers(FbxResultStatus* status = nullptr);
    int ReloadMembers(FbxResultStatus* status = nullptr);

    // Copies.

    /// Takes over what the other document says about itself, not its members. Its take records join those
    /// that are here.
    FbxObject& Copy(const FbxObject& other) override;
    /// Lets the members go and destroys the document information.
    bool Clear() override;
    void Compact() override;

    // Properties.

    enum PropertyId { kSourceObject = FbxCollection::kPropertyEnd, kActiveAnimStackName, kPropertyEnd };
    FbxPropertyRef SourceObject() const { return Property(kSourceObject); }
    /// The stack that a scene evaluates unless told otherwise.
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
