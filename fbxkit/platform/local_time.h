#pragma once

#include <ctime>

namespace fbxkit::platform {

/// `std::localtime` for several threads.
std::tm GetLocalTime(std::time_t time);

}  // namespace fbxkit::platform
