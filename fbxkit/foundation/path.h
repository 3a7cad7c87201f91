#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

/// Arithmetic on UTF-8 paths. Slash and backslash both separate folders, on every system: scene files carry
/// the paths of the machine that wrote them.
///
/// A path is absolute when it begins with two separators or contains a ':'. Where the system has a single
/// root, a path is absolute when it begins with a slash, two backslashes or a drive, as "C:\art" does.

namespace fbxkit {

bool FbxPathIsRelative(std::string_view path);

// Pieces of a path.

/// The path up to its last separator; "" when there is none. The folder of "/name" is "/".
FbxUtf8String FbxPathGetFolder(std::string_view path);
FbxUtf8String FbxPathGetFileName(std::string_view path, bool keepExtension = true);
/// The extension of a file name without its dot; "" when there is none.
FbxUtf8String FbxPathGetExtension(std::string_view path);
/// The drive or the share of a path, "C:" or "\\SERVER\SHARE", in upper case; "" when the path names neither.
FbxUtf8String FbxPathGetDrive(std::string_view path);
/// The folder of a path without its drive, ending in "/"; the current folder for a bare file name.
FbxUtf8String FbxPathGetFullFolder(std::string_view path);

// New paths from old.

/// The path without "." and ".." and with one kind of separators: backslashes behind a drive or server, the
/// system's own otherwise. "" when the path climbs above its drive or server. Where a ".." follows a symbolic
/// link, it stays if the path would lead to another file without it.
FbxUtf8String FbxPathClean(std::string_view path);
/// The absolute, cleaned path. A relative one begins at the current folder.
FbxUtf8String FbxPathGetFull(std::string_view path);
/// Joins a folder and a name. An absolute name replaces the folder, and ".." leaves it: for names from a file
/// use `FbxPathJoinInside`.
FbxUtf8String FbxPathJoin(std::string_view folder, std::string_view name, bool clean = false);
/// The path with another extension, which is given with its dot.
FbxUtf8String FbxPathChangeExtension(std::string_view path, std::string_view extension);
/// The way from the folder of `base` to the target; the target's full path when the two are on different
/// drives.
FbxUtf8String FbxPathMakeRelative(std::string_view base, std::string_view target);
/// The cleaned way from `base` to the target, as `FbxPathMakeRelative` finds it. A base that is a folder ends
/// in "/".
FbxUtf8String FbxPathResolveRelativeTo(std::string_view base, std::string_view target);

// Names that come from a file and choose where something is written.

/// One plain file name from a name in a file: its last element in UTF-8, without the characters and device
/// names that would lead elsewhere. "" when nothing is left.
FbxUtf8String FbxPathPlainFileName(std::string_view foreignName);
/// Joins a folder and a name from a file, sub-folders included, so that the result is always inside the
/// folder. "" when nothing of the name is left.
FbxUtf8String FbxPathJoinInside(std::string_view folder, std::string_view foreignName);

// Places on this machine.

/// The absolute path of the folder for temporary files, ending in a separator, whether it can be used or not.
/// "" when the system names none.
FbxUtf8String FbxGetTempFolder();
/// The folder of the user's documents; "" when there is none.
FbxUtf8String FbxGetPersonalFolder();
/// Whether the registry of the system has a key below HKEY_LOCAL_MACHINE. False where there is no registry.
bool FbxRegistryKeyExists(std::string_view key);
/// Creates an empty file with a new name that begins with the prefix (some systems use only three characters
/// of it). Answers its path; "" when the folder refuses and for an empty folder name.
FbxUtf8String FbxPathTempFileName(std::string_view folder, std::string_view prefix);
FbxUtf8String FbxGetCurrentFolder();
void FbxSetCurrentFolder(std::string_view path);

}  // namespace fbxkit
