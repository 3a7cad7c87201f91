#pragma once

#include "fbxkit/fileio/fbx/field_file_reader.h"

namespace fbxkit {

class FbxSectionWriter;

/// What the readers of FBX 5 and 6 have in common: they learn from a summary in the file what it holds. They
/// add a summary to a file without one, provided that the file is binary and also open for writing.
class FbxLegacyFormatReader : public FbxFieldFileReader {
public:
    using FbxFieldFileReader::FbxFieldFileReader;

    void PrepareReadOptions() override;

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
