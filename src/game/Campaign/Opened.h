#pragma once
#include <string>

class Widget;

// Tells over a screen that a field or a world has opened. It goes by itself and takes no touches.
void showOpenedBanner(Widget& screen, const std::string& title, const std::string& name);
