/*
 * Unpacks an archive in small steps between which the caller can do other work. The constructor
 * clears the target folder, opens the archive and judges the entries by their declared sizes,
 * names and kinds before anything is written. After that, extractFor repeats extractNextBlock,
 * which opens an entry, copies one block or finishes a file. Each failure goes through
 * failAndRemoveFolder. The handles exist only while the state is InProgress, so no step may run in
 * another state.
 */
#include "engine/ZipExtractor.h"

#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "engine/Files.h"
#include "engine/Log.h"

namespace fs = std::filesystem;

// Members are destroyed in reverse order, so an open entry is closed before the archive that it
// reads from.
struct ZipExtractor::Handles {
    struct Closer {
        void operator()(zip_t* zip) const { zip_discard(zip); }
        void operator()(zip_file_t* openEntry) const { zip_fclose(openEntry); }
    };
    std::unique_ptr<zip_t, Closer> archive;
    std::unique_ptr<zip_file_t, Closer> entry;
    FilePtr file;
    zip_int64_t nextEntryIndex = 0, entryCount = 0;
};

namespace {
// Texts, pictures and sounds never get this much smaller, but a malicious archive could fill the disk.
constexpr std::uint64_t maxCompressionRatio = 10;
constexpr std::uint64_t harmlessBytes = 64 << 20;

// The upper 16 bits of the attributes hold the Unix mode. An entry made on another system counts
// as ordinary, as does one without a kind.
bool isSpecialFile(zip_t* archive, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    const mode_t kind = attributes >> 16 & S_IFMT;  // Some tools leave this 0.
    return system == ZIP_OPSYS_UNIX && kind != 0 && kind != S_IFREG && kind != S_IFDIR;
}

std::string lastSystemError() {
    return std::generic_category().message(errno);
}
}  // namespace

ZipExtractor::ZipExtractor(const std::string& archivePath, std::string folderToReplace, std::uint64_t maxTotalBytes)
    : archivePath_(archivePath), targetFolder_(std::move(folderToReplace)), handles_(std::make_unique<Handles>()) {
    std::error_code error;
    fs::remove_all(targetFolder_, error);
    int zipError = 0;
    handles_->archive.reset(zip_open(archivePath.c_str(), ZIP_RDONLY, &zipError));
    if (!handles_->archive) {
        zip_error_t reason;
        zip_error_init_with_code(&reason, zipError);
        // The text belongs to `reason`, so it has to be used before zip_error_fini frees it.
        failAndRemoveFolder(zip_error_strerror(&reason));
        zip_error_fini(&reason);
        return;
    }
    handles_->entryCount = zip_get_num_entries(handles_->archive.get(), 0);
    fs::create_directories(targetFolder_, error);
    if (error)
        failAndRemoveFolder(error.message());
    else if (const std::string problem = sumTotalBytesAndFindProblem(maxTotalBytes); !problem.empty())
        failAndRemoveFolder(problem);
}

std::string ZipExtractor::sumTotalBytesAndFindProblem(std::uint64_t maxTotalBytes) {
    std::error_code error;
    const std::uint64_t archiveBytes = fs::file_size(archivePath_, error);
    if (error) return error.message();
    for (zip_int64_t i = 0; i < handles_->entryCount; ++i) {
        zip_stat_t entry;
        if (zip_stat_index(handles_->archive.get(), i, 0, &entry) != 0) return "an entry cannot be read";
        if (Files::joinInsideOrEmpty(targetFolder_, entry.name).empty())
            return fmt::format("the entry {} leads out of the folder", entry.name);
        if (isSpecialFile(handles_->archive.get(), i))
            return fmt::format("the entry {} is a link or a device instead of a file", entry.name);
        // Subtracting keeps the comparison from overflowing, and the sum never exceeds the limit,
        // so the difference cannot wrap. With a limit of 100 and 70 counted, an entry of 30 passes
        // and one of 31 does not.
        if (entry.size > maxTotalBytes - totalBytes_)
            return fmt::format("the files have more than {} bytes", maxTotalBytes);
        totalBytes_ += entry.size;
    }
    // An archive of 1 MiB may declare up to 10 + 64 = 74 MiB; the fixed part spares small archives
    // that compress well.
    if (totalBytes_ > archiveBytes * maxCompressionRatio + harmlessBytes)
        return fmt::format("{} bytes in an archive of {} bytes are suspicious", totalBytes_, archiveBytes);
    return {};
}

