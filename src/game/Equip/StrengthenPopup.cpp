/*
 * Lets the player pay silver for levels of one piece of equipment, either by a single strike or by
 * a row of them in one request. The whole result is stored as soon as the reply arrives;
 * playBlow() then shows it bit by bit, calling itself again when each hammer effect ends, and
 * showBlowResult() adds the levels of that blow to the display. `shownLevel_` therefore runs
 * behind `piece_.level`, and `inputBlock_` keeps the buttons from starting another request until
 * it has caught up.
 */
#include "game/Equip/StrengthenPopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Text.h"
#include "game/Equip/EquipRows.h"
#include "game/Equip/Equipment.h"
#include "game/Owned/Growth.h"
#include "net/Refetch.h"
#include "net/requests/Equipment.h"
#include "ui/Animations.h"
#include "ui/CostView.h"
#include "ui/ItemCard.h"

namespace {

// Each blow of the hammer is played faster than the one before, up to a limit.
constexpr float quicker = 0.25f, quickest = 3;
// `mostLevels` bounds the number of levels that one blow may show.
constexpr int jolt = 1, mostLevels = 999;

// Tells the player that the highest level is reached, and names a better piece if there is one.
std::string atTheLimit(const OwnedItem& piece) {
    // May be null, in which case no second line is added.
    const CheckedPointer<const OwnedItem> finer = betterUnwornPiece(piece);
    return tr("@UpperLimit") + (finer ? "\n" + tr("@FinerPiece", finer->name()) : "");
}

}  // namespace

// The order of the members matters here: `shownLevel_` is initialized from `piece_`, which has
// taken over the option by then.
StrengthenPopup::StrengthenPopup(Options options)
    : Popup({.layout = "equip/strengthen"}), piece_(std::move(options.piece)), shownLevel_(piece_.level) {
    ui.get<ItemCard>("card").showItem(piece_);
    onTap("qianghuaBtn", [this] { strengthen(false); }, {.soundName = sfx::none});
    onTap("autoBtn", [this] { strengthen(true); }, {.soundName = sfx::none});
    nameForGuide("equip_qianghua_once_btn", "qianghuaBtn");
    nameForGuide("equip_qianghua_close_btn", "closeBtn");
    // Passes the level that is already set, so the first display is a plain preview and not a
    // growth animation.
    showLevel(shownLevel_);
    // Started with a delay of 0, so that the popup is fully constructed before the request is
    // made.
    if (options.startsAutomatic) runAfter(0, [this] { strengthen(true); });
}

void StrengthenPopup::refresh() {
    // Keeps the old copy if the player's equipment no longer contains the piece.
    if (const CheckedPointer<const OwnedItem> now = player().equipment().find(piece_.instanceId)) piece_ = *now;
    showLevel(piece_.level);
}

void StrengthenPopup::showLevel(int level) {
    // `grows` compares with the level shown before, so it must be evaluated before the next line
    // replaces it.
    const bool grows = level > shownLevel_, ends = level >= maxStrengthenLevel();
    shownLevel_ = level;
    auto& changes = ui.get<ChangeView>("changes");
    List<PropertyChange> all = nextLevelGains(piece_, level);
    // Placed first and before the check below, so that the level row too stops at the limit, at 30
    // to 30 and not 30 to 31 if 30 is the highest.
    all.insert(all.begin(), {double(level), double(level + 1), 0, tr("@LevelInfo")});
    if (ends)
        for (PropertyChange& change : all) change.after = change.before;
    // The list is moved in either branch and must not be used after this.
    grows ? changes.animateGrowth(std::move(all)) : changes.showPreview(std::move(all));
    ui.setText("limitLabel", tr("@StrengthenLimit", maxStrengthenLevel()));
    const List<ItemCost> costs = {{Item::byId(ItemCost::silverId), strengthenCostSilver(piece_, level)}};
    ui.get<CostView>("costs").setCosts(ends ? List<ItemCost>() : costs);
    ui["qianghuaBtn"].setGreyscale(ends);
    // The automatic button depends on the level as well, so it is updated with each level shown.
    showAutoStrengthenCost(ui, piece_, level);
}

