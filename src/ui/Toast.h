#pragma once
#include <string>

// Passing messages. They are still there when the screen changes, and make room for each other.
void showToast(const std::string& text, double seconds = 2);     // rises, stays, fades
void setPermanentToast(const std::string& text);                 // stays until there is another one, or ""
void showBanner(const std::string& text, double seconds = 1.5);  // something has succeeded: grows in the middle
