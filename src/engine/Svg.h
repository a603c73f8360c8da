#pragma once
#include <string>

#include "engine/Canvas.h"

// Draws a subset of SVG: path, rect, circle, ellipse, line, polyline, polygon, g, defs with gradients and clip paths.
// These attributes and elements are additions for brush-like pictures:
//   fill="#c8493a #8f2a23"     A gradient runs from the top to the bottom of the shape.
//   blur="3"                   The radius of the blur.
//   shadow="0 2 3 #000000 0.5" The offset to the right and down, blur radius, colour and opacity. ";" separates
//   shadows. inset="0 1 2 #ffffff 0.4"  The same for shadows within the shape. <text x="32" y="30" font-size="40"
//   width="50" spacing="2" upright="yes">剑</text>
//                              The middle of the text, the largest width, the space between characters, and whether
//                              they stand below each other.
// Throws std::runtime_error for invalid XML.
void drawSvg(Canvas& canvas, const std::string& svg, Size drawingSize);
