#include "ui/Tabs.h"

#include "engine/Sound.h"
#include "engine/Stage.h"
#include "net/Sender.h"
#include "ui/Screen.h"

namespace {
constexpr float gap = 8, widest = 195;
}

void Tabs::set(List<Button*> buttons, Chosen chosen, int first) {
    buttons_.assign(buttons.begin(), buttons.end());
    chosen_ = std::move(chosen);
    for (int i = 0; i < int(buttons.size()); ++i) buttons[std::size_t(i)]->setTap([this, i] { choose(i); });
    mark(first);
}

void Tabs::choose(int tab) {
    if (tab == current_) return fetchAgain();
    sound().play(sfx::tab);
    const auto chosen = chosen_;  // it may set other tabs
    if (chosen && chosen(tab)) mark(tab);
}

void Tabs::mark(int tab) {
    current_ = tab;
    const int count = int(buttons_.size());
    for (int i = 0; i < count; ++i)
        if (Button* button = buttons_[std::size_t(i)].get()) {
            button->setSelected(i == tab);
            button->setZ(i == tab ? count + 1 : count - std::abs(i - tab));
        }
}

void nameTabs(Names& ui, const List<std::string>& titles) {
    const float room = stage().size().width - 40, count = float(titles.size());
    ui.each("tab", 1, 4, [&](Node& tab, int number) {
        tab.setVisible(number <= int(titles.size()));
        if (!tab.visible()) return;
        tab.setSize({std::min(widest, (room - gap * (count - 1)) / count), tab.size().height});
        static_cast<Button&>(tab).setTitle(titles[std::size_t(number - 1)]);
    });
}
