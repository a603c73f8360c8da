#pragma once

#include "engine/List.h"
#include "engine/Node.h"

// For what comes to lie over a screen and is to hide nothing there.

// Where in a node there is something to read or to have, as far as it is in view; `excluded` does not count. Titles
// that are animated, such as "success", may be hidden sooner than values.
enum class AnimatedTitles { Count, Ignore };
List<Rect> contentAreas(const Node& node, const Node& excluded, AnimatedTitles titles = AnimatedTitles::Count);

// How high a box stands best: near where it is, and where it hides the least of all that, and nothing of `button`. So
// much of it may be hidden for each point that the box stays nearer.
float findFreeY(const Rect& box, float distanceWeight, const List<Rect>& occupied, const Rect& visibleButton = {});

// The same where it may also stand aside, which costs more than another height.
Rect findFreeArea(const Rect& box, float distanceWeight, const List<Rect>& occupied);

float coveredArea(const Rect& box, const List<Rect>& occupied);  // how much of all that it hides
Rect intersection(const Rect& first, const Rect& second);
float areaOf(const Rect& box);
