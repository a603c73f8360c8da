/*
 * Finds files by relative path in an ordered list of folders, reads them whole, and replaces files
 * by way of a neighbouring ".part" file. The constructor settles the data folder first, because
 * usePlatformAssets builds the folder lists from it; lookups then take the first folder that has
 * the file. Relative paths pass through joinInsideOrEmpty, whose "" for a refused path ends as a
 * file not found or a failed call. Failures of system calls reach the callers as error codes that
 * lastError makes from errno.
 */
#include "engine/Files.h"

#include <SDL_filesystem.h>
#include <SDL_stdinc.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <limits>
#include <set>

#include "engine/Log.h"

namespace fs = std::filesystem;

namespace {
std::string defaultDataFolder() {
    // SDL allocates this string, so it is copied before it is freed. If SDL finds no folder, the
    // current one serves.
    char* const sdlPath = SDL_GetPrefPath("jianghu", "client");
    const std::string folder = sdlPath ? sdlPath : ".";
    SDL_free(sdlPath);
    return folder;
}

// The data must be on the disk before the file is renamed, or a power cut could leave an empty file.
bool writeAndSync(const std::string& path, std::string_view data) {
    FilePtr file(std::fopen(path.c_str(), "wb"));
    // The order matters: fflush hands the buffer to the system, fsync brings it to the disk, and
    // fclose may still report an error. release() keeps FilePtr from closing the file a second
    // time; after an earlier failure, FilePtr closes it.
    return file && std::fwrite(data.data(), 1, data.size(), file.get()) == data.size() &&
           std::fflush(file.get()) == 0 && ::fsync(::fileno(file.get())) == 0 && std::fclose(file.release()) == 0;
}

// A file that was created or renamed can be lost in a power cut until its folder is on the disk, too. EINVAL means that
// the file system cannot synchronize folders.
bool syncFolder(const fs::path& folder) {
    const int descriptor = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    // errno must be looked at before close, which may change it.
    const bool isSynced = ::fsync(descriptor) == 0 || errno == EINVAL;
    ::close(descriptor);
    return isSynced;
}

// Makes the outermost missing folder first: for a/b/c it makes a, then a/b, then a/b/c, and puts
// the parent on the disk after each. EEXIST counts as success, since another program may have been
// faster, or a slash at the end may have made parent_path name the same folder.
bool createFolder(const fs::path& folder) {
    std::error_code error;
    if (folder.empty() || fs::is_directory(folder, error)) return true;
    return createFolder(folder.parent_path()) && (::mkdir(folder.c_str(), 0777) == 0 || errno == EEXIST) &&
           syncFolder(folder.parent_path());
}

std::error_code lastError() {
    return {errno, std::generic_category()};
}

// Returns true on success.
bool logIfFailed(std::string_view action, std::string_view path, const std::error_code& error) {
    if (error) logError("could not {} {}: {}", action, path, error.message());
    return !error;
}

std::optional<std::string> findInFolders(const std::vector<std::string>& folders, std::string_view relativePath) {
    for (const std::string& folder : folders) {
        std::error_code error;
        // A refused path comes back as "", which is no regular file, so the search goes on and
        // ends with nothing.
        if (std::string path = Files::joinInsideOrEmpty(folder, relativePath); fs::is_regular_file(path, error))
            return path;
    }
    return {};
}

std::optional<std::string> readFromFolders(const std::vector<std::string>& folders, std::string_view relativePath) {
    const auto path = findInFolders(folders, relativePath);
    // A missing file is not logged. One that is found but cannot be read is, and the folders after
    // it are not tried.
    if (!path) return {};
    auto data = Files::readFileAt(*path);
    if (!data) logError("could not read {}", *path);
    return data;
}
}  // namespace

Files::Files() : dataFolder_(context().options.dataFolder) {
    if (dataFolder_.empty()) dataFolder_ = defaultDataFolder();
    if (!createFolder(dataFolder_)) logIfFailed("create the folder", dataFolder_, lastError());
    std::signal(SIGXFSZ, SIG_IGN);  // Without this, exceeding a limit for file sizes would end the program.
    // The folder lists are empty until this call, so it is needed without a platform as well. It
    // must follow the choice of dataFolder_, which goes into them.
    usePlatformAssets("");
}

