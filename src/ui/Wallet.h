#pragma once
#include <functional>
#include <string>

#include "engine/NamedNodes.h"

class Widget;

// Keeps a label at what `value` says: it is asked at every notice, and the label swells when it has changed.
void bindLabel(Widget& screen, Node& label, const char* notice, std::function<std::string()> currentText);

// Nobody reads in the labels what a wheel that still turns will bring: they stay as they are while this node is there.
// Whoever removes it posts `walletResumedNotice`.
void pauseWalletUpdates(Node& spinningNode);
inline constexpr const char* walletResumedNotice = "wallet.goesOn";

// The same for what screens show of the player's means. Those labels that the layouts have are filled: goldLabel,
// silverLabel, tili_Label, naili_Label.
void bindWalletLabels(Widget& screen, NamedNodes& ui);
