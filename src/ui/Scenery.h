#pragma once
#include "ui/Ui.h"

// A landscape is drawn for the place that it fills, so that nothing in it is stretched.
inline void showScenery(Ui& ui, std::string_view name, const std::string& picture) {
    const Size size = ui[name].size();
    ui.picture(name, fmt::format("{}?w={:.0f}&h={:.0f}", picture, size.width, size.height));
}
