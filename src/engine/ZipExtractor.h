#pragma once
#include <cstdint>
#include <memory>
#include <string>

// Extracts a zip archive a little in each frame. The target folder has all files in the end or does not exist: it is
// emptied first, and removed on failure or if the extractor is destroyed too early.
class ZipExtractor {
public:
    enum class State { InProgress, Done, Failed };

    ZipExtractor(const std::string& archivePath, std::string folderToReplace, std::uint64_t maxTotalBytes = 2ull << 30);
    ~ZipExtractor();

    State extractFor(double seconds = 0.006);
    std::uint64_t extractedBytes() const { return extractedBytes_; }
    std::uint64_t totalBytes() const { return totalBytes_; }

private:
    struct Handles;
    // Returns what is wrong with the archive, or "".
    std::string sumTotalBytesAndFindProblem(std::uint64_t maxTotalBytes);
    State extractNextBlock();
    State openNextEntry();
    State failAndRemoveFolder(const std::string& reason);

    std::string archivePath_, targetFolder_;
    std::unique_ptr<Handles> handles_;
    State state_ = State::InProgress;
    std::uint64_t extractedBytes_ = 0, totalBytes_ = 0;
};
