/*
 * Draws rewards as a scrolling strip or in columns, and opens popups for things received or
 * bought. `set` computes the columns and the padding from the view's current width and describes
 * the rows by callbacks, which make cells, fill them by index and answer taps. `showRewards` puts
 * such a view into a popup whose layout depends on the number of rewards, and passes `done` on
 * even if there are none.
 */
#include "ui/RewardView.h"

#include "data/Item.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Soon.h"
#include "engine/Sound.h"
#include "ui/Badges.h"
#include "ui/ItemInfo.h"
#include "ui/Overlay.h"
#include "ui/Popup.h"
#include "ui/Sections.h"

namespace {

constexpr float nameHeight = 44, aroundIcon = 20;
constexpr float betweenLines = 8;

// The name's height counts only if names are shown: an icon of 84 makes a cell of 104 by 128 with
// names, and of 104 by 84 without.
Size cellOf(const RewardView::Form& form) {
    return {form.icon + aroundIcon, form.icon + (form.names ? nameHeight : 0)};
}

// What may become one of several things.
bool isChoice(const Reward& reward) {
    const Item::Use use = reward.kind == ITEM_TYPE::daoju ? Item(reward.id).use() : Item::Plainly;
    return use == Item::ToChoose || use == Item::ToChooseTreasure;
}

struct Cell : Node {
    Cell(const RewardView::Form& form, Size size) : Node(size), icon(make<ItemIcon>(form.icon)) {
        icon.place({.at = Point{size.width / 2, size.height}, .anchor = Point{0.5f, 1}});
    }
    ItemIcon& icon;
};

struct Received : Popup {
    static constexpr std::size_t few = 3;  // that are shown larger

    // As high as all its lines, if the screen allows it.
    static Size sizeFor(std::size_t things) {
        // Adding `inLine - 1` rounds up to whole lines: 7 things make (7 + 4) / 5 = 2 lines and
        // ask for a height of 168 + 2 * 136 = 440.
        constexpr std::size_t inLine = 5;
        constexpr float line = 136, around = 168;
        return {560, popupSize(around + line * float((things + inLine - 1) / inLine)).height};
    }

    Received(List<Reward> rewards, const std::string& title)
        : Popup(rewards.size() <= few
                    ? Frame{.layout = "public/rewards_few", .shines = true}
                    : Frame{.layout = "public/rewards", .size = sizeFor(rewards.size()), .shines = true}) {
        if (!title.empty()) ui.text("titleLabel", title);
        // The list may be moved only here, after the base class has been built, because its size
        // chooses the layout.
        ui.get<RewardView>("rewards").set(std::move(rewards));
        onTap("confirmBtn", [this] { close(); });
        for (const char* key : {"lingqu_confirm", "lingqu_close_btn"}) guide(key, "confirmBtn");
    }
};

struct Bought : Popup {
    Bought(const Reward& things, bool exchanged) : Popup({.layout = "public/bought"}) {
        ui.text("titleLabel", tr(exchanged ? "@Exchanged" : "@Bought"));
        ui.icon("iconSprite", things);
        ui.text("nameLabel", things.name(), things.color());
        ui.text("countLabel", tr("@Count", countText(things.count)));
        ui.text("infoLabel", things.describe());
        onTap("confirmBtn", [this] { close(); });
    }
};

}  // namespace

RewardView::RewardView(const Form& form)
    : ListView({0, cellOf(form).height}, form.columns > 0 ? Scroll::Vertical : Scroll::Horizontal), form_(form) {}

void RewardView::set(List<Reward> rewards, const std::function<bool(const Reward&)>& glows) {
    const Size cell = cellOf(form_);
    // The callbacks below are kept beyond this call and share one unchanging list, so a tap tells
    // about the very reward that was drawn at that index.
    const auto all = std::make_shared<const List<Reward>>(std::move(rewards));
    // The inner `max` keeps the upper bound at 1 for strips, whose `columns` is 0. Three things in
    // a form with five columns use three.
    const int count = int(all->size()), columns = std::clamp(count, 1, std::max(1, form_.columns));

    Rows rows;
    rows.count = [count] { return count; };
    rows.makeRow = [form = form_, cell] { return std::make_unique<Cell>(form, cell); };
    rows.fill = [all, glows, names = form_.names](Node& node, int index) {
        const Reward& reward = (*all)[std::size_t(index)];
        ItemIcon& icon = static_cast<Cell&>(node).icon;
        icon.show(reward, {.count = reward.count, .glow = glows && glows(reward), .name = names});
        beckon(icon, glows && isChoice(reward));
    };
    rows.onRowTap = [all](int index, Node&, ScreenPoint) {
        sound().play(sfx::confirm);
        showInfo((*all)[std::size_t(index)]);
    };
    rows.columns = columns;
    if (form_.columns > 0) {  // a few stand in the middle
        rows.gap = betweenLines;
        rows.padding.left = std::max(0.f, (size().width - float(columns) * cell.width) / 2);
        rows.padding.right = rows.padding.left + rows.gap;  // which columns need not have
    } else if (form_.centred) {
        rows.padding.left = std::max(0.f, (size().width - float(count) * cell.width) / 2);
    }
    setRows(std::move(rows));
}

void showRewards(List<Reward> rewards, const std::string& title, std::function<void()> done) {
    if (rewards.empty()) {
        // Nothing opens for an empty list, yet `done` is still handed on, so the caller's next
        // step does not depend on a popup.
        if (done) soon(overlay(), std::move(done));
        return;
    }
    auto popup = std::make_unique<Received>(std::move(rewards), title);
    popup->onClosed(std::move(done));
    openPopup(std::move(popup));
}

void showBought(const Reward& things, bool exchanged) {
    openPopup(std::make_unique<Bought>(things, exchanged));
}