std::string Files::joinInsideOrEmpty(std::string_view folder, std::string_view relativePath) {
    const fs::path path(relativePath);
    // Parts are compared whole, so "a..b" passes, while "a/../b" is refused although it would stay
    // inside. The view needs its length of 3 because its last character is the null character,
    // which would cut a path short in system calls.
    const bool leavesFolder = path.is_absolute() || std::find(path.begin(), path.end(), "..") != path.end() ||
                              relativePath.find_first_of(std::string_view("\\:\0", 3)) != relativePath.npos;
    return leavesFolder ? std::string() : (fs::path(folder) / path).string();
}

void Files::usePlatformAssets(std::string platformName) {
    const std::string platformsFolder = "platforms/", &packageFolder = context().options.assetsFolder;
    const std::string updatePath = joinInsideOrEmpty(dataFolder_, updateFolderName);
    const bool leadsOutside = joinInsideOrEmpty(packageFolder, platformsFolder + platformName).empty();
    // A platform name that leads outside counts as none, which leaves the common assets.
    if (leadsOutside) platformName.clear();
    updateFolders_ = {updatePath};
    if (!platformName.empty())
        updateFolders_.insert(updateFolders_.begin(), joinInsideOrEmpty(updatePath, platformsFolder + platformName));
    packageFolders_.clear();
    // Cuts the name at its last underscore until nothing is left: "a_b" gives platforms/a_b, then
    // platforms/a. The package folder itself comes after them.
    while (!platformName.empty()) {
        packageFolders_.push_back(joinInsideOrEmpty(packageFolder, platformsFolder + platformName));
        const std::size_t lastPart = platformName.rfind('_');
        platformName.resize(lastPart == platformName.npos ? 0 : lastPart);
    }
    packageFolders_.push_back(packageFolder);
    searchedFolders_ = updateFolders_;
    searchedFolders_.push_back(dataFolder_);
    searchedFolders_.insert(searchedFolders_.end(), packageFolders_.begin(), packageFolders_.end());
}

std::optional<std::string> Files::findPath(std::string_view relativePath) const {
    return findInFolders(searchedFolders_, relativePath);
}

std::optional<std::string> Files::read(std::string_view relativePath) const {
    return readFromFolders(searchedFolders_, relativePath);
}

std::optional<std::string> Files::readFromPackage(std::string_view relativePath) const {
    return readFromFolders(packageFolders_, relativePath);
}

std::optional<std::string> Files::readFromUpdate(std::string_view relativePath) const {
    return readFromFolders(updateFolders_, relativePath);
}

std::optional<std::string> Files::readFromDataFolder(std::string_view relativePath) const {
    return readFileAt(pathInDataFolder(relativePath));
}

std::optional<std::string> Files::readFileAt(const std::string& path) {
    std::error_code ignored;
    return readFileAt(path, ignored);
}

std::optional<std::string> Files::readFileAt(const std::string& path, std::error_code& error) {
    error.clear();
    struct stat status {};
    // O_NONBLOCK keeps a pipe from waiting for its writer.
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    const FilePtr file(descriptor < 0 ? nullptr : ::fdopen(descriptor, "rb"));
    if (!file || ::fstat(descriptor, &status) != 0) {
        error = lastError();
        return {};
    }
    // The size comes from the open descriptor, so it belongs to the very file that is read.
    // Anything but a regular file gets size 0, so nothing is read from it. If the file has shrunk
    // since, resize cuts the string to the bytes that came.
    std::string data(S_ISREG(status.st_mode) ? std::size_t(status.st_size) : 0, '\0');
    data.resize(std::fread(data.data(), 1, data.size(), file.get()));
    if (std::ferror(file.get())) error = lastError();
    if (!S_ISREG(status.st_mode)) error = std::make_error_code(std::errc::is_a_directory);
    return error ? std::nullopt : std::optional(data);
}

std::vector<std::string> Files::relativePathsDirectlyIn(std::string_view relativeFolder,
                                                        std::string_view suffix) const {
    // The set sorts the paths and drops those met in several folders. They include relativeFolder,
    // so they can be passed to `read`, which then picks the preferred folder.
    std::set<std::string> names;
    for (const std::string& searchedFolder : searchedFolders_) {
        std::error_code error;
        fs::directory_iterator entry(joinInsideOrEmpty(searchedFolder, relativeFolder), error);
        // A folder that does not exist sets the error at once and is passed over.
        for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
            const std::string name = entry->path().filename().string();
            if (name.ends_with(suffix) && entry->is_regular_file(error))
                names.insert((fs::path(relativeFolder) / name).string());
        }
    }
    return {names.begin(), names.end()};
}

