#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "components/cache/iff_file.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// Writes a file of tagged chunks in groups, which awIffFile reads.
///
///     awIffWriter writer;
///     writer.Open(path, false);
///     writer.BeginGroup("MYCH");
///     writer.WriteNumber("TIME", 250);
///     writer.EndGroup();
///     const bool isWritten = writer.Close();
///
/// A group is kept in memory until it ends, and goes into the file with the outermost group around it. After
/// a failure nothing more is written; `Close` tells of it.
class awIffWriter {
public:
    /// Creates or replaces a file. With `append`, new groups go behind those of a file that has the same kind
    /// of sizes. False when the system refuses.
    bool Open(std::string_view path, bool hasWideSizes, bool append = false);
    /// Ends open groups and closes the file. False when a part of what was written isn't in the file.
    bool Close();
    bool IsOpen() const { return file.IsOpen(); }

    enum class GroupKind : std::uint8_t { kForm, kCatalogue, kList, kProperties };
    /// Begins a group, inside the one that is open if there is one. Only a list can hold properties.
    void BeginGroup(awIffTag type, GroupKind kind = GroupKind::kForm);
    void EndGroup();

    // Chunks of data, which only groups can hold.

    void BeginChunk(awIffTag tag);
    void Write(std::span<const char> bytes);
    void EndChunk();
    void WriteChunk(awIffTag tag, std::span<const char> bytes);
    void WriteNumber(awIffTag tag, std::int32_t number);
    /// Writes a text with a zero behind it.
    void WriteText(awIffTag tag, std::string_view text);

private:
    /// The bytes of a size, which chunks of data are padded to as well.
    std::size_t GetSizeWidth() const { return hasWideSizes ? 8 : 4; }
    void WriteTag(awIffTag tag);
    void Begin(awIffTag tag);
    void End();

    FbxFile file;
    bool hasWideSizes = false;
    Vector<char> bytes;        // of the outermost group
    Vector<std::size_t> open;  // where in them the data of the open groups and of the open chunk begins
    bool hasFailed = false;
};

}  // namespace fbxkit
