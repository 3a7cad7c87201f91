#include "fbxkit/fileio/fbx/objects/user_data_elements.h"

#include <algorithm>

namespace fbxkit {
namespace {

template <class T>
void ReadColumnOf(FbxFieldFile& file, FbxLayerDataArray& column) {
    const std::span<const T> values = file.NextArray<T>();
    column.Resize(std::ssize(values));
    std::ranges::copy(values, column.Edit<T>().begin());
}

struct ColumnType {
    FbxTypeCode code;
    void (*read)(FbxFieldFile& file, FbxLayerDataArray& column);
};

constexpr ColumnType kColumnTypes[] = {
    {FbxTypeCode::kBool, ReadColumnOf<bool>},
    {FbxTypeCode::kInteger, ReadColumnOf<std::int32_t>},
    {FbxTypeCode::kFloat, ReadColumnOf<float>},
    {FbxTypeCode::kNumber, ReadColumnOf<double>},
};

const ColumnType* FindColumnType(FbxTypeCode code) {
    const auto found = std::ranges::find(kColumnTypes, code, &ColumnType::code);
    return found == std::end(kColumnTypes) ? nullptr : found;
}

/// Makes an element with the columns in the current block. Null when a column has a type that user data can't
/// have.
FbxLayerElementUserData* CreateElement(FbxElementReader& reader) {
    FbxFieldFile& file = reader.file;
    const int id = file.ReadIntField("UserDataId");
    Vector<FbxValueType> types;
    Vector<FbxUtf8String> names;
    file.ForEachBlock("UserDataArray", [&] {
        names.emplace_back(file.ReadStringField("UserDataName"));
        types.push_back(FbxFindValueTypeByName(file.ReadStringField("UserDataType")));
    });
    file.RewindScope();
    const bool areKnown =
        std::ranges::all_of(types, [](FbxValueType type) { return FindColumnType(type.GetTypeCode()); });
    return areKnown ? FbxLayerElementUserData::Create(&reader.geometry, {}, id, types, names) : nullptr;
}

/// Whether the element may have so many rows. Any number does when indices choose among the rows, and when
/// the mapping asks for none.
bool HasRightRowCount(const FbxElementReader& reader, const FbxLayerElementUserData& element, int count) {
    using enum FbxMappingMode;
    return element.referenceMode == FbxReferenceMode::kIndexToDirect || element.mappingMode == kNone ||
           element.mappingMode == kAllSame || reader.IsRightCount(count, element.mappingMode);
}

/// Reads the columns and answers the number of rows: all columns get the length of the last one.
int ReadColumns(FbxElementReader& reader, FbxLayerElementUserData& element, const FbxElementFormat& format) {
    FbxFieldFile& file = reader.file;
    int column = 0;
    int rowCount = 0;
    file.ForEachBlock("UserDataArray", [&] {
        FbxLayerDataArray& values = *element.GetColumn(column++);
        if (file.OpenField(format.values.name)) {
            FindColumnType(values.GetTypeCode())->read(file, values);
            file.CloseField();
        }
        rowCount = values.GetCount();
        if (HasRightRowCount(reader, element, rowCount)) return;
        reader.ReportCount(format.values);
        rowCount = 0;
    });
    element.ResizeColumns(rowCount);
    return rowCount;
}

}  // namespace

void ReadUserDataElements(FbxElementReader& reader, std::string_view field, const FbxElementFormat& format,
                          FbxElementList& elements) {
    reader.file.ForEachField(field, [&] {
        const FbxFieldBlock block(reader.file);
        if (!block) {
            elements.push_back(nullptr);
            return;
        }
        FbxLayerElementUserData* const element = CreateElement(reader);
        if (!element) return;
        elements.push_back(element);
        reader.ReadHead(*element, format);
        const int rowCount = ReadColumns(reader, *element, format);
        reader.ReadIndices(*element, format, rowCount);
    });
}

}  // namespace fbxkit
