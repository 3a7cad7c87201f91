#pragma once

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxContainer;

/// What containers of a kind look like, as a template file describes it. The file is XML; its "template"
/// elements may extend other templates by name.
class FbxContainerTemplate : public FbxObject {
    FBX_OBJECT_CLASS(FbxContainerTemplate, FbxObject)
public:
    /// Appends the names of the templates that those in the file extend, in the order of the file; none when
    /// it can't be read or is no template file.
    void ParseTemplate(std::string_view filePath, FbxDynArray<FbxUtf8String>& extendedNames) const;

    // The paths of the templates that this one extends. Only callers change this list: parsing doesn't.

    void AddExtendTemplatePath(std::string_view path) { extendTemplatePaths.Append(FbxUtf8String(path)); }
    int GetExtendTemplateCount() const { return extendTemplatePaths.ItemCount(); }
    /// Empty when there is no path of that index.
    FbxUtf8String GetExtendTemplatePathAt(int index) const;
    void ClearExtendTemplate() { extendTemplatePaths.Clear(); }

    enum PropertyId {
        kContainerTemplateName = FbxObject::kPropertyEnd,
        kContainerTemplatePath,
        kContainerTemplatePackageName,
        kContainerTemplateVersion,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> ContainerTemplateName() const {
        return Property<FbxUtf8String>(kContainerTemplateName);
    }
    FbxPropertyT<FbxUtf8String> ContainerTemplatePath() const {
        return Property<FbxUtf8String>(kContainerTemplatePath);
    }
    FbxPropertyT<FbxUtf8String> ContainerTemplatePackageName() const {
        return Property<FbxUtf8String>(kContainerTemplatePackageName);
    }
    FbxPropertyT<FbxUtf8String> ContainerTemplateVersion() const {
        return Property<FbxUtf8String>(kContainerTemplateVersion);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;

private:
    friend class FbxContainer;

    FbxDynArray<FbxUtf8String> extendTemplatePaths;
    FbxContainer* container = nullptr;  // that it was made for
};

}  // namespace fbxkit
