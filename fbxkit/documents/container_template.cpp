#include "fbxkit/documents/container_template.h"

#include <libxml/tree.h>

#include "fbxkit/documents/container.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {
namespace {

using Template = FbxContainerTemplate;
// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Template::kContainerTemplateName, .name = "containerTemplateName", .type = kKStringType},
    {.id = Template::kContainerTemplatePath, .name = "containerTemplatePath", .type = kKStringType},
    {.id = Template::kContainerTemplatePackageName, .name = "containerTemplatePackageName", .type = kKStringType},
    {.id = Template::kContainerTemplateVersion, .name = "containerTemplateVersion", .type = kKStringType},
};
// clang-format on

template <class Visit>
void ForEachChild(const xmlNode& parent, std::string_view name, Visit visit) {
    for (const xmlNode* child = parent.children; child; child = child->next) {
        if (child->type == XML_ELEMENT_NODE && FbxXmlNameIs(child, name)) visit(*child);
    }
}

}  // namespace

void FbxContainerTemplate::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxContainerTemplate>(kProperties);
}

void FbxContainerTemplate::Destruct(bool recursive) {
    if (container) container->containerTemplate = nullptr;
    container = nullptr;
    FbxObject::Destruct(recursive);
}

void FbxContainerTemplate::ParseTemplate(std::string_view filePath,
                                         FbxDynArray<FbxUtf8String>& extendedNames) const {
    Vector<char> text;
    if (!FbxReadFileContent(filePath, text)) return;
    const FbxXmlTree root = FbxXmlLoadMemory({text.data(), text.size()});
    if (!FbxXmlNameIs(root.get(), "templates")) return;
    ForEachChild(*root, "template", [&](const xmlNode& element) {
        ForEachChild(element, "extends", [&](const xmlNode& extends) {
            extendedNames.Append(FbxXmlGetAttributeText(&extends, "template"));
        });
    });
}

FbxUtf8String FbxContainerTemplate::GetExtendTemplatePathAt(int index) const {
    const bool isInList = index >= 0 && index < GetExtendTemplateCount();
    return isInList ? extendTemplatePaths[index] : FbxUtf8String();
}

}  // namespace fbxkit
