// Creates an operator's keys and signs updates, as docs/updates.md describes.
#include <fcntl.h>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/UpdateManifest.h"

namespace {

constexpr const char* usage =
    "sign new-key KEYFILE                makes a key pair: KEYFILE keeps the private key, the public key is printed\n"
    "sign ARCHIVE BASE VERSION KEYFILE   signs a zip archive as the update from version BASE to VERSION\n";

// The folders of an update that the client reads. Other files would have no effect.
constexpr std::string_view folders[] = {"effects", "fonts",  "layouts", "pictures", "platforms",
                                        "shapes",  "sounds", "tables",  "texts"};

// One deleter serves both handles. Discarding an archive drops its pending changes, so a Failure
// thrown while signing leaves the file on disk as it was.
struct Discard {
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip_t, Discard>;

struct Failure : std::runtime_error {
    template <class... A>
    explicit Failure(fmt::format_string<A...> form, A&&... args)
        : runtime_error(fmt::format(form, std::forward<A>(args)...)) {}
};

// Only the owner may read the private key. An existing file is never overwritten.
void writeNewKey(const char* keyFile) {
    const SigningKeyPair key = generateSigningKeyPair();
    // O_EXCL makes the check for an existing file and the creation one step, and the mode applies
    // from the start, so the key is at no moment readable by others.
    const int file = ::open(keyFile, O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600);
    if (file < 0) throw Failure("{} is there already or cannot be written", keyFile);
    const bool written =
        ::write(file, key.privateKeyPem.data(), key.privateKeyPem.size()) == ssize_t(key.privateKeyPem.size());
    // close comes first in the condition so that it also runs after a failed write; it can itself
    // report a late write error. The public key is printed only once the private one is written.
    if (::close(file) != 0 || !written) throw Failure("{} cannot be written", keyFile);
    fmt::print("{}\n", key.publicKeyHex);
}

// The size comes from the entry's own statistics, and a shorter read counts as a failure. An empty
// entry passes, with 0 bytes wanted and 0 read.
std::string readEntry(zip_t* archive, zip_uint64_t index, std::uint64_t size) {
    const std::unique_ptr<zip_file_t, Discard> file(zip_fopen_index(archive, index, 0));
    std::string content(size, '\0');
    if (!file || zip_fread(file.get(), content.data(), size) != zip_int64_t(size))
        throw Failure("{} cannot be read", zip_get_name(archive, index, 0));
    return content;
}

// Fills in only the digests; sign() adds the versions. The first unacceptable entry ends the whole
// run.
UpdateManifest manifestOf(zip_t* archive) {
    UpdateManifest manifest;
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    for (zip_uint64_t i = 0; i < zip_uint64_t(count); ++i) {
        zip_stat_t entry;
        if (zip_stat_index(archive, i, 0, &entry) != 0) throw Failure("entry {} cannot be read", i);
        // The normal form makes "texts/./a.json" and "texts/a.json" the same key, so the check for
        // duplicates below catches both spellings.
        const std::string name = entry.name, path = std::filesystem::path(name).lexically_normal().generic_string();
        // An earlier manifest is skipped, which lets a signed archive be signed again: sign()
        // replaces it.
        if (name.ends_with('/') || path == UpdateManifest::fileName) continue;
        if (Files::joinInsideOrEmpty("", path).empty() || path.find('\n') != path.npos)
            throw Failure("\"{}\" is no safe name", name);
        // "texts/a.json" yields "texts". A name without a slash, such as "readme.txt", is compared
        // whole and refused.
        if (std::ranges::find(folders, path.substr(0, path.find('/'))) == std::end(folders))
            throw Failure("{} has no effect: names begin with {}/", path, fmt::join(folders, "/, "));
        if (!manifest.digestsByPath.emplace(path, sha256Hex(readEntry(archive, i, entry.size))).second)
            throw Failure("{} is there twice", path);
    }
    return manifest;
}

int parsedVersion(std::string_view text) {
    int version = 0;
    const char* const end = text.data() + text.size();
    // The number must fill the whole text: "5300a" stops before the end. Empty and overflowing
    // input leave version at 0, so the second condition refuses them along with negative numbers.
    if (std::from_chars(text.data(), end, version).ptr != end || version <= 0)
        throw Failure("{} is no version: it is a number such as 5300", text);
    return version;
}

// Everything is checked before the archive is changed, and the digests are taken before the
// manifest joins the entries.
void sign(const char* archiveFile, std::string_view base, std::string_view version, const char* keyFile) {
    const auto privateKey = Files::readFileAt(keyFile);
    if (!privateKey) throw Failure("{} cannot be read", keyFile);
    Archive archive(zip_open(archiveFile, 0, nullptr));
    if (!archive) throw Failure("{} is no zip archive", archiveFile);
    UpdateManifest manifest = manifestOf(archive.get());
    manifest.minInstalledVersion = parsedVersion(base);
    manifest.version = parsedVersion(version);
    if (manifest.minInstalledVersion >= manifest.version) throw Failure("{} is not newer than {}", version, base);
    const std::string text = manifest.signedTextOrEmpty(*privateKey);
    if (text.empty()) throw Failure("{} holds no Ed25519 key, or the passphrase was wrong", keyFile);
    // The source only points into text, which therefore has to live until zip_close has written
    // it.
    zip_source_t* const source = zip_source_buffer(archive.get(), text.data(), text.size(), 0);
    // A failed zip_close leaves the archive open, so its error can still be read here and the
    // Archive then discards it.
    if (zip_file_add(archive.get(), UpdateManifest::fileName, source, ZIP_FL_OVERWRITE) < 0 ||
        zip_close(archive.get()) != 0)
        throw Failure("{} cannot be written: {}", archiveFile, zip_strerror(archive.get()));
    static_cast<void>(archive.release());  // Closing has freed it.
    fmt::print("{} is signed as the update from {} to {}: {} files\n", archiveFile, manifest.minInstalledVersion,
               manifest.version, manifest.digestsByPath.size());
}

}  // namespace

// Returns 0 on success, 1 when a step failed and 2 when the words fit neither command.
int main(int count, char** words) {
    try {
        if (count == 3 && std::string_view(words[1]) == "new-key")
            writeNewKey(words[2]);
        else if (count == 5)
            sign(words[1], words[2], words[3], words[4]);
        else
            return fmt::print(stderr, "{}", usage), 2;
    } catch (const std::exception& failure) {
        fmt::print(stderr, "{}\n", failure.what());
        return 1;
    }
}
