#include "game/LineUp/LineUpScene.h"

#include <set>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Equip/CostumeInfoPopup.h"
#include "game/Equip/EquipmentInfoPopup.h"
#include "game/Equip/MastersPopup.h"
#include "game/Hero/HeroPopup.h"
#include "game/LineUp/Choose.h"
#include "game/LineUp/FormationPopup.h"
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
#include "ui/NavigationButtons.h"
#include "ui/Toast.h"

namespace {

using enum ItemKind;
using enum Feature;

constexpr std::initializer_list<ItemKind> belongings = {Hero, Equipment, Book, Spirit, Pet, Manual};

// Links number the pages from 1. The fourth, the support line-up, has its own screen, so equipment is shown instead.
constexpr LineUpView::Page linked[] = {LineUpView::Equipment, LineUpView::Spirits, LineUpView::Pet,
                                       LineUpView::Equipment, LineUpView::Manuals};

LineUpView::Page pageOf(const Json& spot) {
    return linked[std::clamp(spot["type"].toInt(1), 1, int(std::size(linked))) - 1];
}

std::set<std::pair<int, InstanceId>> wornBy(const LineUpHero& hero) {
    std::set<std::pair<int, InstanceId>> worn;
    for (const WornItem& one : hero.wornItems) worn.emplace(one.equipmentSlot, one.instanceId);
    return worn;
}

}  // namespace

LineUpScene::LineUpScene(LineUpView::Page page, int place) : BaseScene({.contentLayout = "lineup/line_up"}) {
    Node& room = ui["viewPlace"];
    LineUpView::Options rules{
        .lineUp = []() -> const LineUp& { return ownLineUp(); },
        .ownerLevel = [] { return player().level(); },
        .heads = [this] { return slotHeads(); },
        .hasUnwornItemFor = [](const LineUpHero& hero, ItemKind kind,
                               int slot) { return ownLineUp().hasUnwornItemFor(hero, kind, slot); },
        .completeItem = [](const WornItem& worn) { return player().ownedItems(worn.kind)->find(worn.instanceId); },
        .isGuided = true,
        .checkPage =
            [](LineUpView::Page to) {
                return to == LineUpView::Pet ? checkAccess(Pets) : to != LineUpView::Manuals || checkAccess(Manuals);
            },
        .onSlot = [this](const LineUpHero& hero, const LineUpView::ItemSlot& slot) { tapSlot(hero, slot); },
        .onFigure = [this](const LineUpHero& hero, LineUpView::Page shown) { tapFigure(hero, shown); },
        .onHead = [this](const LineUpView::SlotHead& head) { tapHead(head); },
        .onEmptyFigure = [this] { openHeroChoice(); },
        .onShownChanged = [this] { updateActions(); },
    };
    if (!player().isInStoreReview()) rules.costume = [] { return player().costumes().inSlot(1); };
    view_ = &room.addChild(std::make_unique<LineUpView>(room.size(), std::move(rules), page, place),
                           {.parentShare = Point{0.5f, 0.5f}});
    onTap("changeHeroBtn", [this] { replaceHeroOrPet(); });
    onTap("quickEquipBtn", [this] { equipBestItems(); });
    onTap("heroSettingBtn", [this] { openOwnFormation(*this, [this] { refetch(); }); });
    onTap("btn_culian", [this] { showTempering(); });
    onTap("qianghua_btn", [this] { showMasters(); });
    onTap("tujianBtn", [] { navigator().goToScreen(ScreenId::ManualCollectionScreen); });
    showFeatureLock(view_->ui["btn_pet"], Pets);
    showFeatureLock(view_->ui["btn_cheats"], Manuals);
    nameForGuide("quickEquipBtn", "quickEquipBtn");
    // A late reply may also improve an item.
    onNotice(growthNotice, [this] { refetch(); });
    updateActions();
}

Json LineUpScene::location() const {
    const auto page = std::ranges::find(linked, view_->shownPage());
    return Json::object({{"type", int(page - linked) + 1}, {"pos", view_->shownSlot()}});
}

