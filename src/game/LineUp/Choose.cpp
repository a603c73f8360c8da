/*
 * Lets the player pick an owned item for a place in the line-up. lineUpChoices() filters the items
 * with fits() and sorts them, and openLineUpChoice() shows them in a ChooseScene. A choice passes
 * through choose(), which may refuse it or ask first, to put(), which sends the change. The scene
 * closes with `true` once the item is placed; leaving without a choice reports `false`. An Aim is
 * copied through all these steps and says what is being filled.
 */
#include "game/LineUp/Choose.h"

#include "data/ItemOrder.h"
#include "data/Pets.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Equip/CostumeMaterials.h"
#include "game/LineUp/ChooseScene.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "net/requests/LineUp.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ItemKind;

// What is being filled: the kind of item, the hero's place in the line-up and the slot on that
// hero. The hero is looked up on each call, so an Aim kept in a callback sees the line-up as it is
// by then.
struct Aim {
    ItemKind kind;
    int place, slot;
    CheckedPointer<const LineUpHero> hero() const { return ownLineUp().heroAt(place); }
    List<WornItem> worn() const { return hero() ? hero()->wornItem(kind) : List<WornItem>(); }
};

// Each card can be in the line-up or the support line-up only once.
bool isTaken(const OwnedItem& hero, int place) {
    // The card in the place to be filled does not count, as it makes room: for place 3, the same
    // card in slot 3 is no obstacle, but in slot 5 it is.
    for (const LineUpHero& fighter : ownLineUp().heroes())
        if (fighter.id == hero.id && fighter.lineUpSlot != place) return true;
    return supportLineUp().slotOfHero(hero.id);
}

// Tells whether the hero wears a spirit of the same kind in another slot. The one in the slot
// itself is left out because it gets replaced.
bool hasSort(const Aim& aim, const Item& spirit) {
    return std::ranges::any_of(aim.worn(), [&](const WornItem& worn) {
        return worn.equipmentSlot != aim.slot && spiritKind(worn) == spiritKind(spirit);
    });
}

bool fits(const Aim& aim, const OwnedItem& thing) {
    const CheckedPointer<const LineUpHero> hero = aim.hero();
    if (aim.kind == Hero)
        return thing.lineUpSlot == 0 && thing.record["supportPos"].toInt() == 0 && !isTaken(thing, aim.place);
    // Decided before the check for a hero, so costumes are offered for an empty place, too.
    if (aim.kind == Costume) return thing.lineUpSlot == 0 && !hasExpired(thing);
    // Items worn by heroes in other places stay in the list; choose() deals with their wearers.
    if (!hero || thing.lineUpSlot == aim.place) return false;
    if (aim.kind == Equipment || aim.kind == Book) return thing.equipmentSlot == aim.slot;
    // The other spirits can only be fed to these.
    if (aim.kind == Spirit) return thing.row()["arr_nature"].size() > 0;
    if (aim.kind == Pet) return !isPetFood(thing);
    // Compares `id` and not `instanceId`, so a second copy of a manual that the hero already wears
    // is not offered.
    const bool has = std::ranges::any_of(aim.worn(), [&](const WornItem& worn) { return worn.id == thing.id; });
    return thing.row()["type"].toInt() == manualTypeOfSlot(aim.slot) && !has;
}

// The server may have placed the item although its reply was lost.
bool hasMoved(const OwnedItem& thing) {
    // Compares the item as it is now with `thing`, the copy from before the request. A change of
    // slot from 0 to 3 counts as moved, from 3 to 3 does not.
    const CheckedPointer<const OwnedItem> now = player().ownedItems(thing.kind)->find(thing.instanceId);
    return now && now->lineUpSlot > 0 && now->lineUpSlot != thing.lineUpSlot;
}

