#pragma once

// The screen that is open is built anew, for another window or another day: its lists are found where they were left.
void saveScrollOffsets();
