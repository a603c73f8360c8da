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
#include <set>

#include "engine/Log.h"

namespace fs = std::filesystem;

namespace {
std::string userFolder() {
    char* const given = SDL_GetPrefPath("jianghu", "client");
    const std::string folder = given ? given : ".";
    SDL_free(given);
    return folder;
}

struct Closer {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using Handle = std::unique_ptr<std::FILE, Closer>;

// The renaming must not reach the disk before the data: a power cut would leave an empty file.
bool writeAll(const std::string& path, std::string_view data) {
    Handle file(std::fopen(path.c_str(), "wb"));
    return file && std::fwrite(data.data(), 1, data.size(), file.get()) == data.size() &&
           std::fflush(file.get()) == 0 && ::fsync(::fileno(file.get())) == 0 && std::fclose(file.release()) == 0;
}

// What was made or renamed in a folder is on the disk only when the folder is. Not every disk can be told so.
bool sync(const fs::path& folder) {
    const int opened = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_CLOEXEC);
    if (opened < 0) return false;
    const bool synced = ::fsync(opened) == 0 || errno == EINVAL;
    ::close(opened);
    return synced;
}

bool makeFolder(const fs::path& folder) {
    std::error_code error;
    if (folder.empty() || fs::is_directory(folder, error)) return true;
    return makeFolder(folder.parent_path()) && (::mkdir(folder.c_str(), 0777) == 0 || errno == EEXIST) &&
           sync(folder.parent_path());
}

std::error_code lastError() {
    return {errno, std::generic_category()};
}

bool report(std::string_view deed, std::string_view name, const std::error_code& error) {
    if (error) logError("could not {} {}: {}", deed, name, error.message());
    return !error;
}

std::optional<std::string> findIn(const std::vector<std::string>& folders, std::string_view name) {
    for (const std::string& folder : folders) {
        std::error_code error;
        if (std::string path = Files::join(folder, name); fs::is_regular_file(path, error)) return path;
    }
    return {};
}

std::optional<std::string> readFrom(const std::vector<std::string>& folders, std::string_view name) {
    const auto path = findIn(folders, name);
    if (!path) return {};
    auto data = Files::readPath(*path);
    if (!data) logError("could not read {}", *path);
    return data;
}
}  // namespace

Files::Files() : writable_(context().options.data) {
    if (writable_.empty()) writable_ = userFolder();
    if (!makeFolder(writable_)) report("make the folder", writable_, lastError());
    std::signal(SIGXFSZ, SIG_IGN);  // a file that may not grow is a failed write, and no reason to die
    setEdition("");
}

std::string Files::join(std::string_view folder, std::string_view name) {
    const fs::path path(name);
    const bool leaves = path.is_absolute() || std::find(path.begin(), path.end(), "..") != path.end() ||
                        name.find_first_of(std::string_view("\\:\0", 3)) != name.npos;
    return leaves ? std::string() : (fs::path(folder) / path).string();
}

void Files::setEdition(std::string name) {
    const std::string editions = "platforms/", &package = context().options.assets;
    const std::string update = join(writable_, updates);
    if (join(package, editions + name).empty()) name.clear();  // it leads outside
    updated_ = {update};
    if (!name.empty()) updated_.insert(updated_.begin(), join(update, editions + name));
    packaged_.clear();
    for (; !name.empty(); name.resize(name.find('_') == name.npos ? 0 : name.rfind('_')))
        packaged_.push_back(join(package, editions + name));
    packaged_.push_back(package);
    searched_ = updated_;
    searched_.push_back(writable_);
    searched_.insert(searched_.end(), packaged_.begin(), packaged_.end());
}

std::optional<std::string> Files::find(std::string_view name) const {
    return findIn(searched_, name);
}

std::optional<std::string> Files::read(std::string_view name) const {
    return readFrom(searched_, name);
}

std::optional<std::string> Files::readPackaged(std::string_view name) const {
    return readFrom(packaged_, name);
}

std::optional<std::string> Files::readUpdated(std::string_view name) const {
    return readFrom(updated_, name);
}

std::optional<std::string> Files::readOwn(std::string_view name) const {
    return readPath(writable(name));
}

std::optional<std::string> Files::readPath(const std::string& path) {
    std::error_code ignored;
    return readPath(path, ignored);
}

