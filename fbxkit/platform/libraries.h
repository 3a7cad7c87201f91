#pragma once

#include <string_view>

/// Libraries loaded while the program runs.
namespace fbxkit::platform {

#if defined(_WIN32)
inline constexpr std::string_view kLibraryExtension = "dll";
#elif defined(__APPLE__)
inline constexpr std::string_view kLibraryExtension = "dylib";
#else
inline constexpr std::string_view kLibraryExtension = "so";
#endif

/// Stands before the name of a class whose objects come from other libraries: both sides have to mean the
/// same type.
#ifdef _WIN32
#define FBX_SHARED_TYPE
#else
#define FBX_SHARED_TYPE __attribute__((visibility("default")))
#endif

/// Loads a library. Null when it can't be loaded. The path has to be absolute, so that the system searches
/// nowhere else.
void* OpenLibrary(std::string_view path);
/// The address of an exported function or variable; null when the library has none of that name.
void* FindLibrarySymbol(void* library, const char* name);
bool CloseLibrary(void* library);

}  // namespace fbxkit::platform
