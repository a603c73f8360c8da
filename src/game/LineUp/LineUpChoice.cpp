/*
 * Offers the heroes or items that fit a slot of the line-up and has the server place the chosen
 * one. chooseAndPlaceInLineUp() opens an ItemChoiceScene whose list comes from
 * itemsFittingLineUpSlot(), filtered by canPlace(). A choice passes through confirmPlacement(),
 * which may refuse or ask first, to sendPlacement(), which sends it and closes the scene. The
 * caller hears true after a placement and false if the player goes back. The line-ups and owned
 * items are read afresh at each step, since they can change while the scene is open.
 */
#include "game/LineUp/LineUpChoice.h"

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Equip/Costumes.h"
#include "game/LineUp/ItemChoiceScene.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "net/requests/LineUp.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ItemKind;

// Just numbers are stored, and the hero is looked up on each call, so a target can be kept in
// callbacks while the line-up changes. hero() is null for a slot without a hero, and wornItems()
// is empty then.
struct TargetSlot {
    ItemKind kind;
    int lineUpSlot, slotOnHero;
    CheckedPointer<const LineUpHero> hero() const { return ownLineUp().heroAt(lineUpSlot); }
    List<WornItem> wornItems() const { return hero() ? hero()->wornItemsOf(kind) : List<WornItem>(); }
};

// Each card can be in the line-up or the support line-up only once.
bool isCardInUse(const OwnedItem& hero, int lineUpSlot) {
    // The target slot itself is exempt, so that another copy can replace the hero standing there.
    // If card 7 is in slot 2, a second copy of it may go to slot 2 but not to slot 3.
    for (const LineUpHero& fighter : ownLineUp().heroes())
        if (fighter.id == hero.id && fighter.lineUpSlotNumber != lineUpSlot) return true;
    return supportLineUp().slotOfHero(hero.id);
}

bool wearsSameSpiritKind(const TargetSlot& target, const Item& spirit) {
    return std::ranges::any_of(target.wornItems(), [&](const WornItem& wornItem) {
        // The spirit in the target slot does not count, because the new one takes its place.
        return wornItem.wornOrFittingSlotNumber != target.slotOnHero && spiritKind(wornItem) == spiritKind(spirit);
    });
}

// Heroes must be free themselves, and their card must be free too. Costumes need neither a hero
// nor a slot check, as they go to the player's character. Everything else needs a hero in the
// target slot.
bool canPlace(const TargetSlot& target, const OwnedItem& item) {
    const CheckedPointer<const LineUpHero> hero = target.hero();
    if (target.kind == Hero)
        return item.lineUpSlotNumber == 0 && item.record["supportPos"].toInt() == 0 &&
               !isCardInUse(item, target.lineUpSlot);
    if (target.kind == Costume) return item.lineUpSlotNumber == 0 && !hasExpired(item);
    // Items worn by this hero are left out, but those of other heroes stay in the list;
    // confirmPlacement() asks about most of them.
    if (!hero || item.lineUpSlotNumber == target.lineUpSlot) return false;
    const auto isSameManual = [&](const WornItem& wornItem) { return wornItem.id == item.id; };
    // A hero cannot wear two copies of the same manual, not even by swapping one for the other.
    return fitsSlot(item, target.slotOnHero) &&
           (target.kind != Manual || std::ranges::none_of(target.wornItems(), isSameManual));
}

// The server may have placed the item although its reply was lost.
bool hasMoved(const OwnedItem& item) {
    // `item` is a copy from when the list was drawn, so its slot is the old one. If it was 0 and
    // is now 3, the item has moved. If both are equal, or the item is gone, it has not.
    const CheckedPointer<const OwnedItem> ownedItem = player().ownedItems(item.kind)->find(item.instanceId);
    return ownedItem && ownedItem->lineUpSlotNumber > 0 && ownedItem->lineUpSlotNumber != item.lineUpSlotNumber;
}

void sendPlacement(ItemChoiceScene& scene, const TargetSlot& target, const OwnedItem& item,
                   std::function<void(bool)> onClosed) {
    const auto onPlaced = [&scene, item, onClosed](bool isPlaced) {
        // After a real failure the scene stays open with a fresh list, so that the player can
        // choose again. Otherwise it closes without its own callback, which would report false
        // before the true below.
        if (!isPlaced && !hasMoved(item)) return scene.refresh();
        scene.closeWithoutCallback();
        if (onClosed) onClosed(true);
    };
    if (target.kind == Costume) return ownLineUp().changePlayerCostume(scene, item.instanceId, onPlaced);
    List<Json::Entry> values{{"id", item.instanceId}};
    // Slot 0 means adding a hero, and the position is left out. With line-up slot 2 and slot 3 on
    // the hero, a book sends pos 2 and subpos 3, while a pet sends just pos 2.
    if (target.lineUpSlot > 0) values.push_back({"pos", target.lineUpSlot});
    const RequestType* request = &request::wearItem;
    if (target.kind == Hero)
        request = &request::placeHero;
    else if (target.kind == Pet)
        request = &request::wearPet;
    else
        values.push_back({"subpos", target.slotOnHero});
    // This stands apart from the chain above, because spirits need the `subpos` of its last branch
    // as well as a request of their own.
    if (target.kind == Spirit) request = &request::wearSpirit;
    ownLineUp().sendChange(scene, *request, std::move(values), onPlaced);
}

