#pragma once

#include "engine/List.h"
#include "engine/Node.h"

// For what comes to lie over a screen and is to hide nothing there.

// Where in a node there is something to read or to have, as far as it is in view; `but` does not count. Titles that are
// animated, such as "success", may be hidden sooner than values.
enum class AnimatedTitles { Count, Ignore };
List<Rect> toldIn(const Node& node, const Node& but, AnimatedTitles titles = AnimatedTitles::Count);

// How high a box stands best: near where it is, and where it hides the least of all that, and nothing of `button`. So
// much of it may be hidden for each point that the box stays nearer.
float freeHeight(const Rect& box, float nearness, const List<Rect>& told, const Rect& button = {});

// The same where it may also stand aside, which costs more than another height.
Rect freePlace(const Rect& box, float nearness, const List<Rect>& told);

float hidden(const Rect& box, const List<Rect>& told);  // how much of all that it hides
Rect common(const Rect& a, const Rect& b);
float area(const Rect& box);
