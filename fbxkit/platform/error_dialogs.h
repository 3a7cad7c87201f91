#pragma once

namespace fbxkit::platform {

/// Keeps the system from stopping the host with a dialog while the object lives: a drive without a medium or
/// a library that can't be loaded is an error for this thread to handle.
class NoErrorDialogs {
public:
#ifdef _WIN32
    NoErrorDialogs();
    ~NoErrorDialogs();
#else
    NoErrorDialogs() {}
    ~NoErrorDialogs() {}
#endif
    NoErrorDialogs(const NoErrorDialogs&) = delete;
    NoErrorDialogs& operator=(const NoErrorDialogs&) = delete;

private:
    [[maybe_unused]] unsigned long previousMode = 0;
};

}  // namespace fbxkit::platform
