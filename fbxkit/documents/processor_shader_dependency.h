#pragma once

#include "fbxkit/documents/processor.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxBindingTable;

/// Copies the shader files of binding tables, with all that these include, into one folder, so that they can
/// travel. The tables refer to the copies afterwards, and the copies to each other.
class FbxProcessorShaderDependency : public FbxProcessor {
    FBX_OBJECT_CLASS(FbxProcessorShaderDependency, FbxProcessor)
public:
    enum PropertyId {
        kRootProcessPath = FbxProcessor::kPropertyEnd,
        kCleanupOnDestroy,
        kAdditionalIncludePaths,
        kPropertyEnd
    };
    /// The folder for the copies. While this is empty, the first table makes a new folder among the temporary
    /// files.
    FbxPropertyT<FbxUtf8String> RootProcessPath() const { return Property<FbxUtf8String>(kRootProcessPath); }
    /// Whether Cleanup is called when the processor ends.
    FbxPropertyT<bool> CleanupOnDestroy() const { return Property<bool>(kCleanupOnDestroy); }
    /// Further folders with files to include. Kept for hosts: the processor doesn't search them.
    FbxPropertyT<FbxUtf8String> AdditionalIncludePaths() const {
        return Property<FbxUtf8String>(kAdditionalIncludePaths);
    }

    /// Removes all copies, and their folder when the processor made it.
    void Cleanup();

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;
    /// Copies the files of a binding table; other objects are left alone. False, with the table unchanged,
    /// when it names no files or one can't be copied.
    bool ProcessObject(FbxObject* object) override;

private:
    struct Include {
        std::size_t begin;  // of the directive, up to and with the closing mark
        std::size_t end;
        FbxUtf8String path;
    };

    bool PrepareFolder();
    bool ProcessShaderFiles(const FbxBindingTable& table);
    bool ProcessFile(const FbxUtf8String& path, int depth);
    bool ProcessIncludes(const FbxUtf8String& copy, int depth);
    FbxUtf8String MakeCopyPath(std::string_view sourcePath) const;
    bool FindIncludes(std::string_view text, Vector<Include>& includes) const;
    FbxUtf8String ReplaceIncludes(std::string_view text, const Vector<Include>& includes) const;

    FbxUtf8String ownFolder;
    Vector<FbxUtf8String> allCopies;
    // Of the current table.
    Vector<FbxUtf8String> copies;
    HashMap<FbxUtf8String, FbxUtf8String> copiesBySource;
    FbxReferenceResolver includeResolver;  // its projects are the folders of the files in process
};

}  // namespace fbxkit
