/*
 * Unpacks a zip archive in small slices of time. The constructor empties the folder, opens the
 * archive and lets `refusal` look at the entries before one is written. Each `step` then calls
 * `unpackSome`, which copies one block at a time, until the time is up or the state leaves
 * `Working`. `zip_` exists only during the work: both `Done` and `Failed` drop it, and a failure
 * also removes the folder.
 */
#include "engine/Archive.h"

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

// Members are destroyed in reverse order, so the output file and the entry are closed before the
// archive they belong to. The archive is discarded rather than closed because nothing in it is
// changed.
struct Unpacking::Zip {
    struct End {
        void operator()(zip_t* zip) const { zip_discard(zip); }
        void operator()(zip_file_t* entry) const { zip_fclose(entry); }
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<zip_t, End> archive;
    std::unique_ptr<zip_file_t, End> entry;
    std::unique_ptr<std::FILE, End> file;
    zip_int64_t next = 0, count = 0;
};

namespace {
constexpr std::uint64_t mostPacked = 10, more = 64 << 20;  // no real texts, pictures and sounds get so much smaller

// The Unix mode is in the upper 16 bits: attributes 0xA1FF0000 give 0xA000 under `S_IFMT`, a
// symbolic link. Devices and pipes count as links here too.
bool isLink(zip_t* archive, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    const mode_t kind = attributes >> 16 & S_IFMT;  // 0 from tools that say nothing
    return system == ZIP_OPSYS_UNIX && kind != 0 && kind != S_IFREG && kind != S_IFDIR;
}

std::string systemError() {
    return std::generic_category().message(errno);
}
}  // namespace

Unpacking::Unpacking(const std::string& archive, std::string folder, std::uint64_t largest)
    : name_(archive), folder_(std::move(folder)), zip_(std::make_unique<Zip>()) {
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
    int error = 0;
    zip_->archive.reset(zip_open(archive.c_str(), ZIP_RDONLY, &error));
    if (!zip_->archive) {
        zip_error_t reason;
        zip_error_init_with_code(&reason, error);
        fail(zip_error_strerror(&reason));
        zip_error_fini(&reason);
        return;
    }
    zip_->count = zip_get_num_entries(zip_->archive.get(), 0);
    if (const std::string why = refusal(largest); !why.empty()) fail(why);
}

// Returns the reason to refuse, or "" to go on. It adds up the sizes that the entries claim, and
// `unpackSome` later holds them to that sum.
std::string Unpacking::refusal(std::uint64_t largest) {
    std::error_code error;
    const std::uint64_t packed = fs::file_size(name_, error);
    if (error) return error.message();
    fs::create_directories(folder_, error);
    if (error) return error.message();
    for (zip_int64_t i = 0; i < zip_->count; ++i) {
        zip_stat_t entry;
        if (zip_stat_index(zip_->archive.get(), i, 0, &entry) != 0) return "an entry cannot be read";
        if (Files::join(folder_, entry.name).empty() || isLink(zip_->archive.get(), i))
            return fmt::format("{} leads out of the folder", entry.name);
        // `total_` never exceeds `largest`, so the subtraction cannot wrap, while adding a huge
        // claimed size could. With 70 of 100 bytes taken, an entry of 40 is refused.
        if (entry.size > largest - total_) return "it is too large";
        total_ += entry.size;
    }
    // An archive of 1 MiB may grow to 10 + 64 = 74 MiB.
    if (total_ > packed * mostPacked + more) return fmt::format("{} bytes in {} are beyond reason", total_, packed);
    return {};
}

Unpacking::~Unpacking() {
    if (state_ == State::Working) fail("given up");
}

// Dropping `zip_` closes the half-written file before the folder goes. References to it dangle
// afterwards, so callers return at once.
Unpacking::State Unpacking::fail(const std::string& why) {
    logError("{} is not unpacked: {}", name_, why);
    zip_ = nullptr;
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
    return state_ = State::Failed;
}

// Does at least one block even if `seconds` is 0. Once the work has ended, it just returns the
// final state.
Unpacking::State Unpacking::step(double seconds) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(seconds);
    while (state_ == State::Working && unpackSome() == State::Working && Clock::now() < end) {
    }
    return state_;
}

Unpacking::State Unpacking::unpackSome() {
    Zip& zip = *zip_;
    if (!zip.entry) {
        if (zip.next == zip.count) return zip_ = nullptr, state_ = State::Done;
        const fs::path path = Files::join(folder_, zip_get_name(zip.archive.get(), zip.next, 0));
        std::error_code error;
        fs::create_directories(path.parent_path(), error);
        if (error) return fail(error.message());
        // When the path ends in a slash, `parent_path` is that folder itself, which has just been
        // created.
        if (!path.has_filename()) return ++zip.next, state_;  // a folder
        zip.entry.reset(zip_fopen_index(zip.archive.get(), zip.next, 0));
        if (!zip.entry) return fail(zip_strerror(zip.archive.get()));
        zip.file.reset(std::fopen(path.c_str(), "wb"));
        if (!zip.file) return fail(systemError());
    }
    char block[1 << 16];
    const zip_int64_t read = zip_fread(zip.entry.get(), block, sizeof block);  // checks the sum at the end
    if (read < 0) return fail(zip_file_strerror(zip.entry.get()));
    if (read > 0) {
        done_ += std::uint64_t(read);
        // Checked before writing, so no more than the claimed total reaches the disk.
        if (done_ > total_) return fail("it holds more than it says");
        return std::fwrite(block, 1, std::size_t(read), zip.file.get()) == std::size_t(read) ? state_
                                                                                             : fail(systemError());
    }
    // The version that is saved next must not outlive these files in a power cut.
    if (std::fflush(zip.file.get()) != 0 || ::fsync(::fileno(zip.file.get())) != 0) return fail(systemError());
    zip.file = nullptr;
    zip.entry = nullptr;
    ++zip.next;
    return state_;
}

bool unpack(const std::string& archive, const std::string& folder,
            const std::function<void(std::uint64_t done, std::uint64_t total)>& progress) {
    Unpacking unpacking(archive, folder);
    while (unpacking.step() == Unpacking::State::Working)
        if (progress) progress(unpacking.done(), unpacking.total());
    // The state is final here, so this call does no work. An archive finished in the first step
    // never reports progress.
    return unpacking.step() == Unpacking::State::Done;
}
