#pragma once

class Node;

// Returns whether the player has typed something into a text field. Fields for counts are ignored.
bool hasTypedText(const Node& screen);

// Copies the typed texts and the focus to a rebuilt screen.
void copyTypedTextAndFocus(const Node& oldScreen, Node& newScreen);
