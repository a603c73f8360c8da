#pragma once
#include "engine/Scope.h"

// Calls the handler after the current handler has returned, but before the next frame is drawn and the next touch is
// handled. Use it where a callback is expected to come later, although there is nothing to wait for. The control whose
// handler runs now takes no input until then, and counts as the one in use while `handler` runs.
void callAfterCurrentHandler(Scope& owner, Scope::Handler handler);

// Called by `SceneManager`. Returns false if there was nothing to call.
bool runCallsDeferredByHandlers();
