#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

// A zip archive on its way into a folder of its own, a little in each frame. It is all there in the end or not at all:
// the folder is emptied first and goes again on failure, or when this object ends too early. Whoever wants the files
// elsewhere moves them then: files().move("update.new", "updateres").
class ZipExtractor {
public:
    enum class State { InProgress, Done, Failed };

    ZipExtractor(const std::string& archivePath, std::string targetFolder,
                 std::uint64_t maxTotalBytes = 2ull << 30);  // paths; in bytes
    ~ZipExtractor();

    State extractFor(double seconds = 0.006);                         // works for about so long
    std::uint64_t extractedBytes() const { return extractedBytes_; }  // bytes
    std::uint64_t totalBytes() const { return totalBytes_; }

private:
    struct Handles;
    std::string checkEntries(std::uint64_t maxTotalBytes);
    State extractNextBlock();
    State fail(const std::string& reason);

    std::string archivePath_, targetFolder_;
    std::unique_ptr<Handles> handles_;
    State state_ = State::InProgress;
    std::uint64_t extractedBytes_ = 0, totalBytes_ = 0;
};

// All of it at once.
bool extractZip(const std::string& archivePath, const std::string& targetFolder,
                const std::function<void(std::uint64_t done, std::uint64_t total)>& onProgress = {});
