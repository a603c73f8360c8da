#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/NamedNodes.h"

class Widget;

// Keeps a label equal to `currentText`, which is called at every notice. The label grows for a moment when it changes.
void bindLabel(Widget& screen, Node& label, const char* notice, std::function<std::string()> currentText);

// Delays updates of all labels while the returned object exists. A wheel needs this while it spins, since they would
// reveal the result.
[[nodiscard]] std::shared_ptr<void> pauseWalletUpdates();

// Keeps the labels for gold, silver, stamina and energy up to date, if the layout has them: goldLabel, silverLabel,
// tili_Label and naili_Label.
void bindWalletLabels(Widget& screen, NamedNodes& ui);
