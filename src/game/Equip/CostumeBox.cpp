/*
 * Shows a costume with the effect and the cost of its next level, and strengthens it. The button
 * stays disabled until the server has told how many tassels there are. After a success the models
 * are updated first, and the box then draws itself again from them.
 */
#include "game/Equip/CostumeBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Equip/Wardrobe.h"
#include "game/Owned/Growth.h"
#include "net/Renew.h"
#include "net/requests/Equipment.h"
#include "net/requests/LineUp.h"
#include "ui/Celebration.h"
#include "ui/Lore.h"
#include "ui/Sections.h"
#include "ui/ThingCard.h"

namespace {

constexpr float aroundStory = 480;

Words teachingOf(const Owned& costume) {
    Lore lore;
    lore.costume(costume, costume.level);
    return lore.text;
}

}  // namespace

// The base class is initialised before the members, so the story can still be measured from
// `options.costume` before it is moved into `costume_`.
CostumeBox::CostumeBox(Options options)
    : Popup({.layout = "equip/strengthen_costume", .size = sizeForStory(teachingOf(options.costume), aroundStory)}),
      costume_(std::move(options.costume)) {
    ui.get<ThingCard>("card").show(costume_);
    onTap("qianghuaBtn", [this] { strengthen(); });
    refresh();
    ask();
}

// Nothing can be done before it is known what he has for it.
void CostumeBox::ask() {
    ui.show("costs", false);
    ui.enable("qianghuaBtn", false);
    // If the fetch fails, the box closes, since the costs could not be shown correctly.
    fetch(
        *this, request::costumeList, {},
        [this](const Value& reply) {
            wardrobe().setTassels(reply[1]);
            ui.show("costs");
            ui.enable("qianghuaBtn");
            refresh();
        },
        [this] { close(); });
}

void CostumeBox::refresh(bool grown) {
    // Takes the current state from the player's costumes. If the costume is not found there, the
    // copy held so far is kept.
    if (const Maybe<const Owned> now = player().costumes().find(costume_.object)) costume_ = *now;
    const CostumeStep step(costume_);
    List<Change> changes = givenBy(costume_);
    // Lines without a gain must go before the last level is handled below. That step makes `after`
    // equal to `now`, so in the other order a costume at its last level would lose all its lines.
    std::erase_if(changes, [](const Change& change) { return change.after == change.now; });
    for (Change& change : changes)
        if (step.last) change.after = change.now;
    // The flag counts as 0 or 1: level 7 leads to 8, or stays 7 if it is the last.
    const double next = costume_.level + !step.last;
    changes.insert(changes.begin(), {double(costume_.level), next, 0, tr("@LevelInfo")});
    auto& view = ui.get<ChangeView>("changes");
    grown ? view.grow(std::move(changes)) : view.set(std::move(changes));
    ui.get<CostView>("costs").set(step.last ? List<Cost>() : step.costs);
    fillWith(ui.get<ScrollView>("scroll"), teachingOf(costume_));
}

void CostumeBox::strengthen() {
    const CostumeStep step(costume_);
    const List<Gate> gates{{!step.last, tr("@sz_yijingdingji")},
                           {step.playerLevel <= player().level(), tr("@sz_needlevel", step.playerLevel)},
                           Price{Currency::Silver, step.costs[0].needed},
                           {!step.costs[1].missing(), tr("@sz_cuiyunliusubuzu")}};
    // Touches just the shared models and nothing of the box. `refresh` in `then` relies on the
    // costume stored here to show the new level.
    const auto keep = [](const Value& reply) {
        player().costumes().update(Value::array({reply[1]}));
        wardrobe().setTassels(reply[3]);
        player().outdate(ITEM_TYPE::cailiao);
        player().outdateStrength();
        post(somethingGrew);
    };
    const auto then = [this](const Value&) {
        celebrate(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua");
        refresh(true);
    };
    // When the outcome is unclear, the costumes are fetched again, and `ask` then locks the button
    // until the tassels are known too.
    const auto doubtful = [this] { ::renew(*this, {ITEM_TYPE::shizhuang}, [this] { ask(); }); };
    grow(*this, gates, request::strengthenCostume, {{"id", costume_.object}},
         {.keep = keep, .then = then, .doubtful = doubtful});
}
