/*
 * Keeps a group of buttons in step with one selected index. A tap first asks the handler, and only
 * its consent moves the selection; setting the buttons selects one directly.
 */
#include "ui/Tabs.h"

#include "engine/AudioPlayer.h"
#include "engine/SceneManager.h"
#include "net/Sender.h"
#include "ui/UiController.h"

namespace {
constexpr float gap = 8, maxWidth = 195;
}

void Tabs::setButtons(List<Button*> buttons, ChoiceHandler tryShowTab, int selectedIndex) {
    buttons_.assign(buttons.begin(), buttons.end());
    tryShowTab_ = std::move(tryShowTab);
    for (int i = 0; i < int(buttons.size()); ++i) buttons[std::size_t(i)]->setTapHandler([this, i] { triggerTap(i); });
    selectWithoutHandler(selectedIndex);
}

void Tabs::triggerTap(int tabIndex) {
    // Tapping the tab that is already selected does not call the handler again but retries failed
    // fetches.
    if (tabIndex == currentIndex_) return retryFailedFetches();
    audio().play(sfx::tab);
    // This is a copy, since the handler may replace the buttons.
    const auto tryShowTab = tryShowTab_;
    // While the handler runs, `currentIndex()` still gives the old tab.
    if (tryShowTab && tryShowTab(tabIndex)) selectWithoutHandler(tabIndex);
}

void Tabs::selectWithoutHandler(int tabIndex) {
    currentIndex_ = tabIndex;
    const int count = int(buttons_.size());
    for (int i = 0; i < count; ++i)
        if (Button* button = buttons_[std::size_t(i)].get()) {
            button->setSelected(i == tabIndex);
            // The order falls with the distance from the selected button: of four with index 1
            // selected, they get 3, 5, 3 and 2.
            button->setZOrder(i == tabIndex ? count + 1 : count - std::abs(i - tabIndex));
        }
}

void showTitledTabs(NamedNodes& ui, const List<std::string>& titles) {
    const float availableWidth = scenes().sizeForNewScene().width - 40, count = float(titles.size());
    ui.forEach("tab", 1, 4, [&](Node& tab, int number) {
        tab.setVisible(number <= int(titles.size()));
        // Returning here also keeps the index below within `titles`, and avoids dividing by a
        // count of zero.
        if (!tab.isVisible()) return;
        tab.setSize({std::min(maxWidth, (availableWidth - gap * (count - 1)) / count), tab.size().height});
        static_cast<Button&>(tab).setTitle(titles[std::size_t(number - 1)]);
    });
}
