#pragma once
#include <string>

#include "engine/Canvas.h"
#include "engine/Geometry.h"

// Image files can be PNG, JPEG or SVG. Since a small file can declare a huge image, the size is checked before
// decoding.

// Returns an empty size for a file that is not an image or declares more than 4096 pixels per side.
Size readImageSize(const std::string& path);
// Returns ARGB8888. An SVG is rendered at the given size; other images keep their own.
SurfacePtr loadImage(const std::string& path, int vectorWidth, int vectorHeight);
