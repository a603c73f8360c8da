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
constexpr std::string_view before = "updateres.old";
constexpr const char* droppedUpdate = "droppedUpdate";  // a setting: its version
constexpr const char* serverTable = "tables/data_url.jsonl";
constexpr const char* keptServers = "updateservers.json";  // that table with its signature, for when the update is gone
constexpr std::uintmax_t longestText = 8 << 20;            // reading one takes twenty times as much memory

// A start leaves one of these if it ends during a trial. They are empty: even a full disk has room for them.
constexpr std::string_view marks[] = {"updateres.starts", "updateres.starts2"};

struct Starts {
    std::size_t failed = 0;   // before this one, since the last that came to the home screen
    bool isAccepted = false;  // the player has been on the home screen
    bool isArriving = false;  // a trial that only `endHomeTrial` ends
};

Starts& starts() {
    return context().service<Starts>();
}

std::string_view currentMark() {
    return marks[std::min(starts().failed, std::size(marks) - 1)];
}

fs::path folder(std::string_view name) {
    return files().writablePath(name);
}

// Two numbers lie in an update: its own, and that of the package to which it came.
int numberIn(const char* file, int otherwise = 0) {
    const auto text = Files::readFileAt((folder(Files::updateFolder) / file).string());
    return Json(text.value_or("")).toInt(otherwise);
}

int updateVersion() {
    return numberIn("version");
}

// Who moves the servers says where they are now. Without that nobody would find the next update.
bool leadsToServers(const Json& sets) {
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
    const auto text = fs::file_size(file, error) <= longestText ? Files::readFileAt(file.string()) : std::nullopt;
    if (!text) return false;
    if (kind == ".json") return assetJsonError(Json::parse(*text)).empty();
    if (kind == ".xml") {
        pugi::xml_document document;
        return !parseXml(*text, document);
    }
    std::size_t lines = 0;
    std::istringstream all(*text);
    for (std::string line; std::getline(all, line);) lines += line.find_first_not_of(" \t\r") != line.npos;
    const Json rows = Json::parseLines(*text, file.stem().string());
    return rows.size() == lines && (file.stem() != "data_url" || leadsToServers(rows));
}

bool isBroken(const fs::path& file) {
    if (parses(file)) return false;
    logError("{} is broken", file.string());
    return true;
}

// The box that offers updates stays the package's own: none can take away the way to the next one.
bool isOffer(const fs::path& file) {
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

// An update tells only what has changed since the last one. What was a folder may have become a file, and the reverse.
void addUnchanged(const fs::path& current, const fs::path& fresh, std::error_code& error) {
    std::error_code none;
    if (!fs::exists(current, none)) return;
    for (fs::recursive_directory_iterator entry(current, error), end; !error && entry != end; entry.increment(error)) {
        const fs::path place = fresh / entry->path().lexically_relative(current);
        const bool taken = fs::exists(place, none), folder = entry->is_directory(none);
        if (folder && taken && !fs::is_directory(place, none)) entry.disable_recursion_pending();
        if (taken) continue;
        folder ? fs::create_directory(place, error) : fs::copy_file(entry->path(), place, error);
        if (error) return;
    }
}

// While the update works: what drops it later may be a crash, or a damaged file.
void keepServers() {
    const auto text = acceptsOnlySignedUpdates() ? files().readFromUpdate(serverTable) : std::nullopt;
    if (!text) return;
    const fs::path update = folder(Files::updateFolder);
    const std::string path = fs::path(*files().findPath(serverTable)).lexically_relative(update).generic_string();
    const std::string kept =
        Json::object(
            {{"package", packageVersion}, {"path", path}, {"text", *text}, {"signature", signatureFor(update, path)}})
            .toJson();
    if (files().readWritten(keptServers) != kept) files().write(keptServers, kept);
}

void reloadEverything() {
    context().service<Tables>().reload();
    context().service<Texts>().reload();
    pictureRenderer().reloadDescriptions();
    effectLibrary().reloadDescriptions();
    audio().reloadSounds();
    SDL_Renderer* const screen = textures().renderer();
    const float scale = textures().pixelsPerPoint();
    textures().setRenderer(nullptr, 1);  // every picture is drawn anew
    textures().setRenderer(screen, scale);
}

}  // namespace

