#include "fbxkit/foundation/path.h"

#include <algorithm>
#include <vector>

#include "fbxkit/foundation/code_points.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {

namespace {

constexpr std::string_view kSeparators = "/\\";

bool IsSeparator(char c) {
    return c == '/' || c == '\\';
}
bool EndsInSeparator(std::string_view path) {
    return !path.empty() && IsSeparator(path.back());
}

FbxUtf8String ToUpper(std::string_view text) {
    return FbxUtf8String(text).ToUpper();
}

/// Whether a path begins with a drive. A system without drives has files such as "take_12:30.fbx", which
/// don't.
bool HasDrive(std::string_view path) {
    if (!platform::kSingleRoot) return path.find(':') != path.npos;
    if (path.size() < 2 || path[1] != ':') return false;
    const char letter = FbxToLower(path[0]);
    return letter >= 'a' && letter <= 'z' && (path.size() == 2 || IsSeparator(path[2]));
}

enum class Root { kNone, kSlash, kDrive, kServer };

Root FindRoot(std::string_view path) {
    if (platform::kSingleRoot && path.starts_with('/')) return Root::kSlash;
    if (path.starts_with("//") || path.starts_with("\\\\")) return Root::kServer;
    if (HasDrive(path)) return Root::kDrive;
    return Root::kNone;
}

std::vector<std::string_view> Split(std::string_view path) {
    std::vector<std::string_view> elements;
    while (!path.empty()) {
        const std::size_t length = std::min(path.find_first_of(kSeparators), path.size());
        if (length > 0) elements.push_back(path.substr(0, length));
        path.remove_prefix(std::min(length + 1, path.size()));
    }
    return elements;
}

/// The elements of a path without "." and "..": a ".." takes back the element before it, and stays in front
/// when there is none.
std::vector<std::string_view> Resolve(const std::vector<std::string_view>& elements) {
    std::vector<std::string_view> resolved;
    for (const std::string_view element : elements) {
        if (element == ".") continue;
        if (element == ".." && !resolved.empty() && resolved.back() != "..") {
            resolved.pop_back();
        } else {
            resolved.push_back(element);
        }
    }
    return resolved;
}

/// Whether a path leads to another file than its cleaned form: ".." behind a link leaves the folder that the
/// link leads to.
bool LeadsElsewhere(std::string_view path, std::string_view clean) {
    std::error_code error;
    const std::filesystem::path native = platform::NativePath(path);
    return std::filesystem::exists(native, error) &&
           !std::filesystem::equivalent(native, platform::NativePath(clean), error);
}

std::string_view FileName(std::string_view path) {
    return path.substr(path.find_last_of(kSeparators) + 1);
}

/// The path that `FbxPathGetFull` gives, except that a folder keeps the separator at its end.
FbxUtf8String FullPath(std::string_view path) {
    FbxUtf8String full = FbxPathGetFull(path);
    if (EndsInSeparator(path) && !EndsInSeparator(full)) full += '/';
    return full;
}

/// Whether Windows opens a device for this name, as it does in any folder and with any extension.
bool IsDeviceName(std::string_view name) {
    static constexpr std::string_view kDevices[] = {"CON", "PRN", "AUX", "NUL", "CONIN$", "CONOUT$"};
    static constexpr std::string_view kPorts = "0123456789";
    static constexpr std::string_view kRaisedPorts[] = {"\u00b9", "\u00b2", "\u00b3"};

    const FbxUtf8String upper = ToUpper(name.substr(0, name.find('.'))).Trim(0, ' ');
    const std::string_view stem = upper;
    if (std::ranges::find(kDevices, stem) != std::end(kDevices)) return true;
    if (!stem.starts_with("COM") && !stem.starts_with("LPT")) return false;
    const std::string_view port = stem.substr(3);
    return (port.size() == 1 && kPorts.find(port) != kPorts.npos) ||
           std::ranges::find(kRaisedPorts, port) != std::end(kRaisedPorts);
}

/// Makes one element of a foreign path harmless on every system, in UTF-8; "" for one that has no name of its
/// own, such as "..".
FbxUtf8String PlainName(std::string_view foreignElement) {
    const FbxUtf8String text = FbxMakeUtf8(foreignElement);
    std::string_view element = text;
    // Windows ignores dots and spaces at the end: ".. " is "..".
    element = element.substr(0, element.find_last_not_of(". ") + 1);
    FbxUtf8String name = IsDeviceName(element) ? "_" : "";
    for (const char c : element) {
        const bool isControl = static_cast<unsigned char>(c) < ' ' || c == 127;
        name += c == ':' || isControl ? '_' : c;
    }
    return name;
}

}  // namespace

