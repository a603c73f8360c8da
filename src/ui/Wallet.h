#pragma once
#include <functional>
#include <string>

#include "engine/Names.h"

class Widget;

// Keeps a label at what `value` says: it is asked at every notice, and the label swells when it has changed.
void follow(Widget& screen, Node& label, const char* notice, std::function<std::string()> value);

// Nobody reads in the labels what a wheel that still turns will bring: they stay as they are while this node is there.
// Whoever removes it posts `walletGoesOn`.
void pauseWallet(Node& turns);
inline constexpr const char* walletGoesOn = "wallet.goesOn";

// The same for what screens show of the player's means. Those labels that the layouts have are filled: goldLabel,
// silverLabel, tili_Label, naili_Label.
void showWallet(Widget& screen, Names& ui);