ZipExtractor::~ZipExtractor() {
    if (state_ == State::InProgress) failAndRemoveFolder("cancelled");
}

// A text from libzip is copied into `reason` at the call, so it outlives the handles. They are
// closed before the folder goes, which also ends writing to the file in it.
ZipExtractor::State ZipExtractor::failAndRemoveFolder(const std::string& reason) {
    logError("could not extract {}: {}", archivePath_, reason);
    handles_ = nullptr;
    std::error_code ignored;
    fs::remove_all(targetFolder_, ignored);
    return state_ = State::Failed;
}

// The clock is read only after a step, so at least one step runs even for 0 seconds, and a slow
// one can exceed the time. Once the state is Done or Failed, it is returned at once.
ZipExtractor::State ZipExtractor::extractFor(double seconds) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(seconds);
    while (state_ == State::InProgress && extractNextBlock() == State::InProgress && Clock::now() < end) {
    }
    return state_;
}

ZipExtractor::State ZipExtractor::openNextEntry() {
    zip_t* const archive = handles_->archive.get();
    const auto index = zip_uint64_t(handles_->nextEntryIndex++);
    const fs::path path = Files::joinInsideOrEmpty(targetFolder_, zip_get_name(archive, index, 0));
    std::error_code error;
    fs::create_directories(path.parent_path(), error);
    if (error) return failAndRemoveFolder(error.message());
    // A path such as "a/b/" has no file name and its parent is "a/b", so the call above has
    // already made the folder. No entry is opened, and the next step goes on with the next index.
    const bool isFolder = !path.has_filename();
    if (isFolder) return state_;
    handles_->entry.reset(zip_fopen_index(archive, index, 0));
    if (!handles_->entry) return failAndRemoveFolder(zip_strerror(archive));
    handles_->file.reset(std::fopen(path.c_str(), "wb"));
    return handles_->file ? state_ : failAndRemoveFolder(lastSystemError());
}

ZipExtractor::State ZipExtractor::extractNextBlock() {
    Handles& handles = *handles_;
    if (!handles.entry) {
        if (handles.nextEntryIndex < handles.entryCount) return openNextEntry();
        handles_ = nullptr;
        return state_ = State::Done;
    }
    char block[1 << 16];
    const zip_int64_t readBytes = zip_fread(handles.entry.get(), block, sizeof block);  // Checks the CRC at the end.
    if (readBytes < 0) return failAndRemoveFolder(zip_file_strerror(handles.entry.get()));
    if (readBytes > 0) {
        extractedBytes_ += std::uint64_t(readBytes);
        // The declared sizes are only what the archive says, so the real bytes of all files
        // together are held against their sum before the block is written.
        if (extractedBytes_ > totalBytes_) return failAndRemoveFolder("the files are larger than declared");
        const bool isWritten =
            std::fwrite(block, 1, std::size_t(readBytes), handles.file.get()) == std::size_t(readBytes);
        return isWritten ? state_ : failAndRemoveFolder(lastSystemError());
    }
    // The files must be on the disk before the caller records the new version, or a power cut could lose them.
    if (std::fflush(handles.file.get()) != 0 || ::fsync(::fileno(handles.file.get())) != 0)
        return failAndRemoveFolder(lastSystemError());
    // Without an open entry, the next step turns to the following one. An empty file gets here
    // with its first read.
    handles.file = nullptr;
    handles.entry = nullptr;
    return state_;
}
