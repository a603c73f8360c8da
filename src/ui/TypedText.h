#pragma once

class Node;

// What the player has written in the fields of a screen. How many of a thing is quickly chosen again and does not
// count.
bool hasTypedText(const Node& screen);

// The same screen is built anew, for another window: the writing goes along, and whoever is at it goes on.
void moveTypedText(const Node& oldScreen, Node& newScreen);
