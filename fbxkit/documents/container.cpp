#include "fbxkit/documents/container.h"

#include "fbxkit/documents/container_template.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxContainer::kTemplateName, "templateName", kKStringType},
    {FbxContainer::kTemplatePath, "templatePath", kKStringType},
    {FbxContainer::kTemplateVersion, "templateVersion", kKStringType},
    {FbxContainer::kViewName, "viewName", kKStringType},
};

}  // namespace

void FbxContainer::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    containerTemplate = FbxContainerTemplate::Create(&GetContext(), GetName());
    if (containerTemplate) containerTemplate->container = this;
}

void FbxContainer::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

void FbxContainer::Destruct(bool recursive) {
    if (containerTemplate) containerTemplate->container = nullptr;
    containerTemplate = nullptr;
    FbxObject::Destruct(recursive);
}

}  // namespace fbxkit
