#include "components/cache/description.h"

#include <libxml/tree.h>

#include <algorithm>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {
namespace {

constexpr const char* kRoots[] = {"Vorarevi_Cache_File", "Zudiz_Cache_File"};
constexpr const char* kCacheTypes[] = {"OneFile", "OneFilePerFrame"};
constexpr const char* kDataTypes[] = {"UnknownData", "Double",     "DoubleArray",     "DoubleVectorArray",
                                      "Int32Array",  "FloatArray", "FloatVectorArray"};
constexpr const char* kChannelAttributes[] = {"ChannelType",  "ChannelInterpretation", "ChannelName",
                                              "SamplingType", "SamplingRate",          "StartTime",
                                              "EndTime"};

/// The attributes that elements can't do without.
constexpr struct {
    const char* element;
    const char* attribute;
} kRequired[] = {
    {"cacheType", "Type"},
    {"cacheVersion", "Version"},
    {"time", "Range"},
    {"cacheTimePerFrame", "TimePerFrame"},
};

FbxXmlTree LoadTree(std::string_view path) {
    constexpr std::int64_t kLargestFile = 16 << 20;  // some 70,000 channels
    Vector<char> text;
    if (FbxFileGetSize(path) > kLargestFile || !FbxReadFileContent(path, text)) return nullptr;
    return FbxXmlLoadMemory({text.data(), text.size()});
}

/// The index of the text in the list; the length of the list when the text isn't there.
template <std::size_t count>
std::size_t FindText(const char* const (&list)[count], std::string_view text) {
    return std::ranges::find(list, text) - list;
}

bool ReadChannel(const xmlNode* element, awCacheChannel& channel) {
    for (const char* attribute : kChannelAttributes) {
        if (!FbxXmlHasAttribute(element, attribute)) return false;
    }
    channel.name = FbxXmlGetAttributeText(element, "ChannelName");
    channel.interpretation = FbxXmlGetAttributeText(element, "ChannelInterpretation");
    const std::size_t type = FindText(kDataTypes, FbxXmlGetAttributeText(element, "ChannelType"));
    channel.dataType = static_cast<awCacheChannel::DataType>(type % std::size(kDataTypes));
    channel.isRegular = FbxXmlGetAttributeText(element, "SamplingType") == "Regular";
    channel.rate = FbxXmlGetAttributeInt(element, "SamplingRate", 0);
    channel.start = FbxXmlGetAttributeInt(element, "StartTime", 0);
    channel.end = FbxXmlGetAttributeInt(element, "EndTime", 0);
    return true;
}

bool ReadChannels(xmlNode* list, Vector<awCacheChannel>& channels) {
    for (xmlNode* child = xmlFirstElementChild(list); child; child = xmlNextElementSibling(child)) {
        if (!ReadChannel(child, channels.emplace_back())) return false;
    }
    return true;
}

/// Reads a range of times such as "-100-250". Where a number is missing, the former one stays.
void ReadRange(std::string_view text, FbxAwCacheXmlDescription::Range& range) {
    const auto readNumber = [&text](std::int32_t& number) {
        std::int32_t value;
        const char* const end = FbxReadNumber(text, value);
        if (end == text.data()) return false;
        number = value;
        text.remove_prefix(end - text.data());
        return true;
    };
    if (!readNumber(range.start) || !text.starts_with('-')) return;
    text.remove_prefix(1);
    readNumber(range.end);
}

void WriteChannel(FbxXmlWriter& writer, const awCacheChannel& channel, std::size_t index) {
    writer.OpenElement(FbxUtf8StringConcat("channel", index).GetText());
    const FbxUtf8String values[] = {kDataTypes[static_cast<std::size_t>(channel.dataType)],
                                    channel.interpretation,
                                    channel.name,
                                    channel.isRegular ? "Regular" : "Irregular",
                                    FbxUtf8String(channel.rate),
                                    FbxUtf8String(channel.start),
                                    FbxUtf8String(channel.end)};
    for (std::size_t i = 0; i < std::size(values); ++i)
        writer.SetAttribute(kChannelAttributes[i], values[i].GetText());
    writer.CloseElement();
}

}  // namespace

bool FbxAwCacheXmlDescription::Read(std::string_view path) {
    const FbxXmlTree root = LoadTree(path);
    const auto isRoot = [&](const char* name) { return FbxXmlNameIs(root.get(), name); };
    if (!root || std::ranges::none_of(kRoots, isRoot)) return false;
    for (xmlNode* child = xmlFirstElementChild(root.get()); child; child = xmlNextElementSibling(child)) {
        for (const auto& [element, attribute] : kRequired) {
            if (FbxXmlNameIs(child, element) && !FbxXmlHasAttribute(child, attribute)) return false;
        }
        if (FbxXmlNameIs(child, "cacheType")) {
            const std::size_t found = FindText(kCacheTypes, FbxXmlGetAttributeText(child, "Type"));
            if (found == std::size(kCacheTypes)) return false;
            type = static_cast<CacheType>(found);
            format = FbxXmlGetAttributeText(child, "Format", "mcc");
        } else if (FbxXmlNameIs(child, "cacheTimePerFrame")) {
            const std::int32_t ticks = FbxXmlGetAttributeInt(child, "TimePerFrame", ticksPerFrame);
            if (ticks > 0) ticksPerFrame = ticks;
        } else if (FbxXmlNameIs(child, "cacheVersion")) {
            version = FbxXmlGetAttributeText(child, "Version");
        } else if (FbxXmlNameIs(child, "time")) {
            if (!times) times = Range();
            ReadRange(FbxXmlGetAttributeText(child, "Range"), *times);
        } else if (FbxXmlNameIs(child, "extra")) {
            extras.push_back(FbxXmlGetContentText(child));
        } else if (FbxXmlNameIs(child, "Channels") && !ReadChannels(child, channels)) {
            return false;
        }
    }
    return true;
}

bool FbxAwCacheXmlDescription::Write(std::string_view path) const {
    FbxXmlWriter writer;
    const auto addElement = [&writer](const char* name, const char* attribute, const FbxUtf8String& value) {
        writer.OpenElement(name);
        writer.SetAttribute(attribute, value.GetText());
        writer.CloseElement();
    };
    writer.OpenElement(kRoots[0]);
    writer.OpenElement("cacheType");
    writer.SetAttribute("Type", kCacheTypes[static_cast<std::size_t>(type)]);
    writer.SetAttribute("Format", format.GetText());
    writer.CloseElement();
    if (times) addElement("time", "Range", FbxUtf8StringConcat(times->start, '-', times->end));
    addElement("cacheTimePerFrame", "TimePerFrame", FbxUtf8String(ticksPerFrame));
    addElement("cacheVersion", "Version", version);
    for (const FbxUtf8String& extra : extras) writer.AddTextElement("extra", extra.GetText());
    writer.OpenElement("Channels");
    for (std::size_t i = 0; i < channels.size(); ++i) WriteChannel(writer, channels[i], i);
    return writer.SaveFile(path);
}

}  // namespace fbxkit
