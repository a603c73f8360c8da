#pragma once
#include <filesystem>
#include <string>

// A program that was built with a public key (the CMake option UPDATE_KEY) installs only updates that were signed with
// the private key. This protects players from a false version server.

bool acceptsOnlySignedUpdates();
// Replaces the key of the build in tests. An empty key accepts all updates.
void replaceUpdateKeyForTests(std::string newPublicKey);

// Whether an unpacked archive is exactly what was signed as that version, and has all changes since the installed one.
// Call this before reading any other file of the archive.
bool isGenuineUpdate(const std::filesystem::path& unpackedFolder, int installedVersion, int newVersion);

// Stores the list of signed files with the update. An update has only what has changed since the one before, so the
// lists of all installed updates are kept.
void storeSignedManifest(const std::filesystem::path& unpackedFolder, int version);

// The signature of a file of the installed update, or an empty text. With it, a copy of the file can be checked later.
std::string findStoredSignature(const std::filesystem::path& installedFolder, const std::string& relativePath);
bool isSigned(const std::string& relativePath, const std::string& content, const std::string& signature);

// Whether all files of the installed updates are as signed, and no update since the package is missing. This may fail
// after a build without a key has installed updates.
bool isInstalledUpdateGenuine(const std::filesystem::path& installedFolder, int packageVersion, int updateVersion);
