#pragma once
#include <string>

#include "data/Json.h"

// Updates bring tables, texts, layouts, pictures and sounds. The newest one lies in a folder of its own, which is
// searched before the package, and carries its version inside: so files and version can never disagree.

int clientVersion();                  // of the package or the update over it, whichever is newer
bool isWorthInstalling(int version);  // an update that changes nothing would be offered again and again
std::string displayedVersion(const Json& versionReply);  // for players: as the version server calls it, or 5.2.1.6

// Where an update gets ready.
inline constexpr const char *updateArchiveName = "updateres.zip", *unpackedUpdateName = "updateres.new";

double bytesNeededForUpdate(double unpackedBytes);  // how many bytes have to be free to install it

// What was unpacked takes effect, all of it or nothing: one file that cannot be read might lock players out.
bool installUnpackedUpdate(int version);

// Before anything is read: tidies up after an installation that was broken off, and drops an update that is older than
// the package or came to an older one, or that is not signed although this program asks for it. Files that cannot be
// read are removed, so that those of the package take their place.
//
// An update may also crash or freeze the program. What could do so runs as a trial; if the program ends during one, the
// start has failed. After two failed starts the update is dropped, unless the player has been on the home screen
// between them.
void vetInstalledUpdate();
void beginUpdateTrial();
void endUpdateTrial();               // also while only the player or a network can end the program
void trustUpdate();                  // the player has been on the home screen: failed starts do not count any more
bool wasUpdateDropped(int version);  // the last update that was

// The trial of a screen on which a login ends. A mistake there leads back to the title, whose own trials do not end
// this one. False: the update has been accepted, and there is nothing to try.
bool beginHomeTrial();
void endHomeTrial();

// Where a signed update says that the servers are now; nothing: as the package says. Passwords go there, so no other
// update can move them. The addresses outlast an update that is dropped because it fails: otherwise the program would
// go back from https servers to the http ones of its package. Only a new package or another update replaces them.
Json serverAddressesOfUpdate();
