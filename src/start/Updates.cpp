#include "start/Updates.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <ranges>
#include <sstream>

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AssetJson.h"
#include "engine/AudioPlayer.h"
#include "engine/EffectDefinition.h"
#include "engine/Files.h"
#include "engine/Fonts.h"
#include "engine/ImageFile.h"
#include "engine/Log.h"
#include "engine/PictureRenderer.h"
#include "engine/Settings.h"
#include "engine/Texture.h"
#include "engine/Xml.h"
#include "start/UpdateSignature.h"

namespace fs = std::filesystem;

namespace {

constexpr int packageVersion = 5216;
constexpr std::string_view previousUpdateFolder = "updateres.old";
constexpr const char* droppedUpdateKey = "droppedUpdate";
constexpr const char* serverTable = "tables/data_url.jsonl";
// A copy of the server table with its signature. It outlasts the removal of the update.
constexpr const char* keptServersFile = "updateservers.json";
constexpr std::uintmax_t maxTextBytes = 8 << 20;  // Parsing needs twenty times as much memory.

// A start leaves one of these files behind if the program ends during a crash watch. They are empty, since the disk may
// be full.
constexpr std::string_view crashWatchMarks[] = {"updateres.starts", "updateres.starts2"};

struct Starts {
    std::size_t failedCount = 0;  // failed starts since the player was on the home screen
    bool isUpdateTrusted = false;
    bool isFirstScreenWatchRunning = false;
};

Starts& starts() {
    return context().service<Starts>();
}

std::string_view currentMark() {
    return crashWatchMarks[std::min(starts().failedCount, std::size(crashWatchMarks) - 1)];
}

void forgetFailedStarts() {
    starts().failedCount = 0;
    starts().isFirstScreenWatchRunning = false;
    // The first mark alone counts as one failed start, so it is removed last.
    for (const std::string_view mark : std::views::reverse(crashWatchMarks)) files().removeFromDataFolder(mark);
}

fs::path folder(std::string_view name) {
    return files().pathInDataFolder(name);
}

// Reads one of the two numbers in the installed update: its version, and that of the package for which it was
// installed.
int numberIn(const char* file, int otherwise = 0) {
    const auto text = Files::readFileAt((folder(Files::updateFolderName) / file).string());
    return Json(text.value_or("")).toInt(otherwise);
}

int updateVersion() {
    return numberIn("version");
}

// Whether an update of the server addresses has all addresses of the present table. Otherwise players could not get the
// next update.
bool hasAllServerAddresses(const Json& sets) {
    const auto isAddress = [](const Json& text) { return text.toString().starts_with("http"); };
    for (const Json& row : table("data_url").rows()) {
        const Json now = Table(sets).find(row["id"]);
        for (const auto& [name, address] : row.entries())
            if (isAddress(address) && !isAddress(now[name.toString()])) return false;
    }
    return true;
}

bool parses(const fs::path& file) {
    const std::string kind = file.extension().string();
    if (kind == ".ttf" || kind == ".otf" || kind == ".ttc") return isReadableFont(file.string());
    if (kind == ".png" || kind == ".jpg" || kind == ".svg") return readImageSize(file.string()) != Size{};
    if (kind != ".json" && kind != ".jsonl" && kind != ".xml") return true;
    std::error_code error;
    const auto text = fs::file_size(file, error) <= maxTextBytes ? Files::readFileAt(file.string()) : std::nullopt;
    if (!text) return false;
    if (kind == ".json") return findAssetJsonError(Json::parse(*text)).empty();
    if (kind == ".xml") {
        pugi::xml_document document;
        return !parseXml(*text, document);
    }
    std::size_t lines = 0;
    std::istringstream all(*text);
    for (std::string line; std::getline(all, line);) lines += line.find_first_not_of(" \t\r") != line.npos;
    const Json rows = Json::parseLines(*text, file.stem().string());
    return rows.listSize() == lines && (file.stem() != "data_url" || hasAllServerAddresses(rows));
}

bool isBroken(const fs::path& file) {
    if (parses(file)) return false;
    logError("{}: broken file", file.string());
    return true;
}

// Updates can't replace the popup that offers updates, so that a bad one can't block the next.
bool isUpdatePopupLayout(const fs::path& file) {
    return file.string().ends_with("layouts/start/update.xml");
}

List<fs::path> filesOf(const fs::path& folder, bool (*wanted)(const fs::path& file)) {
    List<fs::path> found;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code none;
        if (entry->is_regular_file(none) && wanted(entry->path())) found.push_back(entry->path());
    }
    return found;
}

