#pragma once
#include <string>

#include "engine/Canvas.h"

// Draws a small part of SVG: path, rect, circle, ellipse, line, polyline, polygon, g, defs with gradients and clip
// paths. What brushwork needs besides:
//   fill="#c8493a #8f2a23"              two colours run from top to bottom of the shape
//   blur="3"                            soft edges
//   shadow="0 2 3 #000000 0.5"          right, down, blur, colour, strength; several are parted by ";"
//   inset="0 1 2 #ffffff 0.4"           the same along the inner edge
//   <text x="32" y="30" font-size="40" width="50">剑</text>
//                                       showCalligraphy characterCount: x, y is the middle of their ink, `width` the
//                                       room they currentWidth, `letterSpacing` between them, isVertical="yes" stands
//                                       them below each other
// Throws std::runtime_error for what is no XML.
void drawSvg(Canvas& canvas, const std::string& svg, Size drawingSize);  // size: of the drawing, in its own units