bool FbxPathIsRelative(std::string_view path) {
    return FindRoot(path) == Root::kNone;
}

FbxUtf8String FbxPathGetFolder(std::string_view path) {
    const std::size_t separator = path.find_last_of(kSeparators);
    if (separator == path.npos) return {};
    const bool isRoot = separator == 0 && FindRoot(path) == Root::kSlash;
    return path.substr(0, isRoot ? 1 : separator);
}

FbxUtf8String FbxPathGetFileName(std::string_view path, bool keepExtension) {
    const std::string_view name = FileName(path);
    return keepExtension ? name : name.substr(0, name.rfind('.'));
}

FbxUtf8String FbxPathGetExtension(std::string_view path) {
    const std::string_view name = FileName(path);
    const std::size_t dot = name.rfind('.');
    return dot == name.npos ? std::string_view() : name.substr(dot + 1);
}

FbxUtf8String FbxPathGetDrive(std::string_view path) {
    const Root root = FindRoot(path);
    if (root == Root::kDrive) return ToUpper(path.substr(0, path.rfind(':') + 1));
    if (root != Root::kServer) return {};
    const std::size_t server = path.find_first_of(kSeparators, 2);
    if (server == path.npos) return {};
    return ToUpper(path.substr(0, path.find_first_of(kSeparators, server + 1)));
}

FbxUtf8String FbxPathGetFullFolder(std::string_view path) {
    const std::size_t separator = path.find_last_of(kSeparators);
    if (separator == path.npos) return FbxGetCurrentFolder();
    const std::size_t drive = FbxPathGetDrive(path).GetLength();
    return FbxUtf8StringConcat(path.substr(0, separator), '/').Substring(drive);
}

FbxUtf8String FbxPathClean(std::string_view path) {
    const Root root = FindRoot(path);
    std::vector<std::string_view> elements = Split(path);
    FbxUtf8String clean;
    if (root == Root::kDrive) {
        clean = FbxUtf8StringConcat(elements.front(), '\\');
        elements.erase(elements.begin());
    } else if (root == Root::kServer) {
        clean = "\\\\";
    } else if (root == Root::kSlash) {
        clean = "/";
    }
    std::vector<std::string_view> resolved = Resolve(elements);
    if (root == Root::kSlash) std::erase(resolved, "..");  // the folder above "/" is "/"
    if (root != Root::kNone && !resolved.empty() && resolved.front() == "..") return {};

    const bool isForeign = root == Root::kDrive || root == Root::kServer;
    for (const std::string_view element : resolved) {
        if (!clean.IsEmpty() && !EndsInSeparator(clean)) clean += isForeign ? '\\' : platform::kSeparator;
        clean += element;
    }
    const bool mayFollowLink = !isForeign && std::ranges::find(elements, "..") != elements.end();
    return mayFollowLink && LeadsElsewhere(path, clean) ? platform::Utf8Path(platform::NativePath(path))
                                                        : clean;
}

FbxUtf8String FbxPathGetFull(std::string_view path) {
    if (!FbxPathIsRelative(path)) return FbxPathClean(path);
    FbxUtf8String folder = FbxGetCurrentFolder();
    if (folder.IsEmpty()) folder = FbxGetTempFolder();
    // Below the root of the current drive.
    if (!platform::kSingleRoot && !path.empty() && IsSeparator(path.front()))
        folder = FbxPathGetDrive(folder);
    return FbxPathJoin(folder, path, true);
}

