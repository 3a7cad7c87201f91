#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "fbxkit/foundation/result_status.h"

namespace fbxkit {

/// Ends the read of a file that can't be read any further. The reason is a text for the user; the importer
/// puts it into its status.
class FbxReadError : public std::runtime_error {
public:
    explicit FbxReadError(std::string_view reason, std::int32_t code = kStatusFailure)
        : std::runtime_error(std::string(reason)), code(code) {}
    /// For a failure that the status already tells of.
    explicit FbxReadError(const FbxResultStatus& status)
        : FbxReadError(status.IsSuccess() ? "The file can't be read" : status.GetMessage().GetText(),
                       status.IsSuccess() ? std::int32_t{kStatusFailure} : status.GetCode()) {}

    const std::int32_t code;  // an FbxStatusCode
};

}  // namespace fbxkit