// The player is asked before another hero loses an item. Pets change their owner without a question.
void confirmPlacement(ItemChoiceScene& scene, const TargetSlot& target, const OwnedItem& item,
                      const std::function<void(bool)>& onClosed) {
    // The list still offers spirits of a kind the hero already wears, since canPlace() does not
    // check for that. They are refused here with a reason.
    if (target.kind == Spirit && wearsSameSpiritKind(target, item)) return showToast(tr("@ExistTypeMaki"));
    const bool needsConfirmation = item.wearerCardId > 0 && (target.kind == Equipment || target.kind == Book ||
                                                             target.kind == Manual || target.kind == Spirit);
    if (!needsConfirmation) return sendPlacement(scene, target, item, onClosed);
    const std::string question = target.kind == Spirit ? "@ReplaceMaki" : "@IsReplace";
    // The popup may be answered after the scene is gone, and the handler holds a reference to it;
    // onlyWhileAlive() guards against that. The target and item are copied for the same reason.
    openPopup<QuestionPopup>({.text = tr(question, Item::hero(item.wearerCardId).name(), item.name()),
                              .onConfirmed = scene.onlyWhileAlive(
                                  [&scene, target, item, onClosed] { sendPlacement(scene, target, item, onClosed); })});
}

std::string choiceTitle(ItemKind kind) {
    // A new item kind needs an entry here before it can be chosen, because the search result is
    // dereferenced directly.
    constexpr std::pair<ItemKind, const char*> titles[] = {
        {Hero, "@SelectHero1"}, {Equipment, "@SelectEquip"}, {Book, "@SelectBook"},      {Spirit, "@SelectSpirit"},
        {Pet, "@SelectPet"},    {Manual, "@choseCheats"},    {Costume, "@SelectFashion"}};
    return tr(std::ranges::find(titles, kind, &std::pair<ItemKind, const char*>::first)->second);
}

// Spirits and costumes get an empty key, for which ItemChoiceScene names no button.
std::string guideKeyFor(ItemKind kind) {
    if (kind == Hero || kind == Pet) return "zhenrong_btn_xuanzexiake_shangzhen";
    return kind == Book ? "zhuangbei_wuxue_btn" : kind == Equipment || kind == Manual ? "equip_list_equipon_btn" : "";
}

}  // namespace

List<OwnedItem> itemsFittingLineUpSlot(ItemKind kind, int lineUpSlotNumber, int slotNumberOnHero) {
    List<OwnedItem> choices;
    for (const OwnedItem& item : player().ownedItems(kind)->all())
        if (canPlace({kind, lineUpSlotNumber, slotNumberOnHero}, item)) choices.push_back(item);
    return sortedByPriority(std::move(choices), kind == Hero ? FatePriority::Ignored : FatePriority::Counted);
}

void chooseAndPlaceInLineUp(const Node& opener, ItemKind kind, int lineUpSlotNumberOrZeroToAdd, int slotNumberOnHero,
                            std::function<void(bool)> onClosed) {
    // The callbacks below outlive this call, so they capture the target, the numbers and onClosed
    // by value. The list function runs again on each refresh and leaves out what no longer fits.
    const TargetSlot target{kind, lineUpSlotNumberOrZeroToAdd, slotNumberOnHero};
    scenes().push(
        opener,
        std::make_unique<ItemChoiceScene>(ItemChoiceScene::Options{
            .kind = kind,
            .title = choiceTitle(kind),
            .rowButtonTitle = tr(kind == Hero || kind == Pet ? "@GoFight" : "@Equit1"),
            .items = [=] { return itemsFittingLineUpSlot(kind, lineUpSlotNumberOrZeroToAdd, slotNumberOnHero); },
            .onChoose = [target, onClosed](ItemChoiceScene& scene,
                                           const OwnedItem& item) { confirmPlacement(scene, target, item, onClosed); },
            .firstRowGuideKey = guideKeyFor(kind),
            .onClosedWithoutChoice =
                [onClosed] {
                    // Callers may leave out onClosed, and calling an empty std::function would
                    // throw.
                    if (onClosed) onClosed(false);
                }}));
}
