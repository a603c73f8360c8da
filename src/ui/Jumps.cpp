#include "ui/Jumps.h"

#include "data/Levels.h"
#include "engine/Control.h"
#include "ui/Screen.h"
#include "ui/Toast.h"

bool mayOpen(OPENCHECK_TYPE feature) {
    const Unlock rule = unlock(feature);
    if (!rule.open) toast(rule.message);
    return rule.open;
}

void setJumps(Names& ui, const List<Jump>& jumps, const std::function<void(Destination)>& go) {
    for (const Jump& jump : jumps)
        onTap(ui[jump.button],
              [go, jump] {
                  if (!jump.feature || mayOpen(*jump.feature)) go(jump.to);
              },
              {.sound = sfx::confirm});
}