void LineUpScene::goToLocation(const Json& spot) {
    if (spot.has("type")) view_->openPage(pageOf(spot));
    if (spot.has("pos")) view_->showSlot(spot["pos"].toInt());
}

// Heroes may have been improved on other screens, so the line-up is always fetched. Meanwhile the last known one is
// shown.
void LineUpScene::onEnter() {
    ownLineUp().markOutdated();
    refetch();
}

void LineUpScene::refetch() {
    view_->refresh();
    List<Request> questions = ownLineUp().outdatedRequests(belongings);
    for (Request& question : questions) {
        question.handlers.then = [this](const Json&) { view_->refresh(); };
        question.handlers.isBackground = true;
    }
    sendAll(*this, std::move(questions));
}

// Lists the open slots and the next locked one. Once all slots of the line-up are open, the support slots follow.
List<LineUpView::SlotHead> LineUpScene::slotHeads() const {
    using Head = LineUpView::SlotHead;
    List<Head> all;
    const int level = player().level(), heroes = int(ownLineUp().heroes().size()),
              open = openSlotCount(LineUpSlots, level);
    for (int place = 1; place <= std::max(open, heroes); ++place)
        all.push_back({place <= heroes ? Head::Hero : Head::Empty, place, 0});
    if (const int next = slotUnlockLevel(LineUpSlots, open)) {
        all.push_back({Head::Locked, open + 1, next});
        return all;
    }
    for (int place = 0; slotUnlockLevel(SupporterSlots, place) > 0; ++place) {
        const int opensAt = slotUnlockLevel(SupporterSlots, place);
        const Head::Kind what = supportLineUp().slot(place + 1).isOpen ? Head::Support : Head::ClosedSupport;
        all.push_back({opensAt > level ? Head::Locked : what, place + 1, opensAt});
    }
    return all;
}

void LineUpScene::tapHead(const LineUpView::SlotHead& head) {
    if (head.kind == LineUpView::SlotHead::Empty) return view_->showEmptySlot(head.slotNumber);
    if (head.kind == LineUpView::SlotHead::Locked) return showToast(tr("@LevelOpen", head.openingLevel));
    scenes().push(*this, std::make_unique<SupportSlotsScene>(head.slotNumber));
}

void LineUpScene::tapSlot(const LineUpHero& hero, const LineUpView::ItemSlot& slot) {
    const int place = hero.lineUpSlot, number = slot.slotNumber;
    if (slot.kind == PetSkill) {
        if (slot.wornItem)
            open<PetSkillPopup>({.pet = *hero.wornItem(Pet, LineUp::Pet), .skillIndex = slot.wornItem->id})
                .onClosed([this] { refetch(); });
        return;
    }
    if (slot.kind == Costume && !checkAccess(Costumes)) return;
    const auto change = [=, this] { openLineUpChoice(*this, slot.kind, place, number); };
    if (!slot.wornItem) {
        if (slot.kind == Costume && player().costumes().all().empty())
            return showToast(tr(player().costumes().isOutdated() ? "@DataInRequest" : "@fashionNoChange"));
        return change();
    }
    const CheckedPointer<const OwnedItem> own = player().ownedItems(slot.kind)->find(slot.wornItem->instanceId);
    OwnedItem worn = own ? *own : *slot.wornItem;
    // The line-up is more recent than the list of items.
    worn.lineUpSlot = place;
    worn.equipmentSlot = number;
    const auto changed = [this] { refetch(); };
    if (slot.kind == Equipment)
        return void(
            open<EquipmentInfoPopup>({.piece = worn, .wearer = hero, .onReplace = change, .onChanged = changed}));
    if (slot.kind == Book) return void(open<BookInfoPopup>({.book = worn, .onReplace = change, .onChanged = changed}));
    if (slot.kind == Manual)
        return void(open<ManualInfoPopup>({.manual = worn, .onReplace = change, .onChanged = changed}));
    if (slot.kind == Costume)
        return void(open<CostumeInfoPopup>({.costume = worn, .onReplace = change, .onChanged = changed}));
    openOwnSpirit(*this, worn, change);
}