std::optional<std::string> Files::readPath(const std::string& path, std::error_code& error) {
    struct stat found {};
    const int opened = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);  // a pipe would wait for its writer
    const Handle file(opened < 0 ? nullptr : ::fdopen(opened, "rb"));
    if (!file || ::fstat(opened, &found) != 0) {
        error = lastError();
        return {};
    }
    std::string data(S_ISREG(found.st_mode) ? std::size_t(found.st_size) : 0, '\0');
    data.resize(std::fread(data.data(), 1, data.size(), file.get()));
    if (std::ferror(file.get())) error = lastError();
    if (!S_ISREG(found.st_mode)) error = std::make_error_code(std::errc::is_a_directory);
    return error ? std::nullopt : std::optional(data);
}

std::vector<std::string> Files::list(std::string_view folder, std::string_view suffix) const {
    std::set<std::string> names;
    for (const std::string& searched : searched_) {
        std::error_code error;
        fs::directory_iterator entry(join(searched, folder), error);
        for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
            const std::string name = entry->path().filename().string();
            if (name.ends_with(suffix) && entry->is_regular_file(error))
                names.insert((fs::path(folder) / name).string());
        }
    }
    return {names.begin(), names.end()};
}

std::string Files::writable(std::string_view name) const {
    const fs::path normal = fs::path(name).lexically_normal();
    std::string path = normal.empty() || normal == "." ? std::string() : join(writable_, name);
    if (path.empty()) logError("\"{}\" names nothing in the writable folder", name);
    return path;
}

bool Files::write(std::string_view name, std::string_view data) {
    const std::string path = writable(name);
    return !path.empty() && report("write", name, writePath(path, data));
}

std::error_code Files::writePath(const std::string& path, std::string_view data) {
    const std::string beside = path + ".part";
    const fs::path folder = fs::path(path).parent_path();
    if (::access(path.c_str(), F_OK) == 0 && ::access(path.c_str(), R_OK) != 0) return lastError();  // nobody read it
    ::unlink(beside.c_str());  // a pipe in its place would wait for its reader
    if (makeFolder(folder) && writeAll(beside, data) && std::rename(beside.c_str(), path.c_str()) == 0 && sync(folder))
        return {};
    const std::error_code error = lastError();
    ::unlink(beside.c_str());
    return error;
}

// The system gives it back however the program ends. A disk that knows no locks is nobody's. The file may belong to
// somebody else; where there can be none, the folder is the lock.
std::error_code Files::claim() {
    struct stat lock {};
    if (claim_ && ::fstat(*claim_, &lock) == 0 && lock.st_nlink > 0) return {};  // else somebody has removed it
    makeFolder(writable_);
    const std::string path = writable("lock");
    int file = ::open(path.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0666);
    if (file < 0) file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0 && errno == ENOENT) file = ::open(writable_.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return lastError();
    const bool taken = ::flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    claim_ = std::shared_ptr<const int>(new int(file), [](const int* held) {
        ::close(*held);
        delete held;
    });
    if (taken) claim_.reset();
    return taken ? std::make_error_code(std::errc::device_or_resource_busy) : std::error_code();
}

bool Files::remove(std::string_view name) {
    const std::string path = writable(name);
    if (path.empty()) return false;
    std::error_code error;
    fs::remove_all(path, error);
    return report("remove", name, error);
}

bool Files::move(std::string_view from, std::string_view to) {
    const fs::path source = writable(from), target = writable(to);
    if (source.empty() || target.empty()) return false;
    std::error_code error;
    std::vector<fs::path> moved;  // counted from the source
    if (fs::is_directory(source, error)) {
        fs::recursive_directory_iterator entry(source, error);
        for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error))
            if (!entry->is_directory(error)) moved.push_back(entry->path().lexically_relative(source));
    } else if (!error) {
        moved.emplace_back();
    }
    for (const fs::path& name : moved) {
        if (error) break;
        const fs::path place = name.empty() ? target : target / name;
        fs::create_directories(place.parent_path(), error);
        if (!error && fs::is_directory(place, error)) fs::remove_all(place, error);
        error.clear();
        fs::rename(name.empty() ? source : source / name, place, error);
    }
    if (!error) fs::remove_all(source, error);
    return report("move", from, error);
}

std::uint64_t Files::freeSpace() const {
    std::error_code error;
    const fs::space_info space = fs::space(writable_, error);
    return error ? 0 : space.available;
}
