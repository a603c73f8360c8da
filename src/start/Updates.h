#pragma once
#include <string>

#include "data/Value.h"

// Updates bring tables, texts, layouts, pictures and sounds. The newest one lies in a folder of its own, which is
// searched before the package, and carries its version inside: so files and version can never disagree.

int clientVersion();                                 // of the package or the update over it, whichever is newer
bool wouldStay(int version);                         // else it would be offered again and again
std::string versionName(const Value& versionReply);  // for players: as the version server calls it, or 5.2.1.6

// Where an update gets ready.
inline constexpr const char *updateArchive = "updateres.zip", *unpackedUpdate = "updateres.new";

double roomForUpdate(double unpacked);  // how many bytes have to be free to install it

// What was unpacked takes effect, all of it or nothing: one file that cannot be read might lock players out.
bool installUpdate(int version);

// Before anything is read: tidies up after an installation that was broken off, and drops an update that is older than
// the package or came to an older one, and files of it that cannot be read, so that those of the package take their
// place. Whatever may be wrong with it, an update is dropped after two starts that ended in doubt, without one between
// them that came to `updateWorks`.
void checkUpdates();
void doubtUpdate(bool doubtful);  // from the launch; not while only the player or a network can end it
void updateWorks();               // the next one is being fetched, or there is none

Value serversOfPackage();  // the table data_url without any update
