#pragma once

// Opens the first screen after the login. `player()` must already contain the role.
void enterGameAfterLogin();
