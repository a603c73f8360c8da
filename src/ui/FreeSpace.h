#pragma once

#include "engine/List.h"
#include "engine/Node.h"

// Returns the visible areas of texts and pictures, which toasts and hints should not cover. Texts are contained twice,
// so that they count twice as much.
List<Rect> contentAreasWithTextTwice(const Node& node, const Node& excluded);

// Finds the height at which a box hides the least content and nothing of `buttonToKeepVisible`, close to where it is.
// `distanceWeight` is the content, in square points, that may be hidden for each point by which the box stays closer.
float findLeastCoveringY(const Rect& box, float distanceWeight, const List<Rect>& occupied,
                         const Rect& buttonToKeepVisible = {});

// Also moves the box sideways, which counts three times as much as moving it up or down.
Rect findLeastCoveringArea(const Rect& box, float distanceWeight, const List<Rect>& occupied);

float totalOverlapArea(const Rect& box, const List<Rect>& occupied);
float areaOf(const Rect& box);
