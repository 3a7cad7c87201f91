#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

/// Paths are UTF-8 text with either separator everywhere else; the system sees them only through here.
namespace fbxkit::platform {

#ifdef _WIN32
inline constexpr char kSeparator = '\\';
#else
inline constexpr char kSeparator = '/';
#endif
/// Whether the system has one root, "/", instead of drives.
inline constexpr bool kSingleRoot = kSeparator == '/';

std::filesystem::path NativePath(std::string_view path);
std::string Utf8Path(const std::filesystem::path& path);

/// Whether the path is that of a symbolic link or a junction.
bool IsLink(const std::filesystem::path& path);
/// Whether there is a folder, and no link to one, that only this user can enter. Where users have their own
/// folders for temporary files, any folder counts.
bool IsPrivateFolder(const std::filesystem::path& path);
/// The full paths of all that is in a folder; none when there is no such folder.
std::vector<std::filesystem::path> ListFolder(const std::filesystem::path& folder);
/// The folder for temporary files, which needn't be there.
std::string GetTemporaryFolder();

}  // namespace fbxkit::platform
