#pragma once
#include <string>
#include <system_error>

#include "engine/Json.h"

// A JSON file with a backup of its previous version, for data that must not be lost. If the file is damaged, the backup
// is read instead, and the damaged file gets the suffix ".broken".
struct BackedUpJson {
    Json content;  // This is an object, or null if there is no file.
    bool wasFileOrBackupDamaged = false;
    std::error_code readError;  // The file may be intact then, so it must not be overwritten.
};
BackedUpJson readBackedUpJson(const std::string& path);

// With a digest, any damage to the file is noticed later. Without one, people can edit the file.
enum class FileDigest { Append, Omit };
std::error_code writeBackedUpJson(const std::string& path, std::string json, FileDigest digest = FileDigest::Append);