void StrengthenPopup::strengthen(bool isAutomatic) {
    // Checked against `piece_.level`, the level the server has confirmed, since the display may be
    // behind.
    const List<Gate> gates{{piece_.level < maxStrengthenLevel(), atTheLimit(piece_)},
                           Price{Currency::Silver, strengthenCostSilver(piece_, piece_.level)}};
    // Works on a copy of the piece from before the request and does not touch the popup.
    const auto keep = [piece = piece_](const Json& reply) {
        applyStrengthening(piece, reply["2"].toInt(), reply["4"]);
    };
    // Order matters: the piece is first read back from the updated equipment, then the buttons are
    // blocked, then the first blow starts. For an empty list playBlow() lifts the block at once,
    // so it has to be set before.
    const auto then = [this](const Json& reply) {
        if (const CheckedPointer<const OwnedItem> now = player().equipment().find(piece_.instanceId)) piece_ = *now;
        inputBlock_ = blockInput({&ui.get<Button>("qianghuaBtn"), &ui.get<Button>("autoBtn")});
        playBlow(reply["1"], 0);
    };
    // When it is unclear whether the server has carried out the request, the equipment is fetched
    // again and its level shown without blows.
    const auto doubtful = [this] { ::refetch(*this, {ItemKind::Equipment}, [this] { refresh(); }); };
    takeGrowthStep(*this, gates, request::strengthenEquipment, {{"id", piece_.instanceId}, {"auto", int(isAutomatic)}},
                   {.updateModels = keep, .then = then, .onLostReply = doubtful});
}

void StrengthenPopup::playBlow(const Json& blows, int blowIndex) {
    // The end of the row: the display is set to the real level before the buttons are given back,
    // so the two cannot differ at the next tap.
    if (blowIndex >= int(blows.size())) {
        showLevel(piece_.level);
        inputBlock_.reset();
        return;
    }
    const int levels = std::clamp(blows[blowIndex]["lv"].toInt(), 0, mostLevels);
    // Grows by 0.25 per blow: 1, 1.25, 1.5 and so on, reaching 3 at index 8.
    const float speed = std::min(quickest, 1 + quicker * float(blowIndex));
    // Two separate moments: the "effect" event within the animation shows the gain, and its end
    // leads to the next blow. The callbacks hold copies of `blows` and `levels`, since they run
    // after this call has returned.
    showEffect(*this, ui["card"], "chuizi",
               {.zOrder = 1,
                .speedFactor = speed,
                .onFinished = [=, this] { playBlow(blows, blowIndex + 1); },
                .eventHandlers = {{"effect", [=, this] { showBlowResult(levels); }}}});
}

// Shakes the card and lets the gained values rise from it.
void StrengthenPopup::showBlowResult(int levelsGained) {
    Node& card = ui["card"];
    const bool critical = levelsGained > 1;
    runAction(card, shake(jolt));
    audio().play("u_qianghua");
    audio().play("u_qianghuachenggong");
    showEffect(*this, card, "zhuangbeiqianghua");

    List<std::pair<std::string, TextStyle>> words;
    if (critical)
        words.push_back({tr("@CriticalTimes", levelsGained),
                         {.fontSize = 46, .color = rgb(0xffd24f), .outlineColor = rgb(0x7a1408), .outlineWidth = 4}});
    // The gain per level is taken at the level before this blow and scaled up, so 8 per level
    // becomes 24 for 3 levels. Raising `shownLevel_` earlier would give the gain of a later level.
    for (const PropertyChange& change : nextLevelGains(piece_, shownLevel_))
        words.push_back({propertyText(change.propertyId, (change.after - change.before) * levelsGained),
                         {.fontSize = 28, .color = rgb(0x8dff9a), .outlineColor = {0, 0, 0, 255}, .outlineWidth = 3}});
    // Takes the old texts out of the list and removes those that are still rising, making room for
    // the new ones.
    for (const WeakRef<Node>& word : std::exchange(risingTexts_, {}))
        if (word) word->destroy();
    // Texts start at 62% of the card's height and are stacked downwards, each lower by the size of
    // the one above plus 10.
    float top = card.size().height * 0.62f;
    for (const auto& [text, style] : words) {
        Text& word = card.makeChild<Text>(text, style);
        risingTexts_.emplace_back(word);
        word.place({.offset = Point{card.size().width / 2, top}, .anchor = Point{0.5f, 0.5f}, .zOrder = 3});
        word.setScale(0.4f);
        top -= style.fontSize + 10;
        // Each text removes itself after 0.15 + 0.35 + 0.7 = 1.2, unless the next blow does so
        // earlier.
        runAction(word,
                  sequence(scaleTo(0.15, 1, Easing::Back), wait(0.35),
                           together(moveBy(0.7, {0, 80}, Easing::In), fadeTo(0.7, 0, Easing::In)), destroySelf()));
    }
    // Comes last, as it changes `shownLevel_`, on which the gains above are based.
    showLevel(shownLevel_ + levelsGained);
}