Json serverAddressesOfUpdate() {
    if (!acceptsOnlySignedUpdates()) return {};
    if (const auto text = files().readFromUpdate(serverTable)) return Json::parseLines(*text, serverTable);
    const Json kept = Json::parse(files().readWritten(keptServers).value_or("{}"));
    const std::string path = kept["path"].toString(), text = kept["text"].toString();
    const bool counts = kept["package"].toInt() == packageVersion && isSigned(path, text, kept["signature"].toString());
    return counts ? Json::parseLines(text, serverTable) : Json();
}

int clientVersion() {
    return std::max(packageVersion, updateVersion());
}

// The server knows which one is right: the number that is there may have been a slip. But whoever answers in its place
// could bring back an old signed update, with all that was wrong in it.
bool isWorthInstalling(int version) {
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
    fs::recursive_directory_iterator entry(folder(Files::updateFolder), error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        std::error_code noFile;
        if (const auto size = entry->file_size(noFile); !noFile) unpackedBytes += double(size);
    }
    return unpackedBytes;
}

bool installUnpackedUpdate(int version) {
    const fs::path fresh = folder(unpackedUpdateName), current = folder(Files::updateFolder), old = folder(before);
    std::error_code error;
    if (acceptsOnlySignedUpdates() && !isGenuineUpdate(fresh, clientVersion(), version)) {
        files().remove(unpackedUpdateName);
        return false;
    }
    if (!filesOf(fresh, isBroken).empty()) error = std::make_error_code(std::errc::illegal_byte_sequence);
    removeFrom(fresh, isOffer);
    if (acceptsOnlySignedUpdates()) keepSignature(fresh, version);
    if (!error) addUnchanged(current, fresh, error);
    for (const auto& [file, number] : {std::pair("/version", version), std::pair("/package", packageVersion)})
        if (!error && !files().write(unpackedUpdateName + std::string(file), std::to_string(number)))
            error = std::make_error_code(std::errc::io_error);
    ::sync();  // what was copied must not reach the disk after the renaming
    if (!error) fs::remove_all(old, error);
    if (std::error_code none; !error && fs::exists(current, none)) fs::rename(current, old, error);
    if (!error) {
        fs::rename(fresh, current, error);
        std::error_code ignored;
        if (error) fs::rename(old, current, ignored);
    }
    files().remove(unpackedUpdateName);
    if (error) {
        logError("the update could not be installed: {}", error.message());
        return false;
    }
    files().remove(before);
    trustUpdate();  // nothing is known against the new one
    starts().isAccepted = false;
    keepServers();
    reloadEverything();
    return true;
}

void vetInstalledUpdate() {
    std::error_code ignored;
    const fs::path current = folder(Files::updateFolder);
    if (!fs::exists(current, ignored)) fs::rename(folder(before), current, ignored);
    for (const std::string_view left :
         {before, std::string_view(unpackedUpdateName), std::string_view(updateArchiveName)})
        files().remove(left);
    files().remove(std::string(updateArchiveName) + ".part");

    std::size_t& failed = starts().failed;
    failed = std::ranges::count_if(marks, [](std::string_view mark) { return files().readWritten(mark).has_value(); });
    const int version = updateVersion();
    const bool isOld = version < packageVersion || numberIn("package", packageVersion) < packageVersion;
    const bool isForged =
        !isOld && acceptsOnlySignedUpdates() && !isInstalledUpdateGenuine(current, packageVersion, version);
    if (!isOld && !isForged) keepServers();
    const bool fails = failed == std::size(marks);
    if (fails) {
        logError("the update to version {} is dropped: {} starts have failed", version, failed);
        settings().set(droppedUpdate, version);
    }
    if (fails || isOld || isForged) files().remove(Files::updateFolder);
    if (!fs::exists(current, ignored)) return trustUpdate();
    beginUpdateTrial();
    removeFrom(current, isBroken);
    removeFrom(current, isOffer);
}

void beginUpdateTrial() {
    std::error_code ignored;
    if (fs::exists(folder(Files::updateFolder), ignored)) files().write(currentMark(), "");
}

void endUpdateTrial() {
    if (!starts().isArriving) files().remove(currentMark());
}

bool beginHomeTrial() {
    if (starts().isAccepted) return false;
    beginUpdateTrial();
    return starts().isArriving = true;
}

void endHomeTrial() {
    starts().isArriving = false;
    endUpdateTrial();
}

void trustUpdate() {
    starts().failed = 0;
    starts().isArriving = false;
    starts().isAccepted = true;
    for (const std::string_view mark : std::views::reverse(marks)) files().remove(mark);  // the first one counts alone
}

bool wasUpdateDropped(int version) {
    return settings()[droppedUpdate].toInt() == version;
}
