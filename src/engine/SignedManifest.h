#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

// Names the files of an archive with their SHA-256 digests, the version that they make, and the one whose files they
// complete. An Ed25519 signature covers all of it: whoever knows the public key can tell whether a file was changed,
// added or left out since.
struct SignedManifest {
    static constexpr const char* fileName = "signature.txt";  // within the archive

    int baseVersion = 0;  // the archive has all that has changed since
    int version = 0;
    std::map<std::string, std::string> digestsByPath;  // by path within the archive

    static std::optional<SignedManifest> parseVerified(std::string_view text,
                                                       std::string_view publicKeyHex);  // nothing: not genuine
    // The text that `read` takes; "": the private key is no Ed25519 key, or its passphrase was wrong.
    std::string signedText(const std::string& privateKeyPem) const;
};

struct SigningKeyPair {
    std::string privateKeyPem;  // PEM
    std::string publicKeyHex;   // 64 hexadecimal digits
};
SigningKeyPair generateSigningKeyPair();

std::string sha256Hex(std::string_view data);  // 64 lower-case hexadecimal digits
