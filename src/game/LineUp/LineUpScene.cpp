/*
 * Connects the display of the player's own line-up with the popups, choosers and requests that
 * change it. LineUpView draws the heads, figures and item slots and remembers which hero and page
 * are on show, while the scene hands it callbacks that read the player's data and react to taps.
 * Popups that change something typically lead back to refetch(), which redraws what is known, asks
 * for outdated data and redraws after each reply. The view calls back during its own construction,
 * when view_ is still null. Line-up slots count from 1, and 0 stands for no slot.
 */
#include "game/LineUp/LineUpScene.h"

#include <set>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Equip/CostumeInfoPopup.h"
#include "game/Equip/EquipmentInfoPopup.h"
#include "game/Equip/MasteryPopup.h"
#include "game/Hero/HeroPopup.h"
#include "game/LineUp/FormationPopup.h"
#include "game/LineUp/LineUpChoice.h"
#include "game/LineUp/SupportSlotsScene.h"
#include "game/Manual/ManualInfoPopup.h"
#include "game/Owned/Growth.h"
#include "game/Pet/PetPopup.h"
#include "game/Pet/PetSkillPopup.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "game/Skill/BookInfoPopup.h"
#include "game/Spirit/SpiritGrowth.h"
#include "net/requests/LineUp.h"
#include "ui/FeatureLock.h"
#include "ui/Toast.h"

namespace {

using enum ItemKind;
using enum Feature;

// The kinds whose item lists refetch() asks for along with the line-up. Costumes are not among
// them.
constexpr std::initializer_list<ItemKind> wornItemKinds = {Hero, Equipment, Book, Spirit, Pet, Manual};

// Links number the pages from 1. The fourth, the support line-up, has its own screen, so equipment is shown instead.
constexpr LineUpView::Page pagesByLinkNumber[] = {LineUpView::Equipment, LineUpView::Spirits, LineUpView::Pet,
                                                  LineUpView::Equipment, LineUpView::Manuals};

// A missing type counts as 1, and other numbers are clamped to the ends of the table, so a link
// cannot index past it. Type 3 reads element 2, the pet page, while 0 gives equipment and 9 gives
// manuals.
LineUpView::Page pageOf(const Json& location) {
    return pagesByLinkNumber[std::clamp(location["type"].toInt(1), 1, int(std::size(pagesByLinkNumber))) - 1];
}

// Pairs each instance with its slot, so two items that merely trade places also count as a change.
// equipBestItemsOfPage() compares the sets from before and after its request.
std::set<std::pair<int, InstanceId>> wornItemIds(const LineUpHero& hero) {
    std::set<std::pair<int, InstanceId>> ids;
    for (const WornItem& wornItem : hero.wornItems) ids.emplace(wornItem.wornOrFittingSlotNumber, wornItem.instanceId);
    return ids;
}

}  // namespace

