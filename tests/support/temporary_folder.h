#pragma once

#include <cstddef>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <span>
#include <string>
#include <string_view>

/// A folder of its own for one test, gone with all its files when the test ends.
class TemporaryFolder {
public:
    TemporaryFolder() : root(std::filesystem::temp_directory_path() / Name()) {
        std::filesystem::create_directories(root);
    }
    ~TemporaryFolder() {
        std::error_code error;
        std::filesystem::remove_all(root, error);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    /// The full path of a name inside; the folder itself without one. Always with slashes.
    std::string Path(std::string_view name = "") const {
        return (name.empty() ? root : root / name).generic_string();
    }
    /// Writes a file, its sub-folders included, and answers its path.
    std::string Write(std::string_view name, std::string_view content) const {
        const std::filesystem::path path = root / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary) << content;
        return path.generic_string();
    }
    std::string Write(std::string_view name, std::span<const std::byte> content) const {
        return Write(name, std::string_view(reinterpret_cast<const char*>(content.data()), content.size()));
    }
    std::string Read(std::string_view name) const {
        std::ifstream file(root / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    bool Has(std::string_view name) const { return std::filesystem::exists(root / name); }

private:
    static std::string Name() {
        std::random_device random;
        return "meshloom-test-" + std::to_string(random()) + std::to_string(random());
    }

    std::filesystem::path root;
};

/// Has the system's temporary files in a folder of its own while it lives, to see what is left there.
class TemporaryFiles : public TemporaryFolder {
public:
    TemporaryFiles() { setenv("TMPDIR", Path().c_str(), 1); }
    ~TemporaryFiles() { previous.empty() ? unsetenv("TMPDIR") : setenv("TMPDIR", previous.c_str(), 1); }

private:
    const std::string previous = std::getenv("TMPDIR") ? std::getenv("TMPDIR") : "";
};
