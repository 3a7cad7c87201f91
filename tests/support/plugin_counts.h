#pragma once

namespace fbxkit::test {

/// What the plug-in of plugin_library.cpp has been asked for; the host's user value.
struct PluginCounts {
    int started = 0;
    int ended = 0;
};

}  // namespace fbxkit::test