std::string Files::pathInDataFolder(std::string_view relativePath) const {
    // "" and "." mean the data folder itself and are refused; otherwise removeFromDataFolder("")
    // would delete all of it.
    const fs::path normalized = fs::path(relativePath).lexically_normal();
    std::string path =
        normalized.empty() || normalized == "." ? std::string() : joinInsideOrEmpty(dataFolder_, relativePath);
    if (path.empty()) logError("\"{}\" is not a path within the data folder", relativePath);
    return path;
}

bool Files::writeToDataFolder(std::string_view relativePath, std::string_view data) {
    const std::string path = pathInDataFolder(relativePath);
    return !path.empty() && logIfFailed("write", relativePath, writeFileDurably(path, data));
}

std::error_code Files::writeFileDurably(const std::string& path, std::string_view data) {
    // The new contents are written beside the old file, because rename replaces a file in one step
    // only within one file system.
    const std::string partPath = path + ".part";
    const fs::path folder = fs::path(path).parent_path();
    // A file that exists but cannot be read may have contents that the caller does not know of.
    if (::access(path.c_str(), F_OK) == 0 && ::access(path.c_str(), R_OK) != 0) return lastError();
    ::unlink(partPath.c_str());  // Opening a pipe of this name would wait for its reader.
    // The new contents must be on the disk before rename, and the rename is on the disk only after
    // the folder is synced. If that last step fails, an error is returned although the new file is
    // already in place.
    if (createFolder(folder) && writeAndSync(partPath, data) && std::rename(partPath.c_str(), path.c_str()) == 0 &&
        syncFolder(folder))
        return {};
    // Must be taken before unlink, which may set errno itself.
    const std::error_code error = lastError();
    ::unlink(partPath.c_str());
    return error;
}

// The system releases the lock however the program ends. The file may belong to another user, and is then opened for
// reading. If it cannot be created, the folder itself is locked. On file systems without locks, this always succeeds.
std::error_code Files::lockDataFolder() {
    struct stat lockStatus {};
    // A deleted lock file has no links left. Another program could then create and lock a new one,
    // so the lock is taken anew. While the file exists, opening it again would only conflict with
    // the lock held here.
    const bool lockFileExists = folderLock_ && ::fstat(*folderLock_, &lockStatus) == 0 && lockStatus.st_nlink > 0;
    if (lockFileExists) return {};
    createFolder(dataFolder_);
    const std::string path = pathInDataFolder("lock");
    int descriptor = ::open(path.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0666);
    if (descriptor < 0) descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0 && errno == ENOENT) descriptor = ::open(dataFolder_.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return lastError();
    // LOCK_NB makes flock return at once instead of waiting. O_CLOEXEC above keeps programs
    // started from this one from holding the lock on.
    const bool isLockedByOther = ::flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    // Closing the descriptor releases the lock. The assignment lets go of an older descriptor, and
    // the reset below of the new one if another program has the lock.
    folderLock_ = std::shared_ptr<const int>(new int(descriptor), [](const int* heldDescriptor) {
        ::close(*heldDescriptor);
        delete heldDescriptor;
    });
    if (isLockedByOther) folderLock_.reset();
    return isLockedByOther ? std::make_error_code(std::errc::device_or_resource_busy) : std::error_code();
}

bool Files::removeFromDataFolder(std::string_view relativePath) {
    const std::string path = pathInDataFolder(relativePath);
    if (path.empty()) return false;
    std::error_code error;
    // For remove_all, a missing path is no error, so removing something twice succeeds both times.
    fs::remove_all(path, error);
    return logIfFailed("remove", relativePath, error);
}

std::uint64_t Files::freeDiskBytes() const {
    std::error_code error;
    const fs::space_info space = fs::space(dataFolder_, error);
    // `available` is what ordinary users may still fill, which can be less than all free space.
    return error ? std::numeric_limits<std::uint64_t>::max() : space.available;
}
