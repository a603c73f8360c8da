#pragma once

class Scope;

// Whether something free still waits for him there, as home screen and activities tell it: for after he has taken it.
void renewCalls(Scope& asking);