void removeFrom(const fs::path& folder, bool (*unwanted)(const fs::path& file)) {
    std::error_code ignored;
    for (const fs::path& file : filesOf(folder, unwanted)) fs::remove(file, ignored);
}

// Copies the files that the update doesn't have, since updates contain only changes. A folder may have become a file,
// and a file a folder.
void addUnchanged(const fs::path& current, const fs::path& fresh, std::error_code& error) {
    std::error_code none;
    if (!fs::exists(current, none)) return;
    for (fs::recursive_directory_iterator entry(current, error), end; !error && entry != end; entry.increment(error)) {
        const fs::path place = fresh / entry->path().lexically_relative(current);
        const bool isTaken = fs::exists(place, none), isFolder = entry->is_directory(none);
        if (isFolder && isTaken && !fs::is_directory(place, none)) entry.disable_recursion_pending();
        if (isTaken) continue;
        isFolder ? fs::create_directory(place, error) : fs::copy_file(entry->path(), place, error);
        if (error) return;
    }
}

// Saves a copy of the signed server table, for when the update has to be removed. Call this while its files are intact.
void keepServers() {
    const auto text = acceptsOnlySignedUpdates() ? files().readFromUpdate(serverTable) : std::nullopt;
    if (!text) return;
    const fs::path update = folder(Files::updateFolderName);
    const std::string path = fs::path(*files().findPath(serverTable)).lexically_relative(update).generic_string();
    const std::string kept = Json::object({{"package", packageVersion},
                                           {"path", path},
                                           {"text", *text},
                                           {"signature", findStoredSignature(update, path)}})
                                 .toJson();
    if (files().readFromDataFolder(keptServersFile) != kept) files().writeToDataFolder(keptServersFile, kept);
}

void reloadEverything() {
    context().service<Tables>().dropAllTables();
    context().service<Texts>().reload();
    pictureRenderer().reloadDescriptions();
    effectLibrary().reloadDescriptions();
    audio().reloadSounds();
    textures().invalidateAll();
}

}  // namespace

Json serverAddressRowsFromSignedUpdate() {
    if (!acceptsOnlySignedUpdates()) return {};
    if (const auto text = files().readFromUpdate(serverTable)) return Json::parseLines(*text, serverTable);
    const Json kept = Json::parse(files().readFromDataFolder(keptServersFile).value_or("{}"));
    const std::string path = kept["path"].toString(), text = kept["text"].toString();
    const bool counts = kept["package"].toInt() == packageVersion && isSigned(path, text, kept["signature"].toString());
    return counts ? Json::parseLines(text, serverTable) : Json();
}

int clientVersion() {
    return std::max(packageVersion, updateVersion());
}

// The version server may offer an older version to withdraw a bad one. With signed updates it can't, since a false
// server could otherwise install an old update with known faults.
bool canSwitchToVersion(int version) {
    if (acceptsOnlySignedUpdates()) return version > clientVersion();
    return version >= packageVersion && version != clientVersion();
}

std::string displayedVersion(const Json& versionReply) {
    const std::string told = versionReply["vn_dis"].toString();
    if (!told.empty() && told != "1.1.0") return told;
    std::string name;
    for (const char digit : std::to_string(clientVersion())) name += (name.empty() ? "" : ".") + std::string(1, digit);
    return name;
}

double bytesNeededForUpdate(double unpackedBytes) {
    std::error_code error;
    fs::recursive_directory_iterator entry(folder(Files::updateFolderName), error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        std::error_code noFile;
        if (const auto size = entry->file_size(noFile); !noFile) unpackedBytes += double(size);
    }
    return unpackedBytes;
}