LineUpScene::LineUpScene(LineUpView::Page page, int lineUpSlotNumber) : BaseScene({.contentLayout = "lineup/line_up"}) {
    Node& container = ui["viewPlace"];
    // The view gets functions instead of data, because a reply may change the line-up, the level
    // or the item lists at any time. Each redraw then reads the current state.
    LineUpView::Options options{
        .lineUp = []() -> const LineUp& { return ownLineUp(); },
        .ownerLevel = [] { return player().level(); },
        .heads = [this] { return lineUpAndSupportHeads(); },
        .hasUnwornItemFor = [](const LineUpHero& hero, ItemKind kind,
                               int slot) { return ownLineUp().hasUnwornItemFor(hero, kind, slot); },
        .findOwnedItem = [](const WornItem& worn) { return player().ownedItems(worn.kind)->find(worn.instanceId); },
        .hasGuideTargets = true,
        .checkPage =
            [](LineUpView::Page newPage) {
                // Just the pet and manual pages depend on a feature; equipment and spirits pass
                // without a call to checkAccess(). A false result makes the view refuse the tab.
                return newPage == LineUpView::Pet ? checkAccess(Pets)
                                                  : newPage != LineUpView::Manuals || checkAccess(Manuals);
            },
        .onSlotTap = [this](const LineUpHero& hero,
                            const LineUpView::ItemSlot& slot) { handleItemSlotTap(hero, slot); },
        .onFigureTap = [this](const LineUpHero& hero, LineUpView::Page shownPage) { handleFigureTap(hero, shownPage); },
        .onEmptyHeadTap = [this](const LineUpView::HeadListEntry& head) { handleEmptyHeadTap(head); },
        .onEmptyFigureTap = [this] { chooseHeroToAdd(); },
        .onHeroOrPageRedrawn = [this] { refreshActionButtons(); },
    };
    // Without this callback the view leaves out the costume slot altogether instead of showing an
    // empty one.
    if (!player().isInStoreReview()) options.firstHeroCostume = [] { return player().costumes().inSlot(1); };
    // The container owns the view and view_ merely points at it. The pointer is set once the
    // view's constructor has finished, so the feature locks below, which reach into the view's own
    // layout, have to come later.
    view_ =
        &container.addChild(std::make_unique<LineUpView>(container.size(), std::move(options), page, lineUpSlotNumber),
                            {.parentAnchor = Point{0.5f, 0.5f}});
    onTap("changeHeroBtn", [this] { chooseOtherHeroOrPet(); });
    onTap("quickEquipBtn", [this] { equipBestItemsOfPage(); });
    onTap("heroSettingBtn", [this] { openOwnFormation(*this, [this] { refetch(); }); });
    onTap("btn_culian", [this] { openTemperingScene(); });
    onTap("qianghua_btn", [this] { openMasteryPopup(); });
    onTap("tujianBtn", [] { navigator().goToScreen(ScreenId::ManualCollectionScreen); });
    updateFeatureLock(view_->ui["btn_pet"], Pets);
    updateFeatureLock(view_->ui["btn_cheats"], Manuals);
    nameForGuide("quickEquipBtn", "quickEquipBtn");
    // A late reply may also improve an item.
    onNotice(growthNotice, [this] { refetch(); });
    // Makes up for the call from the view's constructor, which returned early because view_ was
    // not set yet.
    refreshActionButtons();
}

// The first match in the table wins, so equipment is reported as 1 and not as 4, while manuals are
// found at index 4 and give 5. If an empty slot is on show, pos names the hero that was shown
// before it.
Json LineUpScene::locationInScreen() const {
    const auto page = std::ranges::find(pagesByLinkNumber, view_->shownPage());
    return Json::object({{"type", int(page - pagesByLinkNumber) + 1}, {"pos", view_->lastShownHeroSlotNumber()}});
}

// Both fields are optional, and a missing one leaves its part of the view as it is. A slot beyond
// the last hero is brought back into range by the view's refresh().
void LineUpScene::goToLocationInScreen(const Json& pageAndSlot) {
    if (pageAndSlot.has("type")) view_->openPage(pageOf(pageAndSlot));
    if (pageAndSlot.has("pos")) view_->showHeroInSlot(pageAndSlot["pos"].toInt());
}

// Heroes may have been improved on other screens, so the line-up is always fetched. Meanwhile the last known one is
// shown.
void LineUpScene::onEnterActiveScene() {
    // This has to precede refetch(), which requests nothing but what counts as outdated.
    ownLineUp().markOutdated();
    refetch();
}

void LineUpScene::refetch() {
    view_->refresh();
    List<Request> requests = ownLineUp().outdatedLineUpAndItemRequests(wornItemKinds);
    for (Request& request : requests) {
        // Replies arrive one by one, so each of them redraws the view with whatever is known by
        // then.
        request.handlers.then = [this](const Json&) { view_->refresh(); };
        request.handlers.isBackground = true;
    }
    sendAll(*this, std::move(requests));
}

// Lists the open slots and the next locked one. Once all slots of the line-up are open, the support slots follow.
List<LineUpView::HeadListEntry> LineUpScene::lineUpAndSupportHeads() const {
    using Head = LineUpView::HeadListEntry;
    List<Head> heads;
    const int level = player().level(), heroCount = int(ownLineUp().heroes().size()),
              openSlots = openSlotCount(LineUpSlots, level);
    // Heroes are listed even beyond the open slots. With four open slots and three heroes this
    // gives three hero heads and an empty one for slot 4.
    for (int slot = 1; slot <= std::max(openSlots, heroCount); ++slot)
        heads.push_back({slot <= heroCount ? Head::Hero : Head::Empty, slot, 0});
    // The level lookup counts slots from 0, so openSlots is the index of the first locked slot:
    // with four open slots, index 4 belongs to slot 5. A result of 0 means that there is no
    // further slot.
    if (const int nextUnlockLevel = unlockLevelIfSlotExists(LineUpSlots, openSlots)) {
        heads.push_back({Head::LockedByLevel, openSlots + 1, nextUnlockLevel});
        return heads;
    }
    for (int slot = 0; unlockLevelIfSlotExists(SupporterSlots, slot) > 0; ++slot) {
        const int unlockLevel = unlockLevelIfSlotExists(SupporterSlots, slot);
        const Head::Kind kind =
            supportLineUp().slot(slot + 1).isOpen ? Head::OpenSupportSlot : Head::BuyableSupportSlot;
        // The level lock takes precedence over being open or buyable. The index is again from 0,
        // but heads and supportLineUp() number the support slots from 1.
        heads.push_back({unlockLevel > level ? Head::LockedByLevel : kind, slot + 1, unlockLevel});
    }
    return heads;
}

