#pragma once
#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "engine/Context.h"

struct FileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FilePtr = std::unique_ptr<std::FILE, FileCloser>;

// Reads the program's assets and reads and writes its own data, by relative paths such as "texts/common.json". `read`
// looks in the update folder, the data folder and the package, in this order. Writing is possible in the data folder
// only. A relative path cannot leave its folder.
class Files {
public:
    static constexpr std::string_view updateFolderName = "updateres";  // It is in the data folder.

    Files();

    std::optional<std::string> findPath(std::string_view relativePath) const;
    std::optional<std::string> read(std::string_view relativePath) const;
    std::optional<std::string> readFromPackage(std::string_view relativePath) const;
    std::optional<std::string> readFromUpdate(std::string_view relativePath) const;
    std::optional<std::string> readFromDataFolder(std::string_view relativePath) const;
    // Returns sorted relative paths.
    std::vector<std::string> relativePathsDirectlyIn(std::string_view relativeFolder,
                                                     std::string_view suffix = {}) const;

    // Prefers the assets in "platforms/a_b" for the platform "a_b", then those in "platforms/a", then the common ones.
    void usePlatformAssets(std::string platformName);

    // Returns the full path of a file in the data folder, which need not exist.
    std::string pathInDataFolder(std::string_view relativePath) const;
    bool writeToDataFolder(std::string_view relativePath, std::string_view data);
    bool removeFromDataFolder(std::string_view relativePath);  // Also removes folders with their contents.
    std::uint64_t freeDiskBytes() const;                       // the largest number if it is unknown
    // Keeps other instances of the program from using the data folder. Returns device_or_resource_busy if one does.
    std::error_code lockDataFolder();

    // Returns "" for a path that leads out of the folder.
    static std::string joinInsideOrEmpty(std::string_view folder, std::string_view relativePath);
    // Reads regular files only. The error is is_a_directory for everything else.
    static std::optional<std::string> readFileAt(const std::string& path, std::error_code& error);
    static std::optional<std::string> readFileAt(const std::string& path);
    // Replaces a file as a whole: after a crash or a power cut, it has either its old or its new contents. The new ones
    // are on the disk when this returns.
    static std::error_code writeFileDurably(const std::string& path, std::string_view data);

private:
    std::string dataFolder_;
    std::vector<std::string> updateFolders_;
    std::vector<std::string> packageFolders_;
    std::vector<std::string> searchedFolders_;
    std::shared_ptr<const int> folderLock_;  // This is the descriptor of the locked file.
};

inline Files& files() {
    return context().service<Files>();
}
