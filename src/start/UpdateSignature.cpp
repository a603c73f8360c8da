/*
 * Checks updates against signed manifests, which map each file's relative path to its SHA-256
 * digest. A new archive passes isGenuineUpdate() first; storeSignedManifest() then moves its
 * manifest into the signatures folder, where the later checks of the installed files find it.
 * Since each update holds only changes, isInstalledUpdateGenuine() joins the stored manifests into
 * one list. All checks share the key held in the context.
 */
#include "start/UpdateSignature.h"

#include "engine/Codec.h"
#include "engine/Context.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/UpdateManifest.h"

namespace fs = std::filesystem;

namespace {

// The folder of the installed update with the lists of signed files.
constexpr const char* signatureFolder = "signatures";

using DigestsByPath = std::map<std::string, std::string>;

struct UpdateKey {
    std::string publicKey = UPDATE_KEY;
};

std::string& publicKey() {
    return context().service<UpdateKey>().publicKey;
}

// An unreadable file is passed on as empty text, so callers have just one case to handle: no
// manifest.
std::optional<UpdateManifest> readManifest(const fs::path& file) {
    auto manifest = UpdateManifest::parseVerified(Files::readFileAt(file.string()).value_or(""), publicKey());
    if (!manifest) logError("{} was not signed with the key of this program", file.string());
    return manifest;
}

// Whether the folder has only signed files. `isExempt` tells which files need no digest.
bool haveDigests(const fs::path& folder, const DigestsByPath& digests, bool (*isExempt)(const std::string& path)) {
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const std::string path = entry->path().lexically_relative(folder).generic_string();
        std::error_code none;
        // symlink_status doesn't follow links. A link is therefore neither a folder nor a regular
        // file, gets no content and is refused, even if its target has the right digest.
        const fs::file_status status = entry->symlink_status(none);
        if (fs::is_directory(status) || isExempt(path)) continue;
        const auto digest = digests.find(path);
        const auto content = fs::is_regular_file(status) ? Files::readFileAt(entry->path().string()) : std::nullopt;
        if (digest != digests.end() && content && sha256Hex(*content) == digest->second) continue;
        logError("{} is not what was signed", entry->path().string());
        return false;
    }
    // A walk that broke off has left files unchecked, so it counts as a failure.
    return !error;
}

}  // namespace

bool acceptsOnlySignedUpdates() {
    return !publicKey().empty();
}

void replaceUpdateKeyForTests(std::string newPublicKey) {
    publicKey() = std::move(newPublicKey);
}

bool isGenuineUpdate(const fs::path& unpackedFolder, int installedVersion, int newVersion) {
    const auto manifest = readManifest(unpackedFolder / UpdateManifest::fileName);
    if (!manifest) return false;
    if (manifest->version != newVersion) {
        logError("the update to version {} was offered as the one to {}", manifest->version, newVersion);
        return false;
    }
    // With version 5216 installed, a manifest that needs at least 5220 is refused, as the changes
    // up to 5220 aren't in the archive. One that needs 5210 is accepted.
    if (manifest->minInstalledVersion > installedVersion) {
        logError("the update lacks what has changed between version {} and {}", installedVersion,
                 manifest->minInstalledVersion);
        return false;
    }
    // haveDigests() walks only the files that are there, so it can't notice a listed file that is
    // absent.
    for (const auto& [path, digest] : manifest->digestsByPath)
        if (std::error_code error; !fs::is_regular_file(unpackedFolder / path, error)) {
            logError("the update lacks {}", path);
            return false;
        }
    // The manifest can't contain its own digest. Only the one at the top is exempt, because the
    // whole relative path is compared.
    return haveDigests(unpackedFolder, manifest->digestsByPath,
                       [](const std::string& path) { return path == UpdateManifest::fileName; });
}

// Call this after isGenuineUpdate(), which looks for the manifest at its first place. The version
// as file name keeps the manifests of several updates apart.
void storeSignedManifest(const fs::path& unpackedFolder, int version) {
    std::error_code error;
    fs::create_directory(unpackedFolder / signatureFolder, error);
    fs::rename(unpackedFolder / UpdateManifest::fileName, unpackedFolder / signatureFolder / std::to_string(version),
               error);
}

std::string findStoredSignature(const fs::path& installedFolder, const std::string& relativePath) {
    const std::string content = Files::readFileAt((installedFolder / relativePath).string()).value_or("");
    std::error_code error;
    for (const auto& file : fs::directory_iterator(installedFolder / signatureFolder, error)) {
        std::string signature = Files::readFileAt(file.path().string()).value_or("");
        // Several manifests may list the same path with different digests, so the content decides
        // which one fits.
        if (isSigned(relativePath, content, signature)) return signature;
    }
    return "";
}

bool isSigned(const std::string& relativePath, const std::string& content, const std::string& signature) {
    const auto manifest = UpdateManifest::parseVerified(signature, publicKey());
    // Without a manifest this is an empty iterator, which the next line never compares because it
    // tests the manifest first.
    const auto digest = manifest ? manifest->digestsByPath.find(relativePath) : DigestsByPath::iterator();
    return manifest && digest != manifest->digestsByPath.end() && digest->second == sha256Hex(content);
}

bool isInstalledUpdateGenuine(const fs::path& installedFolder, int packageVersion, int updateVersion) {
    std::map<int, UpdateManifest> byVersion;
    std::error_code error;
    for (const auto& file : fs::directory_iterator(installedFolder / signatureFolder, error)) {
        const auto manifest = readManifest(file.path());
        if (!manifest) return false;
        // The map sorts by the signed version, not by file name or folder order. The loop below
        // relies on that.
        byVersion[manifest->version] = *manifest;
    }
    int reached = packageVersion;
    DigestsByPath newest;
    for (const auto& [number, manifest] : byVersion) {
        // Each update must build on what is reached so far. From package 5216, manifests 5217
        // (needs 5216) and 5218 (needs 5217) reach 5218. Without the first, 5218 needs more than
        // 5216, the loop ends, and the check below fails.
        if (manifest.minInstalledVersion > reached) break;
        reached = number;
        // Later versions overwrite earlier digests, as their files have replaced the earlier ones.
        for (const auto& [path, digest] : manifest.digestsByPath) newest[path] = digest;
    }
    if (byVersion.empty() || reached != updateVersion) {
        logError("the installed update to version {} was not signed", updateVersion);
        return false;
    }
    return haveDigests(installedFolder, newest, [](const std::string& path) {
        // The two number files are written during installation, so no manifest lists them. The
        // stored manifests were verified by their own signatures above.
        return path == "version" || path == "package" || path.starts_with(std::string(signatureFolder) + "/");
    });
}