void LineUpScene::tapFigure(const LineUpHero& hero, LineUpView::Page page) {
    if (page != LineUpView::Pet) {
        const std::function<void()> replacing =
            hero.lineUpSlot > 1 ? onlyWhileAlive([this] { replaceHeroOrPet(); }) : Handler();
        open<HeroPopup>({.hero = hero.instanceId, .onReplace = replacing, .openedFrom = HeroDetailsOrigin::LineUp})
            .onClosed([this] { refetch(); });
        return;
    }
    const CheckedPointer<const WornItem> pet = hero.wornItem(Pet, LineUp::Pet);
    if (!pet) return replaceHeroOrPet();
    open<PetPopup>({.pet = pet->instanceId, .onReplace = [this] { replaceHeroOrPet(); }}).onClosed([this] {
        refetch();
    });
}

void LineUpScene::updateActions() {
    // The view already calls this from its constructor.
    if (!view_) return;
    const CheckedPointer<const LineUpHero> hero = view_->shownHero();
    const LineUpView::Page page = view_->shownPage();
    ui.setVisible("changeHeroBtn", hero && (page == LineUpView::Pet || hero->lineUpSlot > 1));
    ui.setText("changeHeroBtn", tr(page == LineUpView::Pet ? "@ReplacePet" : "@ReplaceHero"));
    ui.setVisible("quickEquipBtn", hero);
    ui.setVisible("temperOrBook", page == LineUpView::Equipment || page == LineUpView::Manuals);
    ui.setVisible("btn_culian", page == LineUpView::Equipment);
    ui.setVisible("qianghua_btn", page == LineUpView::Equipment);
    showFeatureLock(ui["btn_culian"], Tempering);
    showFeatureLock(ui["qianghua_btn"], StrengtheningMasters);
    ui.setVisible("tujianBtn", page == LineUpView::Manuals);
}

void LineUpScene::openHeroChoice() {
    openLineUpChoice(*this, Hero, 0, 0, onlyWhileAlive([this](bool chosen) {
        if (chosen) view_->showSlot(int(ownLineUp().heroes().size()));
    }));
}

void LineUpScene::replaceHeroOrPet() {
    if (const CheckedPointer<const LineUpHero> hero = view_->shownHero())
        openLineUpChoice(*this, view_->shownPage() == LineUpView::Pet ? Pet : Hero, hero->lineUpSlot,
                         view_->shownPage() == LineUpView::Pet ? int(LineUp::Pet) : 0);
}

void LineUpScene::equipBestItems() {
    const CheckedPointer<const LineUpHero> hero = view_->shownHero();
    if (!hero) return;
    const auto over = [this, place = hero->lineUpSlot, before = wornBy(*hero)](bool done) {
        view_->refresh();
        const CheckedPointer<const LineUpHero> now = ownLineUp().heroAt(place);
        if (done && now && wornBy(*now) == before) showToast(tr("@WearsBestAlready"));
    };
    ownLineUp().sendChange(*this, request::wearBestEquipment,
                           {{"pos", hero->lineUpSlot}, {"cardId", hero->id}, {"type", int(view_->shownPage())}}, over);
}

// For an empty slot these screens get 0 and explain what is missing.
void LineUpScene::showTempering() {
    openTempering(view_->shownHero() ? view_->shownSlot() : 0);
}

void LineUpScene::showMasters() {
    openMasters(view_->shownHero() ? view_->shownSlot() : 0, onlyWhileAlive([this] { refetch(); }));
}

void registerLineUpScreens(Navigator& navigator) {
    const auto fetch = [](const Json&) { return ownLineUp().outdatedRequests(); };
    const auto build = [](const Json& to, const List<Json>&) {
        return std::make_unique<LineUpScene>(pageOf(to), to["pos"].toInt(1));
    };
    navigator.add(ScreenId::LineUpScreen, {.unlockingFeatures = {LineUpEditing}, .requests = fetch, .build = build});
}
