#pragma once

#include <cstddef>
#include <span>
#include <string>

/// What is fed with damaged files. A target ends the program when the library does harm: the
/// sanitizers see bad accesses, and the memory in use is limited by the size of the file.
namespace fbxkit::fuzz {

using Bytes = std::span<const std::byte>;

/// Every field and value of a file, through the field layer alone.
void ReadBinaryFields(Bytes file);
void ReadAsciiFields(Bytes file);
/// From the file to a scene and back to nothing. A file that ends in an extension, such as ".obj", is read in
/// that format without it, any other as FBX.
void LoadScene(Bytes file);
/// All that a host gets, which has to be sound whatever the file is. The format is chosen as in LoadScene.
void LoadImage(Bytes file);
void LoadImageOf(Bytes file, const std::string& fileName);
/// A scene that is read and then used: objects destroyed, cloned and connected, the whole converted, in an
/// order that follows from the size of the file.
void UseScene(Bytes file);
/// Loads and uses the scene that the bytes stand for (scene_maker.h).
void UseMadeScene(Bytes choices);

struct Target {
    const char* name;
    void (*run)(Bytes file);
};
inline constexpr Target kTargets[] = {
    {"binary_fields", &ReadBinaryFields},
    {"ascii_fields", &ReadAsciiFields},
    {"scene", &LoadScene},
    {"image", &LoadImage},
    {"use", &UseScene},
    {"made_scene", &UseMadeScene},
};

}  // namespace fbxkit::fuzz
