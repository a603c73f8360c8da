/*
 * Reads and writes a JSON file together with its previous state, which lies in a second file with
 * ".before" behind its name. `readKept` tries the current file first and falls back on the
 * previous one, while `writeKept` moves the current file to the second name before it writes. A
 * line break and an md5 digest at the end let the reader notice damage.
 */
#include "engine/Kept.h"

#include <cstdio>
#include <filesystem>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/List.h"
#include "engine/Log.h"

namespace {

constexpr const char *before = ".before", *broken = ".broken";
constexpr std::size_t digestLine = 33;

// Not all have a digest at their end.
Value whatIsIn(const std::string& text) {
    // With 100 characters, the line break is expected at 67 and the digest from 68 on.
    const std::size_t end = text.size() - std::min(text.size(), digestLine);
    const bool sealed = text[end] == '\n';
    const std::string json = sealed ? text.substr(0, end) : text;
    return sealed && md5(json) != text.substr(end + 1) ? Value() : Value::parse(json);
}

void setAside(const std::string& file) {
    std::error_code error;
    std::filesystem::remove_all(file + broken, error);
    std::filesystem::rename(file, file + broken, error);
    logError("{} is broken and set aside", file);
}

}  // namespace

Kept readKept(const std::string& path) {
    Kept kept;
    List<std::string> damaged;
    for (const std::string& file : {path, path + before}) {
        std::error_code error;
        const std::string text = Files::readPath(file, error).value_or("");
        if (error == std::errc::no_such_file_or_directory) continue;
        if (error && error != std::errc::is_a_directory) return {.error = error};
        const Value all = whatIsIn(text);
        if (all.isObject()) {
            kept.all = all;
            break;
        }
        damaged.push_back(file);
    }
    // This waits until the loop is done, so that a return with an error leaves both files where
    // they are.
    for (const std::string& file : damaged) setAside(file);
    kept.damaged = !damaged.empty();
    return kept;
}

std::error_code writeKept(const std::string& path, std::string json, bool sealed) {
    if (sealed) json += '\n' + md5(json);
    const std::string second = path + before;
    std::error_code error;
    if (std::filesystem::is_directory(second, error)) setAside(second);  // nothing could take its place
    // If the program stops after this step, `readKept` finds nothing at `path` and takes the file
    // moved here.
    std::rename(path.c_str(), second.c_str());
    return Files::writePath(path, json);
}
