#pragma once
#include "engine/Json.h"

// Returns why an asset file is invalid, or "" if it is valid. Asset files are checked more strictly than replies: an
// object with duplicate keys is an error.
std::string findAssetJsonError(const Json& json);

// Returns an empty object if there is no such file. Logs the error and returns null if the file is invalid.
Json readAssetJson(const std::string& fileName);
