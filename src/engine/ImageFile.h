#pragma once
#include <string>

#include "engine/Canvas.h"
#include "engine/Geometry.h"

// Pictures that somebody has painted: x.png, x.jpg and x.svg. A small file can claim to be a huge picture, so its size
// is read before anything is unpacked.

Size readImageSize(
    const std::string& path);  // in its own points; none for what is no picture, or larger than any screen
SurfacePtr loadImage(const std::string& path, int vectorWidth,
                     int vectorHeight);  // ARGB8888; only a vector takes the size
