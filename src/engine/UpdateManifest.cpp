/*
 * Writes, signs and reads the list of files in an update. The text consists of a line with the
 * signature in hexadecimal digits, a line with the header and two version numbers, and one line
 * per file. The signature covers everything after its own line, so `signedTextOrEmpty` and
 * `parseVerified` must agree on every byte of the format. `generateSigningKeyPair` returns the
 * keys in the forms that these two expect.
 */
#include "engine/UpdateManifest.h"

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <algorithm>
#include <charconv>
#include <memory>
#include <vector>

namespace {

// Distinguishes the manifest from any other text that might be signed with the same key.
constexpr std::string_view header = "update ";
// The first two count bytes, `digestLength` counts characters in a line of the manifest.
constexpr std::size_t signatureSize = 64, publicKeySize = 32, digestLength = 64;

struct OpenSslDeleter {
    void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
    void operator()(EVP_MD_CTX* digest) const { EVP_MD_CTX_free(digest); }
    void operator()(BIO* memory) const { BIO_free(memory); }
};
using KeyPtr = std::unique_ptr<EVP_PKEY, OpenSslDeleter>;
using DigestContextPtr = std::unique_ptr<EVP_MD_CTX, OpenSslDeleter>;
using MemoryPtr = std::unique_ptr<BIO, OpenSslDeleter>;
using Bytes = std::vector<unsigned char>;

const unsigned char* bytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string toHex(const Bytes& bytes) {
    return fmt::format("{:02x}", fmt::join(bytes, ""));
}

// Returns nothing if the text contains anything but hexadecimal digits.
Bytes fromHex(std::string_view digits) {
    Bytes bytes(digits.size() / 2);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        const char* const pair = digits.data() + 2 * i;
        // The parser stops at the first character that is no digit: for "4g" it stops at the g,
        // one short of the end. The empty result then fails the size check in `isSignatureOf`.
        if (std::from_chars(pair, pair + 2, bytes[i], 16).ptr != pair + 2) return {};
    }
    return bytes;
}

bool isSignatureOf(std::string_view text, const Bytes& signature, const Bytes& publicKey) {
    if (signature.size() != signatureSize || publicKey.size() != publicKeySize) return false;
    const KeyPtr key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, publicKey.data(), publicKey.size()));
    const DigestContextPtr digest(EVP_MD_CTX_new());
    // Ed25519 has its hash built in, so no digest type is passed. OpenSSL reports errors with 0 or
    // negative numbers, hence the comparison with 1.
    return key && EVP_DigestVerifyInit(digest.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(digest.get(), signature.data(), signature.size(), bytesOf(text), text.size()) == 1;
}

// Removes the first line from the text and returns it.
std::string_view takeLine(std::string_view& text) {
    // Without a line break, the whole text is the line and nothing remains. The result points into
    // the caller's text and is valid only as long as that is.
    const std::size_t end = std::min(text.find('\n'), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return line;
}

}  // namespace

std::optional<UpdateManifest> UpdateManifest::parseVerified(std::string_view text, std::string_view publicKeyHex) {
    const std::string_view signature = takeLine(text);
    // Nothing of the content is interpreted before the signature has been checked.
    if (!text.starts_with(header) || !isSignatureOf(text, fromHex(signature), fromHex(publicKeyHex))) return {};
    UpdateManifest manifest;
    const std::string_view versions = takeLine(text).substr(header.size());
    const char* const end = versions.data() + versions.size();
    const auto base = std::from_chars(versions.data(), end, manifest.minInstalledVersion);
    // For "update 3 7", the first number ends at the space and the second starts one character
    // later. The check for the end comes first so that the second start cannot lie beyond it.
    if (base.ptr == end || std::from_chars(base.ptr + 1, end, manifest.version).ptr != end) return {};
    while (!text.empty()) {
        const std::string_view line = takeLine(text);
        // The path follows the digest and two spaces, so it starts at index 66. A line without a
        // path is skipped.
        if (line.size() > digestLength + 2)
            manifest.digestsByPath[std::string(line.substr(digestLength + 2))] = line.substr(0, digestLength);
    }
    return manifest;
}

std::string UpdateManifest::signedTextOrEmpty(const std::string& privateKeyPem) const {
    std::string text = fmt::format("{}{} {}\n", header, minInstalledVersion, version);
    for (const auto& [path, digest] : digestsByPath) text += fmt::format("{}  {}\n", digest, path);
    const MemoryPtr pem(BIO_new_mem_buf(privateKeyPem.data(), int(privateKeyPem.size())));
    // Asks for the passphrase on the console if the key has one.
    const KeyPtr key(PEM_read_bio_PrivateKey(pem.get(), nullptr, nullptr, nullptr));
    // Other kinds of keys are refused, because `parseVerified` checks only Ed25519 signatures.
    if (!key || EVP_PKEY_id(key.get()) != EVP_PKEY_ED25519) return {};
    const DigestContextPtr digest(EVP_MD_CTX_new());
    Bytes signature(signatureSize);
    // OpenSSL reads the capacity of the buffer from it and writes the length of the signature
    // back.
    std::size_t size = signature.size();
    if (EVP_DigestSignInit(digest.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(digest.get(), signature.data(), &size, bytesOf(text), text.size()) != 1)
        return {};
    return toHex(signature) + "\n" + text;
}

SigningKeyPair generateSigningKeyPair() {
    const KeyPtr key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"));
    const MemoryPtr pem(BIO_new(BIO_s_mem()));
    Bytes publicKey(publicKeySize);
    std::size_t size = publicKey.size();
    if (!key || EVP_PKEY_get_raw_public_key(key.get(), publicKey.data(), &size) != 1 ||
        PEM_write_bio_PrivateKey(pem.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) != 1)
        return {};
    char* text = nullptr;
    // The memory belongs to `pem` and has no terminating zero, so the text is copied by its length
    // before `pem` is freed.
    const long length = BIO_get_mem_data(pem.get(), &text);
    return {std::string(text, std::size_t(length)), toHex(publicKey)};
}
