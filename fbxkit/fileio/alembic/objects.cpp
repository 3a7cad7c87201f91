#include "fbxkit/fileio/alembic/objects.h"

#include <algorithm>

namespace fbxkit {
namespace {

constexpr struct {
    std::string_view title;
    FbxAlembicSchema schema;
} kSchemas[] = {
    {"AbcGeom_Xform_v3", FbxAlembicSchema::kXform},
    {"AbcGeom_PolyMesh_v1", FbxAlembicSchema::kPolyMesh},
    {"AbcGeom_Curve_v2", FbxAlembicSchema::kCurves},
    {"AbcGeom_SubD_v1", FbxAlembicSchema::kSubD},
    {"AbcGeom_NuPatch_v2", FbxAlembicSchema::kNuPatch},
    {"AbcMaterial_Material_v1", FbxAlembicSchema::kMaterial},
};

bool IsInstance(const FbxOgawaObject& object) {
    return FbxOgawaFindMetadata(object.metadata, "isInstance") == "1";
}

std::int32_t FindInstanceSource(FbxOgawaArchive& archive, const FbxOgawaObject& instance) {
    const FbxOgawaCompound properties = archive.ReadProperties(instance);
    const FbxOgawaProperty* const path = properties.Find(".instanceSource");
    const Vector<FbxUtf8String> texts = path ? archive.ReadTexts(*path, 0) : Vector<FbxUtf8String>();
    const std::int32_t source = texts.empty() ? -1 : archive.FindObject(texts.front());
    if (source <= 0) throw FbxReadError("An instance has no source");
    return source;
}

/// Throws when an instance would be inside its own source, or deeper down than objects are.
void RequireOutside(const Vector<FbxAlembicObject>& list, std::int32_t parent, std::int32_t source) {
    constexpr int kDeepest = 1000;
    for (int depth = 0; parent >= 0; ++depth) {
        const FbxAlembicObject& around = list[parent];
        if (around.source == source || depth == kDeepest) throw FbxReadError("An object contains itself");
        parent = around.parent;
    }
}

}  // namespace

FbxAlembicSchema FbxAlembicFindSchema(const FbxOgawaObject& object) {
    const std::string_view title = FbxOgawaFindMetadata(object.metadata, "schema");
    for (const auto& [known, schema] : kSchemas) {
        if (title == known) return schema;
    }
    return FbxAlembicSchema::kOther;
}

Vector<FbxAlembicObject> FbxAlembicListObjects(FbxOgawaArchive& archive, bool& isWhole) {
    struct Kind {
        bool isInstance;
        FbxAlembicSchema schema;
    };
    // Of the properties of an object, which are read after all objects are listed.
    constexpr std::uint64_t kPropertiesSize = 250;
    const std::span<const FbxOgawaObject> objects = archive.GetObjects();
    Vector<Kind> kinds;  // of the objects, whose metadata can be long and have thousands of instances
    for (const FbxOgawaObject& object : objects)
        kinds.push_back({IsInstance(object), FbxAlembicFindSchema(object)});
    Vector<FbxAlembicObject> list, waiting;  // the next one last
    const auto addChildren = [&](std::int32_t source, std::int32_t parent) {
        const FbxOgawaObject& object = objects[source];
        for (std::int32_t child = object.firstChild + object.childCount; child-- > object.firstChild;)
            waiting.push_back({objects[child].name, {}, child, parent});
    };
    addChildren(0, -1);
    while (!waiting.empty()) {
        FbxAlembicObject object = waiting.back();
        waiting.pop_back();
        try {
            if (kinds[object.source].isInstance) {
                object.source = FindInstanceSource(archive, objects[object.source]);
                RequireOutside(list, object.parent, object.source);
            }
            archive.Spend(kPropertiesSize);
            archive.SpendObject(object.name.size());
        } catch (const FbxReadError&) {
            isWhole = false;
            continue;
        }
        object.schema = kinds[object.source].schema;
        list.push_back(object);
        addChildren(object.source, static_cast<std::int32_t>(list.size()) - 1);
    }
    archive.AddPaid(kPropertiesSize * list.size());
    return list;
}

const FbxOgawaProperty* FbxAlembicFindTimedProperty(const FbxOgawaCompound& content) {
    for (const char* name : {"P", ".vals", ".inherits"}) {
        const FbxOgawaProperty* const property = content.Find(name);
        if (property && property->kind != FbxOgawaProperty::Kind::kCompound) return property;
    }
    return nullptr;
}

Vector<std::int32_t> FbxAlembicFindPath(FbxOgawaArchive& archive, std::string_view path) {
    Vector<std::int32_t> found;
    while (!path.empty()) {
        const std::int32_t next =
            archive.FindObject(FbxNextToken(path, "/"), found.empty() ? 0 : found.back());
        if (next < 0) return {};
        const FbxOgawaObject& object = archive.GetObjects()[next];
        found.push_back(IsInstance(object) ? FindInstanceSource(archive, object) : next);
    }
    return found;
}

}  // namespace fbxkit
