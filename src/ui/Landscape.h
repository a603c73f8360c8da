#pragma once
#include "ui/Ui.h"

// Draws a landscape in the size of its node, so that it is not stretched.
inline void showLandscape(Ui& ui, std::string_view nodeName, const std::string& pictureName) {
    const Size size = ui[nodeName].size();
    ui.setPicture(nodeName, fmt::format("{}?w={:.0f}&h={:.0f}", pictureName, size.width, size.height));
}
