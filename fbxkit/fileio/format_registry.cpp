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
    for (const FbxReaderFormat& format : readers) {
        if (format.fillSettings) format.fillSettings(settings);
    }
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

// Registration

int FbxFormatRegistry::RegisterReader(const FbxReaderFormat& format, bool replace) {
    return Register(readers, format, replace);
}

int FbxFormatRegistry::RegisterWriter(const FbxWriterFormat& format, bool replace) {
    return Register(writers, format, replace);
}

int FbxFormatRegistry::RegisterReaderLibrary(std::string_view path, bool replace) {
    std::unique_ptr<void, FreeLibrary> library(FbxLoadModule(path));
    const auto create =
        reinterpret_cast<FbxCreateReaderCallback>(FbxGetModuleSymbol(library.get(), "CreateReader"));
    const auto getInfo =
        reinterpret_cast<FbxFormatInfoCallback>(FbxGetModuleSymbol(library.get(), "GetInfoReader"));
    if (!create || !getInfo) return -1;

    using Texts = const char* const*;
    const Texts extensions = static_cast<Texts>(getInfo(FbxFormatInfoKind::kExtensions, 0));
    const Texts descriptions = static_cast<Texts>(getInfo(FbxFormatInfoKind::kDescriptions, 0));
    if (!extensions || !descriptions) return -1;
    int first = -1;
    for (int i = 0; extensions[i] && descriptions[i]; ++i) {
        const auto* isNative = static_cast<const bool*>(getInfo(FbxFormatInfoKind::kIsNative, i));
        const int index = RegisterReader({.extension = extensions[i],
                                          .description = descriptions[i],
                                          .create = create,
                                          .isNative = isNative && *isNative},
                                         replace);
        if (first < 0) first = index;
    }
    if (first >= 0) libraries.push_back(std::move(library));
    return first;
}

}  // namespace fbxkit
