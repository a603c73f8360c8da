#pragma once
#include <string>

#include "engine/Canvas.h"

// Draws a subset of SVG: path, rect, circle, ellipse, line, polyline, polygon, g, defs with gradients and clip paths.
// These attributes and elements are additions for brush-like pictures:
//   fill="#c8493a #8f2a23"      is a gradient from the top to the bottom of the shape.
//   blur="3"                    is the standard deviation of a blur.
//   shadow="0 2 3 #000000 0.5"  has an offset to the right and down, a blur, a colour and an opacity.
//                               Several shadows are separated by ";".
//   inset="0 1 2 #ffffff 0.4"   is a shadow within the shape.
//   <text x="32" y="30" font-size="40" width="50" spacing="2" upright="yes">剑</text>
//                               is centred at x and y. It shrinks to the width, and can run downwards.
// Throws std::runtime_error for invalid XML.
void drawSvg(Canvas& canvas, const std::string& svg, Size viewBoxSize);
