#pragma once

namespace fbxkit {

class FbxFormatRegistry;

/// Adds all file formats of the library to a registry, FBX first.
void FbxRegisterBuiltInFormats(FbxFormatRegistry& registry);

}  // namespace fbxkit
