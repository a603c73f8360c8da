/*
 * Sends a request to strengthen a piece of equipment and plays back the result as a series of
 * hammer blows. The reply carries the new state and the list of blows: the state is applied at
 * once, while playBlowsFrom() goes through the list one effect at a time and lets
 * animateGainedLevels() raise the shown level. So `piece_` holds the real level and `shownLevel_`
 * the one the player has seen so far. The two buttons are blocked until the last blow is over and
 * both levels agree again.
 */
#include "game/Equip/StrengthenEquipmentPopup.h"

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
constexpr float speedUpPerBlow = 0.25f, maxSpeed = 3;
// The second value caps the levels taken from one entry of the server's list.
constexpr int shakeStrength = 1, maxLevelsPerBlow = 999;

// Tells the player that the highest level is reached, and names a better piece if there is one.
std::string maxLevelText(const OwnedItem& piece) {
    // Null if there is no such piece; the text is then just the line about the limit.
    const CheckedPointer<const OwnedItem> betterPiece = unwornPieceWithMorePotential(piece);
    return tr("@UpperLimit") + (betterPiece ? "\n" + tr("@FinerPiece", betterPiece->name()) : "");
}

}  // namespace

// The shown level starts out equal to the real one. It is taken from `piece_` because the option
// has been moved from, which requires `piece_` to come first among the members.
StrengthenEquipmentPopup::StrengthenEquipmentPopup(Options options)
    : Popup({.layout = "equip/strengthen"}), piece_(std::move(options.piece)), shownLevel_(piece_.level) {
    ui.get<ItemCard>("card").showItem(piece_);
    onTap("qianghuaBtn", [this] { strengthen(Mode::Once); }, {.soundName = sfx::none});
    onTap("autoBtn", [this] { strengthen(Mode::Automatic); }, {.soundName = sfx::none});
    nameForGuide("equip_qianghua_once_btn", "qianghuaBtn");
    nameForGuide("equip_qianghua_close_btn", "closeBtn");
    showLevel(shownLevel_);
    // Runs after the constructor has returned, through the same path as a tap on the button.
    if (options.startsAutoStrengthening) runAfter(0, [this] { strengthen(Mode::Automatic); });
}

// Used when a reply was lost: takes over the refetched piece, if it is still there, and jumps to
// its level without any blows.
void StrengthenEquipmentPopup::refresh() {
    if (const CheckedPointer<const OwnedItem> current = player().equipment().find(piece_.instanceId)) piece_ = *current;
    showLevel(piece_.level);
}

void StrengthenEquipmentPopup::showLevel(int level) {
    // Has to be worked out before `shownLevel_` changes, otherwise no rise would ever be seen.
    const bool hasGrown = level > shownLevel_, isMaxLevel = level >= maxStrengthenLevel();
    shownLevel_ = level;
    auto& changes = ui.get<ChangeView>("changes");
    List<PropertyChange> changeList = nextLevelChanges(piece_, level);
    // The level is put in front as a row of its own, with 0 in place of a property id and its name
    // given as text.
    changeList.insert(changeList.begin(), {double(level), double(level + 1), 0, tr("@LevelInfo")});
    // At the highest level nothing follows, so each row, the level included, shows the same value
    // on both sides. At a limit of 50, the first row reads 50 to 50.
    if (isMaxLevel)
        for (PropertyChange& change : changeList) change.after = change.before;
    if (hasGrown)
        changes.animateToNextPreview(std::move(changeList));
    else
        changes.showPreview(std::move(changeList));
    ui.setText("limitLabel", tr("@StrengthenLimit", maxStrengthenLevel()));
    const List<ItemCost> costs = {{Item::fromItemTable(ItemCost::silverId), strengthenCostSilver(piece_, level)}};
    // An empty list at the highest level, where there is no further step to pay for.
    ui.get<CostView>("costs").setCosts(isMaxLevel ? List<ItemCost>() : costs);
    ui["qianghuaBtn"].setGreyscale(isMaxLevel);
    refreshAutoStrengthenButton(ui, piece_, level);
}

