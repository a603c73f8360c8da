#pragma once
#include <string>

#include "data/Json.h"

// Updates bring tables, texts, layouts, pictures and sounds. The installed update is a folder whose files replace those
// of the package. The version is a file in this folder, so that both always change together.

// The version of the installed update, or of the package if there is none.
int clientVersion();
// Returns false if installing the update would change nothing, since it would be offered again and again.
bool canSwitchToVersion(int version);
std::string displayedVersion(const Json& versionReply);  // 5.2.1.6

// The downloaded archive, and the folder to which it is unpacked.
inline constexpr const char *updateArchiveName = "updateres.zip", *unpackedUpdateFolder = "updateres.new";

// How much free space the installation needs.
double bytesNeededForUpdate(double unpackedBytes);

// Installs the unpacked files, either all of them or none. It returns false if any file is broken.
bool installUnpackedUpdate(int version);

// Call this at the start, before any file is read. It finishes or undoes an interrupted installation. It removes an
// update that is older than the package, that is not signed although it has to be, or that has failed twice (see
// below). Broken files are removed, so that those of the package replace them.
void repairOrRemoveInstalledUpdate();

// An update may crash or freeze the program. Everything that could do so runs within a crash watch. If the program
// ends during one, this start has failed. After two failed starts the update is removed, unless the player has reached
// the home screen between them.
void beginPregameCrashWatch();
// Call this also while the program waits for the player or the network.
void endPregameCrashWatch();
// Forgets failed starts. Call this when the player has reached the home screen.
void trustUpdateUntilExit();
// Whether this is the version that was removed last because of failed starts.
bool isLastFaultyUpdate(int version);

// A crash watch for the first screen after the login. `endPregameCrashWatch` doesn't end it, since an error there may
// lead back to the title screen. `tryBeginFirstScreenCrashWatch` returns false if the update is trusted already.
bool tryBeginFirstScreenCrashWatch();
void endFirstScreenCrashWatch();

// The server addresses in a signed update, or null. Players send passwords to these servers, so unsigned updates can't
// change the addresses. The addresses stay when a failed update is removed, since the program would otherwise return
// from https servers to the http servers of its package. A new package or another update replaces them.
Json serverAddressRowsFromSignedUpdate();
