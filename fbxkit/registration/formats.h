#pragma once

namespace fbxkit {

class FbxFormatRegistry;

/// Every file format of the library, FBX first.
void FbxRegisterBuiltInFormats(FbxFormatRegistry& registry);

}  // namespace fbxkit
