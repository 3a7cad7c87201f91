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
/// A scene that is read and then used: objects destroyed, cloned and connected, the whole converted. The file
/// can say how (scene_maker.h), or else that follows from its size.
void UseScene(Bytes file);
/// LoadImage and UseScene, for a file that MakeScene made.
void UseMadeScene(Bytes file);
/// Makes the scene that the bytes stand for, writes it to the file that the variable MADE_SCENE names, if it
/// is set, and uses it.
void MakeAndUseScene(Bytes choices);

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
