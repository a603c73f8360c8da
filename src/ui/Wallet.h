#pragma once
#include <functional>
#include <string>

#include "engine/NamedNodes.h"

class Widget;

// Keeps a label equal to `currentText`, which is called at every notice. The label grows for a moment when it changes.
void bindLabel(Widget& screen, Node& label, const char* notice, std::function<std::string()> currentText);

// Delays updates while a wheel spins, since they would reveal the result. Whoever removes the node has to post
// `NoticeKey::walletResumed`.
void pauseWalletUpdates(Node& spinningNode);

// Keeps the labels for gold, silver, stamina and energy up to date, if the layout has them: goldLabel, silverLabel,
// tili_Label and naili_Label.
void bindWalletLabels(Widget& screen, NamedNodes& ui);
