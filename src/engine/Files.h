#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "engine/Context.h"

// Every file of the program, by names such as "texts/common.json". Reading looks through the update folder, the other
// own files and the package, in this order; writing goes to the writable folder, where only `readWritten` looks. A name
// cannot leave its folder.
class Files {
public:
    static constexpr std::string_view updateFolder = "updateres";  // in the writable folder

    Files();

    std::optional<std::string> findPath(std::string_view relativePath) const;  // its full path
    std::optional<std::string> read(std::string_view relativePath) const;
    std::optional<std::string> readFromPackage(
        std::string_view relativePath) const;  // where no update can have changed it
    std::optional<std::string> readFromUpdate(
        std::string_view relativePath) const;  // as the update has it, and nobody else
    std::vector<std::string> listFiles(std::string_view relativeFolder,
                                       std::string_view suffix = {}) const;       // names, sorted
    std::optional<std::string> readWritten(std::string_view relativePath) const;  // what was written, and nothing else

    // Desktops can look like the package of any shop: what "platforms/a_b" has is taken from there, then from
    // "platforms/a", then from the common folders.
    void usePlatformAssets(std::string platformName);

    std::string writablePath(std::string_view relativePath) const;  // the full path for a name that may not exist yet
    bool write(std::string_view relativePath, std::string_view data);  // all of it or nothing
    bool remove(std::string_view relativePath);                        // a file, or a folder with all that is in it
    bool move(std::string_view fromPath, std::string_view toPath);     // a file, or all files of a folder into another
    std::uint64_t freeDiskBytes() const;                               // bytes
    // For as long as the folder is there. device_or_resource_busy: another window plays with it.
    std::error_code lockDataFolder();

    static std::string joinInside(std::string_view folder,
                                  std::string_view relativePath);  // "" for a name that leaves the folder
    // Regular files only; is_a_directory stands for whatever else is in the place of one.
    static std::optional<std::string> readFileAt(const std::string& path, std::error_code& error);
    static std::optional<std::string> readFileAt(const std::string& path);
    // The way to write whatever has to last: what was there stays until all of this is on the disk, and once it has
    // returned without an error, no power cut takes it back.
    static std::error_code writeFileDurably(const std::string& path, std::string_view data);

private:
    std::string dataFolder_;
    std::vector<std::string> updateFolders_;    // folders of the update
    std::vector<std::string> packageFolders_;   // folders of the package
    std::vector<std::string> searchedFolders_;  // all of them, with the writable one between
    std::shared_ptr<const int> folderLock_;
};

inline Files& files() {
    return context().service<Files>();
}