void StrengthenEquipmentPopup::strengthen(Mode mode) {
    // Both conditions use the real level of the piece. While the buttons can be tapped it is also
    // the shown one, as playBlowsFrom() brings them together before it lifts the block.
    const List<Condition> conditions{{piece_.level < maxStrengthenLevel(), maxLevelText(piece_)},
                                     Price{Currency::Silver, strengthenCostSilver(piece_, piece_.level)}};
    // The piece is captured by value, as it was when the request was made, so this step needs
    // nothing from the popup.
    const auto updateModels = [piece = piece_](const Json& reply) {
        applyStrengthening(piece, reply["2"].toInt(), reply["4"]);
    };
    const auto then = [this](const Json& reply) {
        // Needs `updateModels` to have run already, since the new level is read from the player's
        // equipment. `shownLevel_` keeps the old value as the starting point for the blows.
        if (const CheckedPointer<const OwnedItem> current = player().equipment().find(piece_.instanceId))
            piece_ = *current;
        // The block lasts as long as this member holds it; playBlowsFrom() resets it at the end.
        strengthenButtonsBlock_ = blockInput({&ui.get<Button>("qianghuaBtn"), &ui.get<Button>("autoBtn")});
        playBlowsFrom(reply["1"], 0);
    };
    const auto onLostReply = [this] { refetchOutdatedItems(*this, {ItemKind::Equipment}, [this] { refresh(); }); };
    confirmLargeCostAndSend(*this, conditions, request::strengthenEquipment,
                            {{"id", piece_.instanceId}, {"auto", int(mode)}},
                            {.updateModels = updateModels, .then = then, .onLostReply = onLostReply});
}

void StrengthenEquipmentPopup::playBlowsFrom(const Json& blows, int firstBlowIndex) {
    // Reached after the last blow, or immediately if the list is empty. The real level is shown in
    // any case, even if the levels of the blows do not add up to it.
    if (firstBlowIndex >= int(blows.listSize())) {
        showLevel(piece_.level);
        strengthenButtonsBlock_.reset();
        return;
    }
    // Keeps an odd entry within range: -1 counts as 0 levels and 1200 as 999.
    const int levels = std::clamp(blows[firstBlowIndex]["lv"].toInt(), 0, maxLevelsPerBlow);
    // The first blow has speed 1, the third 1.5, and the ninth and later ones 3.
    const float speed = std::min(maxSpeed, 1 + speedUpPerBlow * float(firstBlowIndex));
    // The gain appears at the moment the effect reports its "effect" event, not at its end; the
    // end starts the next blow. `blows` is captured by copy, as it must outlive this call.
    playEffectOnce(*this, ui["card"], "chuizi",
                   {.zOrder = 1,
                    .speedFactor = speed,
                    .onFinishedOrStopped = [=, this] { playBlowsFrom(blows, firstBlowIndex + 1); },
                    .eventHandlers = {{"effect", [=, this] { animateGainedLevels(levels); }}}});
}

// Shakes the card and lets the gained values rise from it.
void StrengthenEquipmentPopup::animateGainedLevels(int levelsGained) {
    Node& card = ui["card"];
    // An ordinary blow brings one level; more than one gets an extra line at the top.
    const bool isCritical = levelsGained > 1;
    runAction(card, shake(shakeStrength));
    audio().play("u_qianghua");
    audio().play("u_qianghuachenggong");
    playEffectOnce(*this, card, "zhuangbeiqianghua");

    List<std::pair<std::string, TextStyle>> texts;
    if (isCritical)
        texts.push_back({tr("@CriticalTimes", levelsGained),
                         {.fontSize = 46, .color = rgb(0xffd24f), .outlineColor = rgb(0x7a1408), .outlineWidth = 4}});
    // Takes the gain of one level at the level still on show and multiplies it: 5 per level and 4
    // levels give 20. showLevel() must therefore stay at the end.
    for (const PropertyChange& change : nextLevelChanges(piece_, shownLevel_))
        texts.push_back({propertyText(change.propertyId, (change.after - change.before) * levelsGained),
                         {.fontSize = 28, .color = rgb(0x8dff9a), .outlineColor = {0, 0, 0, 255}, .outlineWidth = 3}});
    // Clears what is left of the previous blow, so that texts of two blows do not overlap when the
    // hammer gets fast. Texts that are already gone are skipped.
    for (const WeakRef<Node>& textNode : std::exchange(risingTexts_, {}))
        if (textNode) textNode->destroy();
    float top = card.size().height * 0.62f;
    for (const auto& [text, style] : texts) {
        Text& textNode = card.makeChild<Text>(text, style);
        risingTexts_.emplace_back(textNode);
        textNode.place({.offset = Point{card.size().width / 2, top}, .anchor = Point{0.5f, 0.5f}, .zOrder = 3});
        textNode.setScale(0.4f);
        // The next text sits lower by the font size plus 10: 56 below the critical line, 38 below
        // a property.
        top -= style.fontSize + 10;
        runAction(textNode,
                  sequence(scaleTo(0.15, 1, Easing::Back), wait(0.35),
                           together(moveBy(0.7, {0, 80}, Easing::In), fadeTo(0.7, 0, Easing::In)), destroySelf()));
    }
    // Only the shown level moves, for example from 20 to 23 after a blow of 3. With 0 levels the
    // same values are shown again without animation.
    showLevel(shownLevel_ + levelsGained);
}
