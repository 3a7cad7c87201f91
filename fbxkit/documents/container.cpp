#include "fbxkit/documents/container.h"

#include "fbxkit/documents/container_template.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxContainer::kTemplateName, .name = "templateName", .type = kKStringType},
    {.id = FbxContainer::kTemplatePath, .name = "templatePath", .type = kKStringType},
    {.id = FbxContainer::kTemplateVersion, .name = "templateVersion", .type = kKStringType},
    {.id = FbxContainer::kViewName, .name = "viewName", .type = kKStringType},
};

}  // namespace

void FbxContainer::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    containerTemplate = FbxContainerTemplate::Create(&GetContext(), GetName());
    if (containerTemplate) containerTemplate->container = this;
}

void FbxContainer::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxContainer>(kProperties);
}

void FbxContainer::Destruct(bool recursive) {
    if (containerTemplate) containerTemplate->container = nullptr;
    containerTemplate = nullptr;
    FbxObject::Destruct(recursive);
}

}  // namespace fbxkit
