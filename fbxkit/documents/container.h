#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxContainerTemplate;

/// Stands for a group of objects that was made after a template, and names the template and the view in which
/// an application shows the group.
class FbxContainer : public FbxObject {
    FBX_OBJECT_CLASS(FbxContainer, FbxObject)
public:
    /// The template that was made together with the container and bears its name. It outlives the container;
    /// null once it was destroyed itself.
    FbxContainerTemplate* GetContainerTemplate() const { return containerTemplate; }

    /// Adds a property. When there is one of that name, this one is answered, whatever its type.
    FbxPropertyRef CreateDynamicProperty(FbxTextView name, FbxValueType type, FbxTextView label = {}) {
        return FbxPropertyRef::FindOrCreateOnObject(this, type, name, label);
    }

    enum PropertyId {
        kTemplateName = FbxObject::kPropertyEnd,
        kTemplatePath,
        kTemplateVersion,
        kViewName,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> TemplateName() const { return Property<FbxUtf8String>(kTemplateName); }
    FbxPropertyT<FbxUtf8String> TemplatePath() const { return Property<FbxUtf8String>(kTemplatePath); }
    FbxPropertyT<FbxUtf8String> TemplateVersion() const { return Property<FbxUtf8String>(kTemplateVersion); }
    FbxPropertyT<FbxUtf8String> ViewName() const { return Property<FbxUtf8String>(kViewName); }

protected:
    void Construct(FbxObject* prototype) override;
    void ConstructProperties(FbxPropertyTable& table) override;
    void Destruct(bool recursive) override;

private:
    friend class FbxContainerTemplate;

    FbxContainerTemplate* containerTemplate = nullptr;
};

}  // namespace fbxkit
