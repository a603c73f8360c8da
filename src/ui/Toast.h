#pragma once
#include <string>

// Toasts are short messages that fade by themselves. They stay when the screen changes and avoid covering content.
void showToast(const std::string& text, double seconds = 2);
// The toast stays until this is called again; an empty text removes it.
void setPermanentToast(const std::string& text);
// Shows a large text in the middle of the screen.
void showBanner(const std::string& text, double seconds = 1.5);