bool installUnpackedUpdate(int version) {
    const fs::path fresh = folder(unpackedUpdateFolder), current = folder(Files::updateFolderName),
                   old = folder(previousUpdateFolder);
    std::error_code error;
    if (acceptsOnlySignedUpdates() && !isGenuineUpdate(fresh, clientVersion(), version)) {
        files().removeFromDataFolder(unpackedUpdateFolder);
        return false;
    }
    if (!filesOf(fresh, isBroken).empty()) error = std::make_error_code(std::errc::illegal_byte_sequence);
    removeFrom(fresh, isUpdatePopupLayout);
    if (acceptsOnlySignedUpdates()) storeSignedManifest(fresh, version);
    if (!error) addUnchanged(current, fresh, error);
    for (const auto& [file, number] : {std::pair("/version", version), std::pair("/package", packageVersion)})
        if (!error && !files().writeToDataFolder(unpackedUpdateFolder + std::string(file), std::to_string(number)))
            error = std::make_error_code(std::errc::io_error);
    ::sync();  // The files must be on the disk before the folder is renamed.
    if (!error) fs::remove_all(old, error);
    if (std::error_code none; !error && fs::exists(current, none)) fs::rename(current, old, error);
    if (!error) {
        fs::rename(fresh, current, error);
        std::error_code ignored;
        if (error) fs::rename(old, current, ignored);
    }
    files().removeFromDataFolder(unpackedUpdateFolder);
    if (error) {
        logError("can't install the update: {}", error.message());
        return false;
    }
    files().removeFromDataFolder(previousUpdateFolder);
    forgetFailedStarts();  // They belong to the previous update.
    starts().isUpdateTrusted = false;
    keepServers();
    reloadEverything();
    return true;
}

void repairOrRemoveInstalledUpdate() {
    std::error_code ignored;
    const fs::path current = folder(Files::updateFolderName);
    if (!fs::exists(current, ignored)) fs::rename(folder(previousUpdateFolder), current, ignored);
    for (const std::string_view left :
         {previousUpdateFolder, std::string_view(unpackedUpdateFolder), std::string_view(updateArchiveName)})
        files().removeFromDataFolder(left);
    files().removeFromDataFolder(std::string(updateArchiveName) + ".part");

    std::size_t& failedCount = starts().failedCount;
    failedCount = std::ranges::count_if(
        crashWatchMarks, [](std::string_view mark) { return files().readFromDataFolder(mark).has_value(); });
    const int version = updateVersion();
    const bool isOld = version < packageVersion || numberIn("package", packageVersion) < packageVersion;
    const bool isForged =
        !isOld && acceptsOnlySignedUpdates() && !isInstalledUpdateGenuine(current, packageVersion, version);
    if (!isOld && !isForged) keepServers();
    const bool hasFailed = failedCount == std::size(crashWatchMarks);
    if (hasFailed) {
        logError("update {} removed after {} failed starts", version, failedCount);
        settings().set(droppedUpdateKey, version);
    }
    if (hasFailed || isOld || isForged) files().removeFromDataFolder(Files::updateFolderName);
    if (!fs::exists(current, ignored)) return trustUpdateUntilExit();
    beginPregameCrashWatch();
    removeFrom(current, isBroken);
    removeFrom(current, isUpdatePopupLayout);
}

void beginPregameCrashWatch() {
    std::error_code ignored;
    if (fs::exists(folder(Files::updateFolderName), ignored)) files().writeToDataFolder(currentMark(), "");
}

void endPregameCrashWatch() {
    if (!starts().isFirstScreenWatchRunning) files().removeFromDataFolder(currentMark());
}

bool tryBeginFirstScreenCrashWatch() {
    if (starts().isUpdateTrusted) return false;
    beginPregameCrashWatch();
    return starts().isFirstScreenWatchRunning = true;
}

void endFirstScreenCrashWatch() {
    starts().isFirstScreenWatchRunning = false;
    endPregameCrashWatch();
}

void trustUpdateUntilExit() {
    forgetFailedStarts();
    starts().isUpdateTrusted = true;
}

bool isLastFaultyUpdate(int version) {
    return settings()[droppedUpdateKey].toInt() == version;
}
