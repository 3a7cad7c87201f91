#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/shading/binding_table.h"

namespace fbxkit {

bool ReadBindingTable(FbxReadEngine& engine, FbxBindingTableBase& table) {
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(table);
    file.ForEachField("Entry", [&] {
        FbxBindingEntryRecord& entry = table.AddNewEntry();
        entry.SetSource(file.NextString());
        entry.SetEndType(file.NextString(), true);
        entry.SetDestination(file.NextString());
        entry.SetEndType(file.NextString(), false);
    });
    return true;
}

}  // namespace fbxkit
