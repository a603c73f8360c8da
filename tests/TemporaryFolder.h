/*
 * Gives a test its own place on disk, where `put` writes files and the / operator only builds
 * paths.
 */
#pragma once
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

// Creates an empty folder and deletes it at the end.
class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp replaces the six X in place, so the name must end with them.
        path_ = std::filesystem::temp_directory_path() / "client-test-XXXXXX";
        if (!::mkdtemp(path_.data())) std::abort();
    }
    ~TemporaryFolder() { std::filesystem::remove_all(path_); }
    // A copy would delete the folder while the other object still uses it.
    TemporaryFolder(const TemporaryFolder&) = delete;

    std::string operator/(const std::string& name) const { return path_ + "/" + name; }
    operator std::string() const { return path_; }

    std::string put(const std::string& name, const std::string& data) const {
        const std::string path = *this / name;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(path, std::ios::binary) << data;
        return path;
    }

private:
    std::string path_;
};
