/*
 * Shows one piece of equipment and raises its level for silver, then plays the blows that the
 * server struck. A tap leads through strengthen() to the server; the reply updates the player's
 * equipment first and `piece_` next, and only then does strike() walk through the list of blows,
 * with land() showing the gain of each. `level_` is what the player sees and trails `piece_.level`
 * until the last blow has been played. Both buttons are held for that time, so a new request
 * starts from a level that is fully shown.
 */
#include "game/Equip/StrengthenBox.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Sound.h"
#include "engine/Text.h"
#include "game/Equip/EquipRows.h"
#include "game/Equip/Equipment.h"
#include "game/Owned/Growth.h"
#include "net/Renew.h"
#include "net/requests/Equipment.h"
#include "ui/CostView.h"
#include "ui/Motions.h"
#include "ui/ThingCard.h"

namespace {

constexpr float quicker = 0.25f, quickest = 3;  // the more blows there are, the faster they fall
// Upper bound for the level count read from a single blow.
constexpr int jolt = 1, mostLevels = 999;       // of one blow

// What leads on from there: a piece that has outgrown its owner is easily kept for too long.
std::string atTheLimit(const Owned& piece) {
    const Maybe<const Owned> finer = finerThan(piece);
    return tr("@UpperLimit") + (finer ? "\n" + tr("@FinerPiece", finer->name()) : "");
}

}  // namespace

// `level_` is read from `piece_`, since `options.piece` has been moved from by then; this needs
// `piece_` to be declared before `level_`.
StrengthenBox::StrengthenBox(Options options)
    : Popup({.layout = "equip/strengthen"}), piece_(std::move(options.piece)), level_(piece_.level) {
    ui.get<ThingCard>("card").show(piece_);
    onTap("qianghuaBtn", [this] { strengthen(false); }, {.sound = sfx::none});
    onTap("autoBtn", [this] { strengthen(true); }, {.sound = sfx::none});
    guide("equip_qianghua_once_btn", "qianghuaBtn");
    guide("equip_qianghua_close_btn", "closeBtn");
    showLevel(level_);
    // Deferred, so that the request does not start inside the constructor.
    if (options.many) after(0, [this] { strengthen(true); });
}

void StrengthenBox::refresh() {
    // If the piece is no longer among the player's equipment, the last known copy stays on show.
    if (const Maybe<const Owned> now = player().equipment().find(piece_.object)) piece_ = *now;
    showLevel(piece_.level);
}

void StrengthenBox::showLevel(int level) {
    // Compared before `level_` is overwritten: only a rise over the level on show is animated, so
    // opening the box or showing the same level again just sets the values.
    const bool grows = level > level_, ends = level >= mostStrengthened();
    level_ = level;
    auto& changes = ui.get<ChangeView>("changes");
    List<Change> all = strengthening(piece_, level);
    // The level itself becomes the first row, for example 12 to 13. It goes in before the check
    // for the limit, so that there it reads 13 to 13 and not 13 to 14 when 13 is the highest.
    all.insert(all.begin(), {double(level), double(level + 1), 0, tr("@LevelInfo")});
    if (ends)  // no next level, and no price of it
        for (Change& change : all) change.after = change.now;
    grows ? changes.grow(std::move(all)) : changes.set(std::move(all));
    ui.text("limitLabel", tr("@StrengthenLimit", mostStrengthened()));
    const List<Cost> costs = {{Thing::item(Cost::silver), strengthenCost(piece_, level)}};
    ui.get<CostView>("costs").set(ends ? List<Cost>() : costs);
    ui["qianghuaBtn"].setGrey(ends);
    showRowCost(ui, piece_, level);
}