// Heads with a hero do not get here, because the view handles them itself. What remains after the
// two tests are the support slots, open or buyable.
void LineUpScene::handleEmptyHeadTap(const LineUpView::HeadListEntry& head) {
    if (head.kind == LineUpView::HeadListEntry::Empty) return view_->showEmptySlot(head.lineUpOrSupportSlotNumber);
    if (head.kind == LineUpView::HeadListEntry::LockedByLevel) return showToast(tr("@LevelOpen", head.unlockLevel));
    scenes().push(*this, std::make_unique<SupportSlotsScene>(head.lineUpOrSupportSlotNumber));
}

void LineUpScene::handleItemSlotTap(const LineUpHero& hero, const LineUpView::ItemSlot& slot) {
    const int lineUpSlot = hero.lineUpSlotNumber, slotOnHero = slot.slotNumberOnHero;
    if (slot.kind == PetSkill) {
        // A skill slot exists only while the hero wears a pet, which is why the pet is
        // dereferenced without a test. Slots of unlearned skills have no item and do nothing.
        if (slot.wornItem)
            open<PetSkillPopup>({.pet = *hero.wornItem(Pet, LineUp::Pet), .skillId = slot.wornItem->id})
                .setCloseHandler([this] { refetch(); });
        return;
    }
    if (slot.kind == Costume && !checkAccess(Costumes)) return;
    // Captures copies of the slot and its numbers, not the hero, because the popup may call this
    // long after the tap, when the line-up has been replaced.
    const auto replaceItem = [=, this] { chooseAndPlaceInLineUp(*this, slot.kind, lineUpSlot, slotOnHero); };
    if (!slot.wornItem) {
        // An empty costume list can also mean that it has not arrived yet, which calls for a
        // different message.
        if (slot.kind == Costume && player().costumes().all().empty())
            return showToast(tr(player().costumes().isOutdated() ? "@DataInRequest" : "@fashionNoChange"));
        return replaceItem();
    }
    // The item list may lack an item that the line-up already mentions; then the worn item itself
    // has to do. The result is a copy, so the slot numbers set below do not alter the player's
    // list.
    const CheckedPointer<const OwnedItem> ownedItem = player().ownedItems(slot.kind)->find(slot.wornItem->instanceId);
    OwnedItem item = ownedItem ? *ownedItem : *slot.wornItem;
    // The line-up is more recent than the list of items.
    item.lineUpSlotNumber = lineUpSlot;
    item.wornOrFittingSlotNumber = slotOnHero;
    const auto onChanged = [this] { refetch(); };
    if (slot.kind == Equipment)
        return void(open<EquipmentInfoPopup>(
            {.piece = item, .wearer = hero, .onReplace = replaceItem, .onChanged = onChanged}));
    if (slot.kind == Book)
        return void(open<BookInfoPopup>({.book = item, .onReplace = replaceItem, .onChanged = onChanged}));
    if (slot.kind == Manual)
        return void(open<ManualInfoPopup>({.manual = item, .onReplace = replaceItem, .onChanged = onChanged}));
    if (slot.kind == Costume)
        return void(open<CostumeInfoPopup>({.costume = item, .onReplace = replaceItem, .onChanged = onChanged}));
    openOwnSpiritInfo(*this, item, replaceItem);
}

