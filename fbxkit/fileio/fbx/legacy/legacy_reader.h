#pragma once

#include "fbxkit/fileio/fbx/field_file_reader.h"

namespace fbxkit {

class FbxSectionWriter;

/// What the readers of FBX 5 and 6 have in common: a summary tells what the file holds. A file without one
/// gets it, provided that it is binary and open for writing too.
class FbxLegacyFormatReader : public FbxFieldFileReader {
public:
    using FbxFieldFileReader::FbxFieldFileReader;

    bool PrepareReadOptions() override;

protected:
    void CountContent(FbxFieldFile& file) override;

private:
    bool ReadSummary();
    void ReadSummaryFields();
    void WriteSummary();
    void WriteDocumentInfo(FbxSectionWriter& writer) const;
    void WriteTakes(FbxSectionWriter& writer);
};

}  // namespace fbxkit