FbxUtf8String FbxPathJoin(std::string_view folder, std::string_view name, bool clean) {
    FbxUtf8String joined;
    if (FbxPathIsRelative(name) && !folder.empty()) {
        joined = folder;
        if (!EndsInSeparator(folder)) joined += '/';
    }
    joined += name;
    return clean ? FbxPathClean(joined) : joined;
}

FbxUtf8String FbxPathChangeExtension(std::string_view path, std::string_view extension) {
    const std::string_view name = FileName(path);
    const std::string_view stem = name.substr(0, name.rfind('.'));
    return FbxUtf8StringConcat(path.substr(0, path.size() - name.size()), stem, extension);
}

FbxUtf8String FbxPathMakeRelative(std::string_view base, std::string_view target) {
    const FbxUtf8String fullBase = FullPath(base);
    const FbxUtf8String fullTarget = FullPath(target);
    if (FbxPathGetDrive(fullBase) != FbxPathGetDrive(fullTarget)) return fullTarget;

    const FbxUtf8String baseFolder = FbxPathGetFullFolder(fullBase);
    const FbxUtf8String targetFolder = FbxPathGetFullFolder(fullTarget);
    const std::vector<std::string_view> from = Split(baseFolder);
    const std::vector<std::string_view> to = Split(targetFolder);
    // On a drive or server "Art" and "art" are one folder, below a single root they are two.
    const bool exact = FindRoot(fullBase) == Root::kSlash;
    const auto same = [exact](std::string_view a, std::string_view b) {
        return exact ? a == b : FbxEqualNoCase(a, b);
    };
    const auto [up, down] = std::mismatch(from.begin(), from.end(), to.begin(), to.end(), same);

    FbxUtf8String relative;
    for (auto element = up; element != from.end(); ++element) relative += "../";
    for (auto element = down; element != to.end(); ++element) (relative += *element) += '/';
    return relative += FileName(fullTarget);
}

FbxUtf8String FbxPathResolveRelativeTo(std::string_view base, std::string_view target) {
    return FbxPathClean(FbxPathMakeRelative(base, target));
}

FbxUtf8String FbxPathPlainFileName(std::string_view foreignName) {
    return PlainName(FileName(foreignName));
}

FbxUtf8String FbxPathJoinInside(std::string_view folder, std::string_view foreignName) {
    FbxUtf8String inside;
    for (const std::string_view element : Resolve(Split(foreignName))) {
        const FbxUtf8String name = PlainName(element);
        if (name.IsEmpty()) continue;
        if (!inside.IsEmpty()) inside += '/';
        inside += name;
    }
    return inside.IsEmpty() ? inside : FbxPathJoin(folder, inside);
}

FbxUtf8String FbxGetTempFolder() {
    FbxUtf8String folder = platform::GetTemporaryFolder();
    if (!folder.IsEmpty() && FbxPathIsRelative(folder))
        folder = FbxPathJoin(FbxGetCurrentFolder(), folder, true);
    if (!folder.IsEmpty() && !EndsInSeparator(folder)) folder += platform::kSeparator;
    return folder;
}

FbxUtf8String FbxGetPersonalFolder() {
    return platform::GetDocumentsFolder();
}

bool FbxRegistryKeyExists(std::string_view key) {
    return platform::RegistryKeyExists(key);
}

FbxUtf8String FbxPathTempFileName(std::string_view folder, std::string_view prefix) {
    return folder.empty() ? FbxUtf8String() : FbxUtf8String(platform::CreateTemporaryFile(folder, prefix));
}

FbxUtf8String FbxGetCurrentFolder() {
    std::error_code error;
    return platform::Utf8Path(std::filesystem::current_path(error));
}

void FbxSetCurrentFolder(std::string_view path) {
    std::error_code error;
    std::filesystem::current_path(platform::NativePath(path), error);
}

}  // namespace fbxkit
