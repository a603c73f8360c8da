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

struct ZipExtractor::Handles {
    struct Closer {
        void operator()(zip_t* zip) const { zip_discard(zip); }
        void operator()(zip_file_t* entry) const { zip_fclose(entry); }
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<zip_t, Closer> archive;
    std::unique_ptr<zip_file_t, Closer> entry;
    std::unique_ptr<std::FILE, Closer> file;
    zip_int64_t nextEntryIndex = 0, entryCount = 0;
};

namespace {
constexpr std::uint64_t maxCompressionRatio = 10,
                        uncheckedBytes = 64 << 20;  // no real texts, pictures and sounds get so much smaller

bool isSpecialFile(zip_t* archive, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    const mode_t kind = attributes >> 16 & S_IFMT;  // 0 from tools that say nothing
    return system == ZIP_OPSYS_UNIX && kind != 0 && kind != S_IFREG && kind != S_IFDIR;
}

std::string lastSystemError() {
    return std::generic_category().message(errno);
}
}  // namespace

ZipExtractor::ZipExtractor(const std::string& archive, std::string folder, std::uint64_t largest)
    : archivePath_(archive), targetFolder_(std::move(folder)), handles_(std::make_unique<Handles>()) {
    std::error_code ignored;
    fs::remove_all(targetFolder_, ignored);
    int error = 0;
    handles_->archive.reset(zip_open(archive.c_str(), ZIP_RDONLY, &error));
    if (!handles_->archive) {
        zip_error_t reason;
        zip_error_init_with_code(&reason, error);
        fail(zip_error_strerror(&reason));
        zip_error_fini(&reason);
        return;
    }
    handles_->entryCount = zip_get_num_entries(handles_->archive.get(), 0);
    if (const std::string problem = checkEntries(largest); !problem.empty()) fail(problem);
}

std::string ZipExtractor::checkEntries(std::uint64_t maxTotalBytes) {
    std::error_code error;
    const std::uint64_t packedBytes = fs::file_size(archivePath_, error);
    if (error) return error.message();
    fs::create_directories(targetFolder_, error);
    if (error) return error.message();
    for (zip_int64_t i = 0; i < handles_->entryCount; ++i) {
        zip_stat_t entry;
        if (zip_stat_index(handles_->archive.get(), i, 0, &entry) != 0) return "an entry cannot be read";
        if (Files::joinInside(targetFolder_, entry.name).empty() || isSpecialFile(handles_->archive.get(), i))
            return fmt::format("{} leads out of the folder", entry.name);
        if (entry.size > maxTotalBytes - totalBytes_) return "it is too large";
        totalBytes_ += entry.size;
    }
    if (totalBytes_ > packedBytes * maxCompressionRatio + uncheckedBytes)
        return fmt::format("{} bytes in {} are beyond reason", totalBytes_, packedBytes);
    return {};
}

ZipExtractor::~ZipExtractor() {
    if (state_ == State::InProgress) fail("given up");
}

ZipExtractor::State ZipExtractor::fail(const std::string& reason) {
    logError("{} is not unpacked: {}", archivePath_, reason);
    handles_ = nullptr;
    std::error_code ignored;
    fs::remove_all(targetFolder_, ignored);
    return state_ = State::Failed;
}

ZipExtractor::State ZipExtractor::extractFor(double seconds) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(seconds);
    while (state_ == State::InProgress && extractNextBlock() == State::InProgress && Clock::now() < end) {
    }
    return state_;
}

ZipExtractor::State ZipExtractor::extractNextBlock() {
    Handles& handles = *handles_;
    if (!handles.entry) {
        if (handles.nextEntryIndex == handles.entryCount) return handles_ = nullptr, state_ = State::Done;
        const fs::path path =
            Files::joinInside(targetFolder_, zip_get_name(handles.archive.get(), handles.nextEntryIndex, 0));
        std::error_code error;
        fs::create_directories(path.parent_path(), error);
        if (error) return fail(error.message());
        if (!path.has_filename()) return ++handles.nextEntryIndex, state_;  // a folder
        handles.entry.reset(zip_fopen_index(handles.archive.get(), handles.nextEntryIndex, 0));
        if (!handles.entry) return fail(zip_strerror(handles.archive.get()));
        handles.file.reset(std::fopen(path.c_str(), "wb"));
        if (!handles.file) return fail(lastSystemError());
    }
    char block[1 << 16];
    const zip_int64_t readBytes = zip_fread(handles.entry.get(), block, sizeof block);  // checks the sum at the end
    if (readBytes < 0) return fail(zip_file_strerror(handles.entry.get()));
    if (readBytes > 0) {
        extractedBytes_ += std::uint64_t(readBytes);
        if (extractedBytes_ > totalBytes_) return fail("it holds more than it says");
        return std::fwrite(block, 1, std::size_t(readBytes), handles.file.get()) == std::size_t(readBytes)
                   ? state_
                   : fail(lastSystemError());
    }
    // The version that is saved next must not outlive these files in a power cut.
    if (std::fflush(handles.file.get()) != 0 || ::fsync(::fileno(handles.file.get())) != 0)
        return fail(lastSystemError());
    handles.file = nullptr;
    handles.entry = nullptr;
    ++handles.nextEntryIndex;
    return state_;
}

bool extractZip(const std::string& archivePath, const std::string& targetFolder,
                const std::function<void(std::uint64_t done, std::uint64_t total)>& onProgress) {
    ZipExtractor extractor(archivePath, targetFolder);
    while (extractor.extractFor() == ZipExtractor::State::InProgress)
        if (onProgress) onProgress(extractor.extractedBytes(), extractor.totalBytes());
    return extractor.extractFor() == ZipExtractor::State::Done;
}
