#pragma once
#include "ui/Ui.h"

// A landscape is drawn for the place that it fills, so that nothing in it is stretched.
inline void showLandscape(Ui& ui, std::string_view nodeName, const std::string& pictureName) {
    const Size size = ui[nodeName].size();
    ui.setPicture(nodeName, fmt::format("{}?w={:.0f}&h={:.0f}", pictureName, size.width, size.height));
}
