#include "fbxkit/registration/formats.h"

#include "fbxkit/fileio/alembic/reader.h"
#include "fbxkit/fileio/collada/reader.h"
#include "fbxkit/fileio/dxf/options.h"
#include "fbxkit/fileio/dxf/reader.h"
#include "fbxkit/fileio/fbx/options.h"
#include "fbxkit/fileio/fbx/version7/reader.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/fileio/motion/amc_reader.h"
#include "fbxkit/fileio/motion/asf_reader.h"
#include "fbxkit/fileio/motion/bvh_reader.h"
#include "fbxkit/fileio/motion/htr_reader.h"
#include "fbxkit/fileio/motion/markers/c3d_reader.h"
#include "fbxkit/fileio/motion/markers/mcd_aoa_reader.h"
#include "fbxkit/fileio/motion/markers/trc_reader.h"
#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/fileio/obj/options.h"
#include "fbxkit/fileio/obj/reader.h"
#include "fbxkit/fileio/studio3ds/options.h"
#include "fbxkit/fileio/studio3ds/reader.h"
#include "fbxkit/fileio/zip/reader.h"
#include "fbxkit/registration/fbx_versions.h"

namespace fbxkit {
namespace {

// In the order of their indices.
constexpr FbxReaderFormat kReaders[] = {
    {.extension = "fbx",
     .description = "FBX (*.fbx)",
     .create = &FbxCreateFbxReader,
     .fillSettings = &FbxFillFbxReaderSettings,
     .createForNestedDocument = &FbxCreateReader<FbxV7FormatReader>,
     .isNative = true},
    {.extension = "dxf",
     .description = "AutoCAD DXF (*.dxf)",
     .create = &FbxCreateReader<FbxDxfReader>,
     .fillSettings = &FbxFillDxfReaderSettings},
    {.extension = "obj",
     .description = "Zudiz OBJ (*.obj)",
     .create = &FbxCreateReader<FbxObjReader>,
     .fillSettings = &FbxFillObjReaderSettings},
    {.extension = "3ds",
     .description = "3D Studio 3DS (*.3ds)",
     .create = &FbxCreateReader<Fbx3dsReader>,
     .fillSettings = &FbxFill3dsReaderSettings},
    {.extension = "dae", .description = "Collada DAE (*.dae)", .create = &FbxCreateReader<FbxColladaReader>},
    {.extension = "abc", .description = "Alembic ABC (*.abc)", .create = &FbxCreateReader<FbxAlembicReader>},
    {.extension = "bvh",
     .description = "Biovision BVH (*.bvh)",
     .create = &FbxCreateReader<FbxBvhReader>,
     .fillSettings = &FbxFillBvhReaderSettings},
    {.extension = "htr",
     .description = "Motion Analysis HTR (*.htr)",
     .create = &FbxCreateReader<FbxHtrReader>,
     .fillSettings = &FbxFillHtrReaderSettings},
    {.extension = "trc",
     .description = "Motion Analysis TRC (*.trc)",
     .create = &FbxCreateReader<FbxTrcReader>,
     .fillSettings = &FbxFillTrcReaderSettings},
    {.extension = "asf",
     .description = "Acclaim ASF (*.asf)",
     .create = &FbxCreateReader<FbxAsfReader>,
     .fillSettings = &FbxFillAsfReaderSettings},
    {.extension = "amc",
     .description = "Acclaim AMC (*.amc)",
     .create = &FbxCreateReader<FbxAmcReader>,
     .fillSettings = &FbxFillAmcReaderSettings},
    {.extension = "c3d",
     .description = "Vicon C3D (*.c3d)",
     .create = &FbxCreateReader<FbxC3dReader>,
     .fillSettings = &FbxFillMotionReaderSettings},
    {.extension = "aoa",
     .description = "Adaptive Optics AOA (*.aoa)",
     .create = &FbxCreateReader<FbxAoaReader>,
     .fillSettings = &FbxFillMotionReaderSettings},
    {.extension = "mcd",
     .description = "Superfluo MCD (*.mcd)",
     .create = &FbxCreateReader<FbxMcdReader>,
     .fillSettings = &FbxFillMotionReaderSettings},
    {.extension = "zip",
     .description = "(*.zip)",
     .create = &FbxCreateReader<FbxZipPackageReader>,
     .isPackage = true},
};

constexpr const char* kFbxVersions[] = {"FBX202000", "FBX201900", "FBX201800", "FBX201600",
                                        "FBX201400", "FBX201300", "FBX201200", "FBX201100"};
constexpr const char* kFbx6Versions[] = {"FBX201000", "FBX200900", "FBX200611"};

constexpr FbxWriterFormat kWriters[] = {
    {"fbx", "FBX binary (*.fbx)", kFbxVersions, true},
    {"fbx", "FBX ascii (*.fbx)", kFbxVersions, true},
    {"fbx", "FBX encrypted (*.fbx)", kFbxVersions, true},
    {"fbx", "FBX 6.0 binary (*.fbx)", kFbx6Versions, true},
    {"fbx", "FBX 6.0 ascii (*.fbx)", kFbx6Versions, true},
    {"fbx", "FBX 6.0 encrypted (*.fbx)", kFbx6Versions, true},
    {"dxf", "AutoCAD DXF (*.dxf)"},
    {"obj", "Zudiz OBJ (*.obj)"},
    {"dae", "Collada DAE (*.dae)"},
    {"bvh", "Biovision BVH (*.bvh)"},
    {"htr", "Motion Analysis HTR (*.htr)"},
    {"trc", "Motion Analysis TRC (*.trc)"},
    {"asf", "Acclaim ASF (*.asf)"},
    {"amc", "Acclaim AMC (*.amc)"},
    {"c3d", "Vicon C3D (*.c3d)"},
    {"aoa", "Adaptive Optics AOA (*.aoa)"},
    {"mcd", "Superfluo MCD (*.mcd)"},
};

}  // namespace

void FbxRegisterBuiltInFormats(FbxFormatRegistry& registry) {
    for (FbxReaderFormat format : kReaders) {
        format.isBuiltIn = true;
        registry.RegisterReader(format);
    }
    for (FbxWriterFormat format : kWriters) {
        format.isBuiltIn = true;
        registry.RegisterWriter(format);
    }
}

}  // namespace fbxkit
