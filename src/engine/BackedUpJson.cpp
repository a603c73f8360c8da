/*
 * Keeps JSON on disk in two generations and finds the newest one that can be read. Writing moves
 * the present file to the backup name before the new text is written, so that an interruption in
 * between still leaves the backup for the next read. Reading tries the file first and then the
 * backup, and renames the damaged ones.
 */
#include "engine/BackedUpJson.h"

#include <cstdio>
#include <filesystem>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/List.h"
#include "engine/Log.h"

namespace {

constexpr const char *backupSuffix = ".before", *brokenSuffix = ".broken";
constexpr std::size_t digestLineLength = 33;  // A line feed precedes the 32 digits.

// Returns null for damaged text. The digest at the end is optional.
Json parseContent(const std::string& text) {
    // For an empty text, `end` is 0 and text[0] is the terminating zero, so it counts as text
    // without a digest and goes to the parser.
    const std::size_t end = text.size() - std::min(text.size(), digestLineLength);
    const bool hasDigest = text[end] == '\n';
    const std::string json = hasDigest ? text.substr(0, end) : text;
    return hasDigest && md5Hex(json) != text.substr(end + 1) ? Json() : Json::parse(json);
}

void moveAside(const std::string& file) {
    std::error_code error;
    std::filesystem::remove_all(file + brokenSuffix, error);
    std::filesystem::rename(file, file + brokenSuffix, error);
    logError("{} is damaged; it is now called {}{}", file, file, brokenSuffix);
}

}  // namespace

BackedUpJson readBackedUpJson(const std::string& path) {
    BackedUpJson result;
    List<std::string> damagedFiles;
    for (const std::string& file : {path, path + backupSuffix}) {
        std::error_code error;
        const std::string text = Files::readFileAt(file, error).value_or("");
        if (error == std::errc::no_such_file_or_directory) continue;
        if (error && error != std::errc::is_a_directory) return {.readError = error};
        const Json content = parseContent(text);
        if (content.isObject()) {
            result.content = content;
            break;
        }
        damagedFiles.push_back(file);
    }
    // Renaming waits until the loop is over: a read error of the backup returns earlier, with both
    // files still in place.
    for (const std::string& file : damagedFiles) moveAside(file);
    result.wasFileOrBackupDamaged = !damagedFiles.empty();
    return result;
}

std::error_code writeBackedUpJson(const std::string& path, std::string json, FileDigest digest) {
    if (digest == FileDigest::Append) json += '\n' + md5Hex(json);
    const std::string backupPath = path + backupSuffix;
    std::error_code error;
    if (std::filesystem::is_directory(backupPath, error)) moveAside(backupPath);  // A file cannot replace a folder.
    // On the first write there is no file to rename, so a failure is ignored here.
    std::rename(path.c_str(), backupPath.c_str());
    return Files::writeFileDurably(path, json);
}
