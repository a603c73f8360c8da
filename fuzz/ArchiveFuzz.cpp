// Unpacks an update's archive. No file may be written outside the target folder, and no symbolic link may be created.
#include "engine/ZipExtractor.h"
#include "fuzz/Fuzz.h"

namespace fs = std::filesystem;

void fuzz(std::string_view input) {
    const std::string archive = fuzzFolder().put("update.zip", std::string(input));
    const fs::path around = fuzzFolder() / "around";
    fs::remove_all(around);
    fs::create_directories(around);
    if (ZipExtractor(archive, around / "update").extractFor(60) != ZipExtractor::State::Done) return;
    for (const auto& entry : fs::directory_iterator(around))
        if (entry.path().filename() != "update") std::abort();
    for (const auto& entry : fs::recursive_directory_iterator(around))
        if (entry.is_symlink()) std::abort();
}
