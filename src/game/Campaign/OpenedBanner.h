#pragma once
#include <string>

class Widget;

// Announces a new chapter or world over a screen. The banner disappears by itself and does not block touches.
void showOpenedBanner(Widget& screen, const std::string& title, const std::string& name);
