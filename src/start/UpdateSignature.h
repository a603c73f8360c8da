#pragma once
#include <filesystem>
#include <string>

// A program that was built with a public key (the CMake option UPDATE_KEY) takes only updates that were signed with the
// private key to it. Whoever answers in place of the version server can then offer nothing of his own.

bool acceptsOnlySignedUpdates();
void setUpdateKey(std::string publicKey);  // for tests, in place of that of the build; "": none

// Whether an archive that was just unpacked is what was signed as the update to `version`, with nothing changed, added
// or left out. It must also have all that has changed since `installed`, the version that is there. Nothing else may be
// read from there before.
bool isGenuineUpdate(const std::filesystem::path& unpackedFolder, int installedVersion, int newVersion);

// An update brings only what has changed since the one before, so the signatures of all of them stay with the files.
void keepSignature(const std::filesystem::path& unpackedFolder, int version);

// The signed list that names this file of the installed update as it is now, as text; "": none does. A copy of the file
// that is kept elsewhere can be checked against it later.
std::string signatureFor(const std::filesystem::path& installed, const std::string& path);
bool isSigned(const std::string& path, const std::string& content, const std::string& signature);

// Whether each file of the installed update is what was signed, and none of the updates between the package and it is
// missing: a build without a key may have installed others.
bool isInstalledUpdateGenuine(const std::filesystem::path& installedFolder, int packageVersion, int updateVersion);
