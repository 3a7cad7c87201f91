#include "fbxkit/fileio/format_registry.h"

#include <algorithm>

#include "fbxkit/fileio/importer.h"

namespace fbxkit {
namespace {

template <class Format>
int Find(const Vector<Format>& formats, const char* Format::*text, std::string_view wanted) {
    const auto found = std::ranges::find_if(
        formats, [&](const Format& format) { return FbxEqualNoCase(format.*text, wanted); });
    return found == formats.end() ? -1 : static_cast<int>(found - formats.begin());
}

template <class Format>
int FindForFile(const Vector<Format>& formats, std::string_view fileName) {
    const std::size_t dot = fileName.rfind('.');
    return dot == fileName.npos ? -1 : Find(formats, &Format::extension, fileName.substr(dot + 1));
}

template <class Format>
const Format* Get(const Vector<Format>& formats, int index) {
    return index >= 0 && index < std::ssize(formats) ? &formats[static_cast<std::size_t>(index)] : nullptr;
}

template <class Format>
void FillSettings(const Vector<Format>& formats, FbxIOSettings& settings) {
    for (const Format& format : formats) {
        if (format.fillSettings) format.fillSettings(settings);
    }
}

template <class Format>
int Register(Vector<Format>& formats, const Format& format, bool replace) {
    const int index = replace ? Find(formats, &Format::extension, format.extension) : -1;
    if (index < 0) {
        formats.push_back(format);
        return static_cast<int>(formats.size()) - 1;
    }
    formats[static_cast<std::size_t>(index)] = format;
    return index;
}

}  // namespace

// Readers

int FbxFormatRegistry::FindReaderByExtension(std::string_view fileName) const {
    return FindForFile(readers, fileName);
}

int FbxFormatRegistry::FindReaderByExactExtension(std::string_view extension) const {
    return Find(readers, &FbxReaderFormat::extension, extension);
}

int FbxFormatRegistry::FindReaderByDescription(std::string_view description) const {
    return Find(readers, &FbxReaderFormat::description, description);
}

bool FbxFormatRegistry::IsNativeReader(int index) const {
    const FbxReaderFormat* format = GetReader(index);
    return format && format->isNative;
}

const FbxReaderFormat* FbxFormatRegistry::GetReader(int index) const {
    return Get(readers, index);
}

Owned<FbxFormatReader> FbxFormatRegistry::CreateReader(FbxImporter& importer, int index) const {
    const FbxReaderFormat* format = GetReader(index);
    if (!format || !format->create) return nullptr;
    if (format->isPackage && importer.IsInsidePackage()) return nullptr;
    return format->create(importer);
}

Owned<FbxFormatReader> FbxFormatRegistry::CreateNestedReader(FbxImporter& importer) const {
    const FbxReaderFormat* format = GetReader(GetNativeReaderIndex());
    return format && format->createForNestedDocument ? format->createForNestedDocument(importer) : nullptr;
}

void FbxFormatRegistry::FillReaderIOSettings(FbxIOSettings& settings) const {
    FillSettings(readers, settings);
}

// Writers

int FbxFormatRegistry::FindWriterByExtension(std::string_view fileName) const {
    return FindForFile(writers, fileName);
}

int FbxFormatRegistry::FindWriterByExactExtension(std::string_view extension) const {
    return Find(writers, &FbxWriterFormat::extension, extension);
}

int FbxFormatRegistry::FindWriterByDescription(std::string_view description) const {
    return Find(writers, &FbxWriterFormat::description, description);
}

const FbxWriterFormat* FbxFormatRegistry::GetWriter(int index) const {
    return Get(writers, index);
}

Owned<FbxFormatWriter> FbxFormatRegistry::CreateWriter(FbxIOBase& owner, int index) const {
    const FbxWriterFormat* format = GetWriter(index);
    return format && format->create ? format->create(owner, format->variant) : nullptr;
}

void FbxFormatRegistry::FillWriterIOSettings(FbxIOSettings& settings) const {
    FillSettings(writers, settings);
}

// Registration

int FbxFormatRegistry::RegisterReader(const FbxReaderFormat& format, bool replace) {
    return Register(readers, format, replace);
}

int FbxFormatRegistry::RegisterWriter(const FbxWriterFormat& format, bool replace) {
    return Register(writers, format, replace);
}

/// Calls `addFormat` for each extension of a library, with what the library tells of the extension and with
/// the exported callback that creates. Answers what the first of these calls answered; -1 without any.
template <class AddFormat>
int FbxFormatRegistry::RegisterLibrary(std::string_view path, const char* createName, const char* infoName,
                                       const AddFormat& addFormat) {
    std::unique_ptr<void, FreeLibrary> library(FbxLoadModule(path));
    void* const create = FbxGetModuleSymbol(library.get(), createName);
    const auto getInfo = reinterpret_cast<FbxFormatInfoCallback>(FbxGetModuleSymbol(library.get(), infoName));
    if (!create || !getInfo) return -1;

    const auto getTexts = [getInfo](FbxFormatInfoKind kind, int extension) {
        return static_cast<const char* const*>(getInfo(kind, extension));
    };
    const char* const* const extensions = getTexts(FbxFormatInfoKind::kExtensions, 0);
    const char* const* const descriptions = getTexts(FbxFormatInfoKind::kDescriptions, 0);
    if (!extensions || !descriptions) return -1;
    int first = -1;
    for (int i = 0; extensions[i] && descriptions[i]; ++i) {
        const auto* isNative = static_cast<const bool*>(getInfo(FbxFormatInfoKind::kIsNative, i));
        const char* const* const versions = getTexts(FbxFormatInfoKind::kVersions, i);
        std::size_t versionCount = 0;
        while (versions && versions[versionCount]) ++versionCount;
        const FbxWriterFormat format{.extension = extensions[i],
                                     .description = descriptions[i],
                                     .versions = {versions, versionCount},
                                     .isNative = isNative && *isNative,
                                     .variant = i};
        const int index = addFormat(format, create);
        if (first < 0) first = index;
    }
    if (first >= 0) libraries.push_back(std::move(library));
    return first;
}

int FbxFormatRegistry::RegisterReaderLibrary(std::string_view path, bool replace) {
    return RegisterLibrary(
        path, "CreateReader", "GetInfoReader", [&](const FbxWriterFormat& format, void* create) {
            return RegisterReader({.extension = format.extension,
                                   .description = format.description,
                                   .create = reinterpret_cast<FbxCreateReaderCallback>(create),
                                   .isNative = format.isNative},
                                  replace);
        });
}

int FbxFormatRegistry::RegisterWriterLibrary(std::string_view path, bool replace) {
    return RegisterLibrary(path, "CreateWriter", "GetInfoWriter", [&](FbxWriterFormat format, void* create) {
        format.create = reinterpret_cast<FbxCreateWriterCallback>(create);
        return RegisterWriter(format, replace);
    });
}

}  // namespace fbxkit
