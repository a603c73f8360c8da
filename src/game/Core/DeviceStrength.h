#pragma once

// Returns whether the device can show all effects; weak phones get simpler ones.
bool isStrongDevice();
