#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

// The manifest of an update archive: the version that it installs and the SHA-256 digests of its files. An Ed25519
// signature protects it, so that the client can detect files that were changed, added or removed.
struct UpdateManifest {
    static constexpr const char* fileName = "signature.txt";  // The path of the manifest in the archive.

    int minInstalledVersion = 0;  // The archive contains all files that have changed since this version.
    int version = 0;
    std::map<std::string, std::string> digestsByPath;  // The paths are relative to the archive's root.

    // Returns nothing if the signature does not match.
    static std::optional<UpdateManifest> parseVerified(std::string_view text, std::string_view publicKeyHex);
    // Returns the text for `parseVerified`, or "" if the key is not an Ed25519 key or its passphrase was wrong.
    std::string signedTextOrEmpty(const std::string& privateKeyPem) const;
};

struct SigningKeyPair {
    std::string privateKeyPem;
    std::string publicKeyHex;
};
SigningKeyPair generateSigningKeyPair();
