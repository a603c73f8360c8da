#pragma once
#include "engine/Context.h"

// The guild that the player belongs to.
struct OwnGuild {
    int id = 0;  // 0: none is known
};

inline OwnGuild& ownGuild() {
    return context().model<OwnGuild>();
}