void put(ChooseScene& scene, const Aim& aim, const OwnedItem& thing, std::function<void(bool)> done) {
    // Holds `thing` by value, since hasMoved() needs its old slot. If the change failed and the
    // item has not moved, the scene stays open for another try.
    const auto over = [&scene, thing, done](bool chosen) {
        if (!chosen && !hasMoved(thing)) return scene.refresh();
        scene.close();
        if (done) done(true);
    };
    if (aim.kind == Costume) return ownLineUp().wearCostume(scene, thing.instanceId, over);
    List<Json::Entry> values{{"id", thing.instanceId}};
    if (aim.place > 0) values.push_back({"pos", aim.place});
    const RequestType* request = &request::wearItem;
    if (aim.kind == Hero)
        request = &request::placeHero;
    else if (aim.kind == Pet)
        request = &request::wearPet;
    else
        values.push_back({"subpos", aim.slot});
    // Set only after the branches above, so that a spirit gets its `subpos` like equipment but
    // goes out with its own request.
    if (aim.kind == Spirit) request = &request::wearSpirit;
    ownLineUp().sendChange(scene, *request, std::move(values), over);
}

// The player is asked before another hero loses an item. Pets change their owner without a question.
void choose(ChooseScene& scene, const Aim& aim, const OwnedItem& thing, const std::function<void(bool)>& done) {
    // Checked here and not in fits(), so that such spirits stay in the list and the player learns
    // the reason.
    if (aim.kind == Spirit && hasSort(aim, thing)) return showToast(tr("@ExistTypeMaki"));
    const bool asks = thing.wearerCardId > 0 &&
                      (aim.kind == Equipment || aim.kind == Book || aim.kind == Manual || aim.kind == Spirit);
    if (!asks) return put(scene, aim, thing, done);
    const std::string question = aim.kind == Spirit ? "@ReplaceMaki" : "@IsReplace";
    openPopup<QuestionPopup>(
        {.text = tr(question, Item::hero(thing.wearerCardId).name(), thing.name()),
         .onConfirmed = scene.onlyWhileAlive([&scene, aim, thing, done] { put(scene, aim, thing, done); })});
}

std::string titleFor(ItemKind kind) {
    constexpr std::pair<ItemKind, const char*> titles[] = {
        {Hero, "@SelectHero1"}, {Equipment, "@SelectEquip"}, {Book, "@SelectBook"},      {Spirit, "@SelectSpirit"},
        {Pet, "@SelectPet"},    {Manual, "@choseCheats"},    {Costume, "@SelectFashion"}};
    // The kind must be in the table, as the result of the search is used unchecked. A new kind
    // needs a title here.
    return tr(std::ranges::find(titles, kind, &std::pair<ItemKind, const char*>::first)->second);
}

std::string guideFor(ItemKind kind) {
    if (kind == Hero || kind == Pet) return "zhenrong_btn_xuanzexiake_shangzhen";
    return kind == Book ? "zhuangbei_wuxue_btn" : kind == Equipment || kind == Manual ? "equip_list_equipon_btn" : "";
}

}  // namespace

List<OwnedItem> lineUpChoices(ItemKind kind, int lineUpSlot, int equipmentSlot) {
    List<OwnedItem> all;
    for (const OwnedItem& thing : player().ownedItems(kind)->all())
        if (fits({kind, lineUpSlot, equipmentSlot}, thing)) all.push_back(thing);
    // Fates count in the order of everything but heroes.
    return sortedBestFirst(std::move(all), kind == Hero ? FateWeight::Ignored : FateWeight::Counted);
}

void openLineUpChoice(const Node& below, ItemKind kind, int lineUpSlot, int equipmentSlot,
                      std::function<void(bool)> onClosed) {
    const Aim aim{kind, lineUpSlot, equipmentSlot};
    // The scene gets a function for its items, not a list, so each call filters what the player
    // owns at that moment.
    scenes().push(below,
                  std::make_unique<ChooseScene>(ChooseScene::Options{
                      .kind = kind,
                      .title = titleFor(kind),
                      .buttonTitle = tr(kind == Hero || kind == Pet ? "@GoFight" : "@Equit1"),
                      .items = [=] { return lineUpChoices(kind, lineUpSlot, equipmentSlot); },
                      .onChoose = [aim, onClosed](ChooseScene& scene,
                                                  const OwnedItem& thing) { choose(scene, aim, thing, onClosed); },
                      .guideKey = guideFor(kind),
                      .onClosedWithoutChoice =
                          [onClosed] {
                              // The caller may pass no callback; put() checks for that as well.
                              if (onClosed) onClosed(false);
                          }}));
}
