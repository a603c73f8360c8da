#pragma once

// Whether the device can show all that a battle and the map have to show. Weak phones get simpler effects.
bool isStrongDevice();
