#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

/// Arithmetic on UTF-8 paths. Slash and backslash both separate folders, on every
/// system: scene files carry the paths of the machine that wrote them.
///
/// A path is absolute when it contains a ':' or begins with two separators, and
/// where the system has a single root also when it begins with a slash.

namespace fbxkit {

bool FbxPathIsRelative(std::string_view path);

// Pieces of a path.

/// What stands before the last separator; "" when there is none. The root stays "/".
FbxUtf8String FbxPathGetFolder(std::string_view path);
FbxUtf8String FbxPathGetFileName(std::string_view path, bool keepExtension = true);
/// Without the dot.
FbxUtf8String FbxPathGetExtension(std::string_view path);
/// "C:" or "\\SERVER\SHARE", in upper case; "" when the path names neither.
FbxUtf8String FbxPathGetDrive(std::string_view path);
/// The folder without its drive, ending in "/"; the current folder for a bare file name.
FbxUtf8String FbxPathGetFullFolder(std::string_view path);

// New paths from old.

/// Resolves "." and ".." in the text and unifies the separators: backslashes behind a
/// drive or server, the system's own otherwise. "" when the path climbs above its root.
FbxUtf8String FbxPathClean(std::string_view path);
/// The cleaned path, seen from the current folder when it is relative.
FbxUtf8String FbxPathGetFull(std::string_view path);
/// An absolute name replaces the folder, and ".." leaves it: for names that come from
/// outside use `FbxPathJoinInside`.
FbxUtf8String FbxPathJoin(std::string_view folder, std::string_view name, bool clean = false);
/// The new extension is given with its dot.
FbxUtf8String FbxPathChangeExtension(std::string_view path, std::string_view extension);
/// The way from the folder of `base` to the target; the target's full path when the two
/// are on different drives.
FbxUtf8String FbxPathMakeRelative(std::string_view base, std::string_view target);
/// As `FbxPathMakeRelative`, cleaned. A base that is a folder ends in "/".
FbxUtf8String FbxPathResolveRelativeTo(std::string_view base, std::string_view target);

// Names that come from a file and choose where something is written.

/// Makes one plain file name of whatever a file calls it: the last element, without
/// characters and device names that would lead elsewhere. "" when nothing is left.
FbxUtf8String FbxPathPlainFileName(std::string_view foreignName);
/// Joins a name, with its sub-folders, so that the result is always inside the folder.
/// "" when nothing of the name is left.
FbxUtf8String FbxPathJoinInside(std::string_view folder, std::string_view foreignName);

// Places on this machine.

/// Ends in a separator; "" when there is none.
FbxUtf8String FbxGetTempFolder();
/// The user's documents; "" when there is no such place.
FbxUtf8String FbxGetPersonalFolder();
/// Creates an empty file with a new name that begins with the prefix (a system may use
/// only three characters of it), and answers its path; "" when the folder refuses.
FbxUtf8String FbxPathTempFileName(std::string_view folder, std::string_view prefix);
FbxUtf8String FbxGetCurrentFolder();
void FbxSetCurrentFolder(std::string_view path);

}  // namespace fbxkit