void StrengthenBox::strengthen(bool many) {
    // Limit and price follow the real level in `piece_`, not the level on show.
    const List<Gate> gates{{piece_.level < mostStrengthened(), atTheLimit(piece_)},
                           Price{Currency::Silver, strengthenCost(piece_, piece_.level)}};
    // Holds its own copy of the piece and not the box, so storing the result does not depend on
    // the popup.
    const auto keep = [piece = piece_](const Value& reply) { keepStrengthened(piece, reply["2"].toInt(), reply["4"]); };
    const auto then = [this](const Value& reply) {
        // Reads back what `keep` has stored, so it has to run after it. `level_` is left alone
        // here, because the blows are yet to raise it.
        if (const Maybe<const Owned> now = player().equipment().find(piece_.object)) piece_ = *now;
        striking_ = hold({&ui.get<Button>("qianghuaBtn"), &ui.get<Button>("autoBtn")});
        strike(reply["1"], 0);
    };
    // Without a certain answer the equipment is loaded anew and the level shown directly, with no
    // blows played.
    const auto doubtful = [this] { ::renew(*this, {ITEM_TYPE::zhuangbei}, [this] { refresh(); }); };
    grow(*this, gates, request::strengthenEquipment, {{"id", piece_.object}, {"auto", int(many)}},
         {.keep = keep, .then = then, .doubtful = doubtful});
}

void StrengthenBox::strike(const Value& blows, int number) {
    // Also ends an empty list at once. Showing the piece's own level makes up for any difference
    // between the sum of the blows and the real level; only then are the buttons released.
    if (number >= int(blows.size())) {
        showLevel(piece_.level);
        striking_.reset();
        return;
    }
    const int levels = std::clamp(blows[number]["lv"].toInt(), 0, mostLevels);
    // Blow 0 runs at speed 1, blow 4 at 2, and from blow 8 on it stays at 3.
    const float speed = std::min(quickest, 1 + quicker * float(number));
    // Each blow starts the next from its `done` callback, so they never overlap. The lambdas copy
    // `blows`, because the reply it came from is gone by the time they run.
    showEffect(
        *this, ui["card"], "chuizi",
        {.z = 1, .speed = speed, .done = [=, this] { strike(blows, number + 1); }, .events = {{"effect", [=, this] {
                                                                                                   land(levels);
                                                                                               }}}});
}

// The blow is felt, and what it has brought rises from the card.
void StrengthenBox::land(int levels) {
    Node& card = ui["card"];
    const bool critical = levels > 1;
    run(card, shake(jolt));
    sound().play("u_qianghua");
    sound().play("u_qianghuachenggong");
    showEffect(*this, card, "zhuangbeiqianghua");

    List<std::pair<std::string, TextStyle>> words;
    if (critical)
        words.push_back({tr("@CriticalTimes", levels),
                         {.size = 46, .color = rgb(0xffd24f), .outline = rgb(0x7a1408), .outlineWidth = 4}});
    // Must come before showLevel() below, since the gain is that of the next level from `level_`.
    // It is multiplied by the levels of the blow: 12 per level and 3 levels show as 36.
    for (const Change& change : strengthening(piece_, level_))
        words.push_back({propertyText(change.property, (change.after - change.now) * levels),
                         {.size = 28, .color = rgb(0x8dff9a), .outline = {0, 0, 0, 255}, .outlineWidth = 3}});
    // The list is emptied first and refilled below. Words that have already removed themselves are
    // skipped by the check.
    for (const Ref<Node>& word : std::exchange(words_, {}))
        if (word) word->remove();  // the next blow has come
    float top = card.size().height * 0.62f;
    for (const auto& [text, style] : words) {
        Text& word = card.make<Text>(text, style);
        words_.emplace_back(word);
        word.place({.at = Point{card.size().width / 2, top}, .anchor = Point{0.5f, 0.5f}, .z = 3});
        word.setScale(0.4f);
        top -= style.size + 10;
        // A word pops up and rests for 0.15 + 0.35 = 0.5, then rises and fades for 0.7, and
        // finally removes itself.
        run(word, sequence(scaleTo(0.15, 1, Ease::Back), wait(0.35),
                           together(moveBy(0.7, {0, 80}, Ease::In), fadeTo(0.7, 0, Ease::In)), removeSelf()));
    }
    showLevel(level_ + levels);
}