void LineUpScene::handleFigureTap(const LineUpHero& hero, LineUpView::Page page) {
    if (page != LineUpView::Pet) {
        // The hero in the first slot cannot be replaced, so the popup gets an empty handler for
        // it. refreshActionButtons() hides the change button by the same rule.
        const std::function<void()> onReplace =
            hero.lineUpSlotNumber > 1 ? onlyWhileAlive([this] { chooseOtherHeroOrPet(); }) : Handler();
        open<HeroPopup>(
            {.heroInstanceId = hero.instanceId, .onReplace = onReplace, .openedFrom = HeroDetailsOrigin::LineUp})
            .setCloseHandler([this] { refetch(); });
        return;
    }
    const CheckedPointer<const WornItem> pet = hero.wornItem(Pet, LineUp::Pet);
    if (!pet) return chooseOtherHeroOrPet();
    open<PetPopup>({.petInstanceId = pet->instanceId, .onReplace = [this] { chooseOtherHeroOrPet(); }})
        .setCloseHandler([this] { refetch(); });
}

void LineUpScene::refreshActionButtons() {
    // The view already calls this from its constructor.
    if (!view_) return;
    const CheckedPointer<const LineUpHero> hero = view_->shownHero();
    const LineUpView::Page page = view_->shownPage();
    // Pets can be exchanged for every hero, but heroes only from slot 2 on.
    ui.setVisible("changeHeroBtn", hero && (page == LineUpView::Pet || hero->lineUpSlotNumber > 1));
    ui.setText("changeHeroBtn", tr(page == LineUpView::Pet ? "@ReplacePet" : "@ReplaceHero"));
    ui.setVisible("quickEquipBtn", hero);
    ui.setVisible("temperOrBook", page == LineUpView::Equipment || page == LineUpView::Manuals);
    ui.setVisible("btn_culian", page == LineUpView::Equipment);
    ui.setVisible("qianghua_btn", page == LineUpView::Equipment);
    updateFeatureLock(ui["btn_culian"], Tempering);
    updateFeatureLock(ui["qianghua_btn"], Masteries);
    ui.setVisible("tujianBtn", page == LineUpView::Manuals);
}

void LineUpScene::chooseHeroToAdd() {
    chooseAndPlaceInLineUp(*this, Hero, 0, 0, onlyWhileAlive([this](bool chosen) {
        // The count is taken after the choice rather than before it, so that it includes the new
        // hero, who is expected in the last slot.
        if (chosen) view_->showHeroInSlot(int(ownLineUp().heroes().size()));
    }));
}

void LineUpScene::chooseOtherHeroOrPet() {
    if (const CheckedPointer<const LineUpHero> hero = view_->shownHero())
        chooseAndPlaceInLineUp(*this, view_->shownPage() == LineUpView::Pet ? Pet : Hero, hero->lineUpSlotNumber,
                               view_->shownPage() == LineUpView::Pet ? int(LineUp::Pet) : 0);
}

void LineUpScene::equipBestItemsOfPage() {
    const CheckedPointer<const LineUpHero> hero = view_->shownHero();
    if (!hero) return;
    // Keeps the slot number and a snapshot of the worn items instead of the hero pointer, since
    // the reply may replace the line-up. The hero is looked up again afterwards, and the message
    // appears only if the request succeeded and nothing moved.
    const auto onDone = [this, lineUpSlot = hero->lineUpSlotNumber, itemsBefore = wornItemIds(*hero)](bool isDone) {
        view_->refresh();
        const CheckedPointer<const LineUpHero> heroAfter = ownLineUp().heroAt(lineUpSlot);
        if (isDone && heroAfter && wornItemIds(*heroAfter) == itemsBefore) showToast(tr("@WearsBestAlready"));
    };
    ownLineUp().sendChange(*this, request::wearBestEquipment,
                           {{"pos", hero->lineUpSlotNumber}, {"cardId", hero->id}, {"type", int(view_->shownPage())}},
                           onDone);
}

// For an empty slot these screens get 0 and explain what is missing.
void LineUpScene::openTemperingScene() {
    checkThenOpenTempering(view_->shownHero() ? view_->lastShownHeroSlotNumber() : 0);
}

void LineUpScene::openMasteryPopup() {
    checkThenOpenMasteries(view_->shownHero() ? view_->lastShownHeroSlotNumber() : 0,
                           onlyWhileAlive([this] { refetch(); }));
}

// A link without pos opens slot 1. Slots beyond the last hero are clamped when the view first
// refreshes in its constructor.
void registerLineUpScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) { return ownLineUp().outdatedLineUpAndItemRequests(); };
    const auto build = [](const Json& to, const List<Json>&) {
        return std::make_unique<LineUpScene>(pageOf(to), to["pos"].toInt(1));
    };
    navigator.add(ScreenId::LineUpScreen, {.sufficientFeatures = {LineUpEditing}, .requests = fetch, .build = build});
}
