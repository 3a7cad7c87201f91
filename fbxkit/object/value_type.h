#pragma once

#include <cstddef>
#include <string_view>

#include "fbxkit/foundation/value_kind.h"

namespace fbxkit {

/// A named type of property values, such as "Color" or "Lcl Translation". The name tells what a value means,
/// the type code how it is stored; many types share one code. All types are constants (kColorType,
/// kLclTranslationType, ...), so a value type is just a pointer.
class FbxValueType {
public:
    struct Record {
        const char* name;
        FbxTypeCode code;
    };

    constexpr FbxValueType() = default;
    explicit constexpr FbxValueType(const Record* record) : record(record) {}

    constexpr bool IsValid() const { return record != nullptr; }
    constexpr const char* GetName() const { return record ? record->name : ""; }
    constexpr FbxTypeCode GetTypeCode() const { return record ? record->code : FbxTypeCode::kNone; }

    /// The plain type of a code, such as kVectorType for three doubles; invalid for codes without one.
    static FbxValueType FromTypeCode(FbxTypeCode code);

    friend constexpr bool operator==(FbxValueType a, FbxValueType b) { return a.record == b.record; }

private:
    const Record* record = nullptr;
};

/// The type that a file means by a name: any letter case of a type's own name, or exactly one of the names
/// that older files use ("ColorRGB", "Vector3D"). Invalid for others.
FbxValueType FbxFindValueTypeByName(std::string_view name);

std::size_t FbxValueTypeCount();
FbxValueType FbxValueTypeAt(std::size_t index);

// The types, in the order in which FbxValueTypeAt counts them.
// clang-format off
#define FBX_VALUE_TYPES(TYPE) \
    TYPE(Byte, "Byte", Byte) \
    TYPE(UByte, "UByte", UByte) \
    TYPE(Short, "Short", Short) \
    TYPE(UShort, "UShort", UShort) \
    TYPE(UInteger, "UInteger", UInteger) \
    TYPE(LongLong, "LongLong", LongLong) \
    TYPE(ULongLong, "ULongLong", ULongLong) \
    TYPE(HalfFloat, "HalfFloat", HalfFloat) \
    TYPE(Bool, "Bool", Bool) \
    TYPE(Integer, "Integer", Integer) \
    TYPE(Float, "Float", Float) \
    TYPE(Number, "Number", Number) \
    TYPE(Vector2, "Vector2", Vector2) \
    TYPE(Vector, "Vector", Vector) \
    TYPE(Vector4, "Vector4", Vector4) \
    TYPE(Matrix, "Matrix", Matrix) \
    TYPE(Enum, "Enum", Enum) \
    TYPE(StringList, "stringlist", StringList) \
    TYPE(Time, "Time", Time) \
    TYPE(TimeCode, "TimeCode", Vector) \
    TYPE(Reference, "Reference", Reference) \
    TYPE(KString, "KString", Text) \
    TYPE(CharPtr, "charptr", Text) \
    TYPE(Action, "Action", Bool) \
    TYPE(Event, "event", None) \
    TYPE(Compound, "Compound", None) \
    TYPE(Blob, "Blob", Blob) \
    TYPE(Distance, "Distance", Distance) \
    TYPE(DateTime, "DateTime", DateTime) \
    TYPE(Color, "Color", Vector) \
    TYPE(ColorAndAlpha, "ColorAndAlpha", Vector4) \
    TYPE(Object, "object", Reference) \
    TYPE(ReferenceProperty, "ReferenceProperty", Reference) \
    TYPE(Real, "Real", Number) \
    TYPE(Translation, "Translation", Vector) \
    TYPE(Rotation, "Rotation", Vector) \
    TYPE(Scaling, "Scaling", Vector) \
    TYPE(Quaternion, "Quaternion", Vector4) \
    TYPE(LclTranslation, "Lcl Translation", Vector) \
    TYPE(LclRotation, "Lcl Rotation", Vector) \
    TYPE(LclScaling, "Lcl Scaling", Vector) \
    TYPE(LclQuaternion, "Lcl Quaternion", Vector4) \
    TYPE(MatrixTransformation, "Matrix Transformation", Matrix) \
    TYPE(MatrixTranslation, "Matrix Translation", Matrix) \
    TYPE(MatrixRotation, "Matrix Rotation", Matrix) \
    TYPE(MatrixScaling, "Matrix Scaling", Matrix) \
    TYPE(Emissive, "Emissive", Vector) \
    TYPE(EmissiveFactor, "EmissiveFactor", Number) \
    TYPE(Ambient, "Ambient", Vector) \
    TYPE(AmbientFactor, "AmbientFactor", Number) \
    TYPE(Diffuse, "Diffuse", Vector) \
    TYPE(DiffuseFactor, "DiffuseFactor", Number) \
    TYPE(NormalMap, "NormalMap", Vector) \
    TYPE(Bump, "Bump", Number) \
    TYPE(Transparent, "Transparent", Vector) \
    TYPE(TransparencyFactor, "TransparencyFactor", Number) \
    TYPE(Specular, "Specular", Vector) \
    TYPE(SpecularFactor, "SpecularFactor", Number) \
    TYPE(Shininess, "Shininess", Number) \
    TYPE(Reflection, "Reflection", Vector) \
    TYPE(ReflectionFactor, "ReflectionFactor", Number) \
    TYPE(Displacement, "Displacement", Vector) \
    TYPE(VectorDisplacement, "VectorDisplacement", Vector) \
    TYPE(UnknownFactor, "Unknown Factor", Number) \
    TYPE(UnknownTexture, "Unknown texture", Vector) \
    TYPE(Url, "Url", Text) \
    TYPE(XRefUrl, "XRefUrl", Text) \
    TYPE(LayerElementUndefined, "LayerElementUndefined", None) \
    TYPE(LayerElementNormal, "LayerElementNormal", Vector4) \
    TYPE(LayerElementBinormal, "LayerElementBinormal", Vector4) \
    TYPE(LayerElementTangent, "LayerElementTangent", Vector4) \
    TYPE(LayerElementMaterial, "LayerElementMaterial", Reference) \
    TYPE(LayerElementTexture, "LayerElementTexture", Reference) \
    TYPE(LayerElementPolygonGroup, "LayerElementPolygonGroup", Integer) \
    TYPE(LayerElementUV, "LayerElementUV", Vector2) \
    TYPE(LayerElementVertexColor, "LayerElementVertexColor", Vector4) \
    TYPE(LayerElementSmoothing, "LayerElementSmoothing", Integer) \
    TYPE(LayerElementCrease, "LayerElementCrease", Number) \
    TYPE(LayerElementHole, "LayerElementHole", Bool) \
    TYPE(LayerElementUserData, "LayerElementUserData", Reference) \
    TYPE(LayerElementVisibility, "LayerElementVisibility", Bool) \
    TYPE(Intensity, "Intensity", Number) \
    TYPE(ConeAngle, "Cone angle", Number) \
    TYPE(Fog, "Fog", Number) \
    TYPE(Shape, "Shape", Number) \
    TYPE(FieldOfView, "FieldOfView", Number) \
    TYPE(FieldOfViewX, "FieldOfViewX", Number) \
    TYPE(FieldOfViewY, "FieldOfViewY", Number) \
    TYPE(OpticalCenterX, "OpticalCenterX", Number) \
    TYPE(OpticalCenterY, "OpticalCenterY", Number) \
    TYPE(Roll, "Roll", Number) \
    TYPE(CameraIndex, "Camera Index", Integer) \
    TYPE(TimeWarp, "TimeWarp", Number) \
    TYPE(Visibility, "Visibility", Number) \
    TYPE(VisibilityInheritance, "Visibility Inheritance", Bool) \
    TYPE(TranslationUV, "Translation UV", Vector) \
    TYPE(ScalingUV, "Scaling UV", Vector) \
    TYPE(TextureRotation, "TextureRotation", Vector) \
    TYPE(HSB, "HSB", Vector) \
    TYPE(Orientation, "Orientation", Vector) \
    TYPE(LookAt, "Look at", Vector) \
    TYPE(Occlusion, "Occlusion", Number) \
    TYPE(Weight, "Weight", Number) \
    TYPE(IKReachTranslation, "IK Reach Translation", Number) \
    TYPE(IKReachRotation, "IK Reach Rotation", Number) \
    TYPE(Presets, "Presets", Enum) \
    TYPE(Statistics, "Statistics", Text) \
    TYPE(Units, "Units", Text) \
    TYPE(Warning, "Warning", Text) \
    TYPE(Web, "Web", Text) \
    TYPE(TextLine, "TextLine", Text) \
    TYPE(Zudiz, "Zudiz", Enum)
// clang-format on

namespace value_type_detail {

#define FBX_VALUE_TYPE_ROW(type, name, code) k##type,
enum Row : std::size_t { FBX_VALUE_TYPES(FBX_VALUE_TYPE_ROW) kRowCount };
#undef FBX_VALUE_TYPE_ROW

#define FBX_VALUE_TYPE_RECORD(type, name, code) {name, FbxTypeCode::k##code},
inline constexpr FbxValueType::Record kRecords[] = {FBX_VALUE_TYPES(FBX_VALUE_TYPE_RECORD)};
#undef FBX_VALUE_TYPE_RECORD

}  // namespace value_type_detail

#define FBX_VALUE_TYPE_CONSTANT(type, name, code) \
    inline constexpr FbxValueType k##type##Type(&value_type_detail::kRecords[value_type_detail::k##type]);
FBX_VALUE_TYPES(FBX_VALUE_TYPE_CONSTANT)
#undef FBX_VALUE_TYPE_CONSTANT
#undef FBX_VALUE_TYPES

}  // namespace fbxkit
