#include "fbxkit/documents/container_template.h"

#include <libxml/tree.h>

#include "fbxkit/documents/container.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxContainerTemplate::kContainerTemplateName, "containerTemplateName", kKStringType},
    {FbxContainerTemplate::kContainerTemplatePath, "containerTemplatePath", kKStringType},
    {FbxContainerTemplate::kContainerTemplatePackageName, "containerTemplatePackageName", kKStringType},
    {FbxContainerTemplate::kContainerTemplateVersion, "containerTemplateVersion", kKStringType},
};

template <class Visit>
void ForEachChild(const xmlNode& parent, std::string_view name, Visit visit) {
    for (const xmlNode* child = parent.children; child; child = child->next) {
        if (child->type == XML_ELEMENT_NODE && FbxXmlNameIs(child, name)) visit(*child);
    }
}

}  // namespace

void FbxContainerTemplate::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties(kProperties);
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
    return isInList ? extendTemplatePaths[static_cast<std::size_t>(index)] : FbxUtf8String();
}

}  // namespace fbxkit
