#pragma once

namespace fbxkit::platform {

/// While it lives, a drive without a medium or a library that can't be loaded is an
/// error for this thread to handle, not a dialog that stops the host.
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
