/*
 * Draws a line-up as a row of heads, a swipeable row of figures and two columns of item slots, for
 * the player's own heroes or somebody else's. Data and reactions come in through Options, and
 * callbacks that are left out switch off the matching abilities. The state is small: the page, the
 * last shown hero slot and, if set, an empty slot that takes precedence over the hero. Changes to
 * it go through refresh(), which corrects the slot numbers before it redraws heads, figures and
 * details; a swipe skips the figures. The slot views are created once and filled anew for each
 * hero and page.
 */
#include "game/LineUp/LineUpView.h"

#include <set>

#include "data/FighterDefinition.h"
#include "data/Levels.h"
#include "data/NoticeNames.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Pets.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Player/SupportLineUp.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/Stars.h"
#include "ui/Toast.h"

namespace {

const OptionalColumnsRegistrar someFates{"data_jiban_jiban", {"cond1", "cond2"}};

using enum ItemKind;

// A slot's position in the two columns beside the figure, and the glyph that it shows while it is empty.
struct SlotPosition {
    ItemKind kind;
    // The slot number is the one on the hero, as in the line-up data. Column 0 is on the left and
    // 1 on the right; row 0 is at the top.
    int slot, column, row;
    const char* glyph;
};
// Indexed by Page, so the order of the lists has to match that enum as well as pageButtons. Within
// a list the order decides which slot view shows which slot. Pet skills and manuals leave out the
// top row and stand nearer the middle.
const List<SlotPosition> slotPositions[] = {
    {{Equipment, 1, 0, 0, "盔"},
     {Equipment, 2, 0, 1, "兵"},
     {Book, 5, 0, 2, "内"},
     {Costume, LineUp::Costume, 0, 3, "衣"},
     {Equipment, 3, 1, 0, "佩"},
     {Equipment, 4, 1, 1, "甲"},
     {Book, 6, 1, 2, "外"}},
    {{Spirit, 7, 0, 0, "气"},
     {Spirit, 8, 0, 1, "气"},
     {Spirit, 9, 0, 2, "气"},
     {Spirit, 10, 0, 3, "气"},
     {Spirit, 11, 1, 0, "气"},
     {Spirit, 12, 1, 1, "气"},
     {Spirit, 13, 1, 2, "气"},
     {Spirit, 14, 1, 3, "气"}},
    {{PetSkill, 1, 0, 1, "技"}, {PetSkill, 2, 0, 2, "技"}, {PetSkill, 3, 1, 1, "技"}, {PetSkill, 4, 1, 2, "技"}},
    {{Manual, 16, 0, 1, "心"}, {Manual, 17, 1, 1, "心"}, {Manual, 18, 0, 2, "绝"}},
};
// maxSlots is the length of the longest list above, the eight spirits. A longer list would need
// more slot views, or its last slots would not appear.
constexpr int rowCount = 4, maxSlots = 8, bookSlotLevel = 10;
constexpr float slotHeight = 108, slotWidth = 116, maxSlotHeight = 124;
constexpr float lowStageHeight = 360;
// Also serves as a marker: showHeroOrPetFigures() compares picture names with it to decide where
// the adding effect belongs.
constexpr const char* addPetPicture = "lineup/nobody?glyph=";
// On wide screens the slots are too low for names.
constexpr float slotHeightWithoutName = 88, minHeightWithName = 92;

// The notes on locked tabs reach into this space below the slots.
constexpr float bottomMargin = 8;

// A stage 400 high gives (400 - 8) / 4 = 98 per slot, enough for names. One of 360 gives 88, which
// is below the 92 that names need, and one of 600 would give 148 but is capped at 124.
float heightPerSlot(Size stage) {
    return std::min((stage.height - bottomMargin) / rowCount, maxSlotHeight);
}

// The index of a button is the Page that it opens, because the tab callback casts the one to the
// other.
constexpr const char* pageButtons[] = {"btn_zhuangbei", "btn_zhenqi", "btn_pet", "btn_cheats"};

const WornItem* wornPet(const LineUpHero& hero) {
    return hero.wornItem(Pet, LineUp::Pet);
}

// Returns the ids of the items that belong to active fates of the hero. They glow.
std::set<int> itemsOfActiveFates(const LineUpHero& hero) {
    std::set<int> items;
    for (const Json& id : hero.record["relation"]) {
        const Json fate = table("data_jiban_jiban").find(id);
        if (fate["type"].toInt() == 2 || fate["type"].toInt() == 3)
            for (const Json& item : fate["cond1"]) items.insert(item.toInt());
    }
    return items;
}

// Skills are numbered from 1. A number past the end of the list yields a slot without an item,
// which showSlot() draws as locked.
LineUpView::ItemSlot petSkillSlot(const WornItem& pet, int number) {
    LineUpView::ItemSlot slot{PetSkill, number};
    const List<PetSkillState> skills = learntAndLockedPetSkills(pet);
    if (number > int(skills.size())) return slot;
    const PetSkillState& skill = skills[std::size_t(number - 1)];
    slot.wornItem.emplace();
    // Copies just the Item part of the skill. The fields that WornItem adds keep their defaults,
    // so this is an item for display and has no instance of its own.
    static_cast<Item&>(*slot.wornItem) = skill;
    slot.wornItem->level = skill.level;
    // The item stays in the slot although the skill is locked, so its icon appears in grey with a
    // small lock and this text as its name.
    if (skill.unlockRankIfLocked > 0) slot.inactiveReason = tr("@SkillJinJieUnlock", skill.unlockRankIfLocked);
    return slot;
}

// The line-up may leave out the level and properties of the player's own items, so they are taken from the list of
// items.
WornItem withOwnedDetails(WornItem wornItem, const OwnedItem& ownedItem) {
    // A level sent with the line-up wins, while the properties are taken from the owned item in
    // any case. Only the copy passed by value changes.
    if (!wornItem.record.has("level")) wornItem.level = ownedItem.level;
    wornItem.record = wornItem.record.with({{"propsN", ownedItem.record["propsN"]}});
    return wornItem;
}

constexpr Color unlearnedTalentColor = rgb(0x7f7f7f), inactiveFateColor = rgb(0x777777),
                activeFateColor = rgb(0xd85e00);

// Learned talents have the color of their kind; the others are grey.
RichString talentsText(const LineUpHero& hero) {
    constexpr Color colors[] = {rgb(0xd62000), rgb(0x1f8a2a), rgb(0x1c5eab), rgb(0xb0660e)};
    RichString text{{tr("@Talents") + " ", paletteColor("title")}};
    const Json talentIds = hero.record["shenIDAry"];
    for (int i = 0; i < std::min(int(talentIds.listSize()), 3); ++i) {
        const int level = talentLevel(hero.record, i);
        const Json line =
            table("data_shentong_shentong").find(table("data_talent_talent").find(talentIds[i])["shentong"]);
        // Level 0 means not learned and borrows the name of the first level: max(0, 1) - 1 is
        // index 0. Level 3 reads index 2.
        const Json talent = table("data_talent_talent").find(line["arr_talent"][std::max(level, 1) - 1]);
        // A missing table row costs just this one talent; the message names its id and the loop
        // goes on.
        if (talent.isNull()) {
            showToast(tr("@MitacNotExist", talentIds[i]));
            continue;
        }
        // The type picks one of four colors and is clamped, so an unexpected 7 takes the last
        // color instead of reading past the array.
        const Color color = level > 0 ? colors[std::clamp(line["type"].toInt(), 1, 4) - 1] : unlearnedTalentColor;
        text.runs.push_back({fmt::format(" {} {} ", talent["name"].toString(), level), color});
    }
    return text;
}

// Goes through all fates that are possible for the hero's id and rank and looks up which of them
// are active, so the inactive ones are listed too.
RichString fatesText(const LineUpHero& hero) {
    RichString text{{tr("@Fates") + " ", paletteColor("title")}};
    std::set<int> active;
    for (const Json& id : hero.record["relation"]) active.insert(id.toInt());
    for (const int id : FighterDefinition(hero.id, hero.rank).possibleFateIds())
        text.runs.push_back({table("data_jiban_jiban").find(id)["name"].toString() + " ",
                             active.contains(id) ? activeFateColor : inactiveFateColor});
    return text;
}

}  // namespace

// One reusable item slot beside the figure. The stage owns the nodes, while the view keeps this
// object with the names of the layout's parts.
struct LineUpView::SlotView {
    Ui ui;
    // Has to be declared after ui. Members are initialized in the order of declaration, and
    // loading the layout for root already fills ui.
    Node& root;
    bool hasSpaceForName = true;

    explicit SlotView(Node& stage) : root(stage.addChild(loadLayout("lineup/slot", ui))) {}

    void setName(const std::string& text, AdaptiveColor color) {
        ui.setText("nameLabel", text, color);
        // The board would otherwise remain as an empty strip when there is no text or no room.
        ui.setVisible("nameBoard", hasSpaceForName && !text.empty());
    }

    struct Style {
        const char* glyph;
        bool hasGlow, hasPlusSign;
    };
    // A slot can be filled, locked or both. A level lock empties it, an inactive skill keeps its
    // grey icon under a lock, and a pet skill that does not exist shows the lock alone. Views are
    // reused for other heroes and pages, so every part is set again, whatever it showed before.
    void showSlot(const ItemSlot& slot, const Style& style) {
        const bool isMissingSkill = slot.kind == PetSkill && !slot.wornItem;
        const bool isFilled = slot.wornItem && slot.unlockLevelIfLocked == 0,
                   isLocked = slot.unlockLevelIfLocked > 0 || isMissingSkill || !slot.inactiveReason.empty();
        ui.setPicture("emptySprite", fmt::format("lineup/empty?glyph={}", isLocked ? "" : style.glyph));
        ui.setVisible("emptySprite", !isFilled);
        ui.setVisible("iconSprite", isFilled);
        ui.setVisible("lockSprite", isLocked);
        // Beside an icon the lock is smaller.
        ui["lockSprite"].setScale(isFilled ? 0.75f : 1);
        // Placed relative to the empty sprite, not to its own last position, so repeated calls do
        // not make it wander.
        ui["lockSprite"].setPosition(ui["emptySprite"].position() + (isFilled ? Point{24, -24} : Point{0, 5}));
        ui.setVisible("plusSprite", style.hasPlusSign);
        // Cleared before the early return below, or an empty slot would keep the level of the item
        // shown earlier.
        ui.setText("levelLabel", "");
        // First writes the reason for a lock, which may be empty. The last line of the method
        // replaces it with the item's name if the item is active.
        setName(slot.unlockLevelIfLocked > 0 ? tr("@LevelOpen", slot.unlockLevelIfLocked) : slot.inactiveReason,
                paletteColor("note"));
        if (!isFilled) return;
        const WornItem& wornItem = *slot.wornItem;
        ui.setIcon("iconSprite", wornItem,
                   {.countTextOverride = gradeSuffix(wornItem.completedRefiningCycles()),
                    .isGrey = !slot.inactiveReason.empty(),
                    .hasGlow = style.hasGlow});
        // Manuals show their floor in place of a level, and 1 if the record has none.
        const bool showsFloor = wornItem.kind == Manual;
        ui.setText("levelLabel", std::to_string(showsFloor ? wornItem.record["floor"].toInt(1) : wornItem.level));
        if (slot.inactiveReason.empty()) setName(wornItem.name(), wornItem.color());
    }
};

LineUpView::LineUpView(Size size, Options options, Page page, int lineUpSlotNumber)
    : Widget(size),
      UiController(static_cast<Widget&>(*this)),
      options_(std::move(options)),
      shownPage_(page),
      lastShownHeroSlotNumber_(lineUpSlotNumber) {
    setAnchor({0.5f, 0.5f});
    addLayout("lineup/view", *this, size);
    heads_.attachTo(ui["headList"], {.records =
                                         [this] {
                                             // Without a heads callback the row consists of the
                                             // heroes alone, with no empty, locked or support
                                             // slots.
                                             if (options_.heads) return options_.heads();
                                             List<HeadListEntry> heads;
                                             for (const LineUpHero& hero : options_.lineUp().heroes())
                                                 heads.push_back({HeadListEntry::Hero, hero.lineUpSlotNumber, 0});
                                             return heads;
                                         },
                                     .layout = "lineup/head",
                                     .fillRow = [this](Ui& row, const HeadListEntry& head) { fillHead(row, head); },
                                     .onRowTap =
                                         [this](const HeadListEntry& head) {
                                             // A tap on a hero is handled here; the other kinds of
                                             // head are left to the owner of the view, if it
                                             // listens.
                                             if (head.kind == HeadListEntry::Hero)
                                                 return showHeroInSlot(head.lineUpOrSupportSlotNumber);
                                             if (options_.onEmptyHeadTap) options_.onEmptyHeadTap(head);
                                         },
                                     .gap = 0,
                                     .hasArrows = true});
    setUpTabs(
        {pageButtons[0], pageButtons[1], pageButtons[2], pageButtons[3]},
        [this](int tab) {
            // Returning false refuses the tab, and the page must not change in that case.
            if (options_.checkPage && !options_.checkPage(Page(tab))) return false;
            showPage(Page(tab));
            return true;
        },
        page);
    auto& figures = ui.get<PageView>("figures");
    // Runs when the player swipes. It redraws heads and details but not the figures, since a full
    // refresh() would also turn the pages that are just being moved. Pages count from 0 and slots
    // from 1.
    figures.onPageChange([this](int pageIndex) {
        lastShownHeroSlotNumber_ = pageIndex + 1;
        showHeads();
        showHeroDetailsAndItems();
    });
    onNotice(NoticeKey::lockListScrolling, [&figures] { figures.setScrollLocked(true); });
    onNotice(NoticeKey::unlockListScrolling, [&figures] { figures.setScrollLocked(false); });

    const float height = heightPerSlot(ui["stage"].size());
    for (int i = 0; i < maxSlots; ++i) {
        auto& slot = *slotViews_.emplace_back(std::make_unique<SlotView>(ui["stage"]));
        // Depends on the height of the stage alone and is decided once, for all slots alike.
        slot.hasSpaceForName = height >= minHeightWithName;
        // Slots shrink to fit but do not grow. A height of 98 gives 98 / 108, about 0.91, and
        // without names 88 / 88 gives full size.
        slot.root.setScale(std::min(1.f, height / (slot.hasSpaceForName ? slotHeight : slotHeightWithoutName)));
        onTap(slot.root, [this, i] {
            // The slots are worked out at the time of the tap, because view i shows different
            // items on each page and for each hero.
            const List<ItemSlot> slots = shownItemSlots();
            if (!shownHero() || i >= int(slots.size())) return;
            const ItemSlot& tapped = slots[std::size_t(i)];
            // Locked slots of other players need no explanation.
            if (tapped.unlockLevelIfLocked > 0 && options_.hasUnwornItemFor)
                showToast(tapped.kind == Book ? tr("@KungfuFuction10Open")
                                              : tr("@CurrLocationXOpen", tapped.unlockLevelIfLocked));
            else if (tapped.unlockLevelIfLocked == 0 && options_.onSlotTap)
                options_.onSlotTap(*shownHero(), tapped);
        });
    }
    if (options_.hasGuideTargets) nameForGuide("btn_pet", "btn_pet");
    // refresh() does not touch the background, so it is drawn here once and later by showPage().
    showBackground();
    refresh();
}

// Defined here because the header only declares SlotView, and destroying the unique pointers needs
// the complete type.
LineUpView::~LineUpView() = default;

// Null while an empty slot is selected or if the line-up has no hero in the slot. Callers ask anew
// each time instead of keeping the pointer, as a reply may replace the line-up.
CheckedPointer<const LineUpHero> LineUpView::shownHero() const {
    return shownEmptySlotNumber_ ? nullptr : options_.lineUp().heroAt(lastShownHeroSlotNumber_);
}

void LineUpView::refresh() {
    const int heroCount = int(options_.lineUp().heroes().size());
    // A hero has taken the slot meanwhile.
    if (shownEmptySlotNumber_ && shownEmptySlotNumber_ <= heroCount) shownEmptySlotNumber_ = 0;
    // With five heroes a stored 6 becomes 5. The inner maximum keeps the bounds of the clamp in
    // order for an empty line-up, where the slot stays 1 and shownHero() finds nobody. This comes
    // before the redrawing, which relies on the number.
    lastShownHeroSlotNumber_ = std::clamp(lastShownHeroSlotNumber_, 1, std::max(heroCount, 1));
    showHeads();
    showHeroOrPetFigures();
    showHeroDetailsAndItems();
}

void LineUpView::showHeroInSlot(int lineUpSlotNumber) {
    shownEmptySlotNumber_ = 0;
    lastShownHeroSlotNumber_ = lineUpSlotNumber;
    refresh();
}

// The last hero slot is kept beside the empty one, so its number is still known while nobody is on
// show.
void LineUpView::showEmptySlot(int lineUpSlotNumber) {
    shownEmptySlotNumber_ = lineUpSlotNumber;
    refresh();
}

// The hero stays the same; the background is redrawn because the pet page has its own.
void LineUpView::showPage(Page page) {
    shownPage_ = page;
    showBackground();
    refresh();
}

void LineUpView::showBackground() {
    const Size availableSize = ui["stage"].size();
    ui.setPicture("backSprite", fmt::format("{}.jpg?w={}&h={}", shownPage_ == Pet ? "pet_bg" : "formation_bg",
                                            availableSize.width, availableSize.height));
}

void LineUpView::showHeads() {
    heads_.refresh();
    // The row only scrolls when another hero is chosen. Otherwise it stays where the player has scrolled it.
    if (const int selectedSlot = shownEmptySlotNumber_ ? shownEmptySlotNumber_ : lastShownHeroSlotNumber_;
        std::exchange(selectedHeadSlotNumber_, selectedSlot) != selectedSlot)
        heads_.scrollToRow(selectedSlot - 1);
    // The guide points at the last open slot, which is followed by a locked one.
    if (Ui* lastOpenHead = options_.hasGuideTargets ? heads_.visibleRowUi(heads_.rowCount() - 2) : nullptr)
        nameForGuide("zhenrongzhujiemian_btn_erhaowei", (*lastOpenHead)["emptySprite"]);
}

void LineUpView::fillHead(Ui& row, const HeadListEntry& head) {
    // Stays null for all other kinds, which lets the lines below tell heroes from the rest.
    // Support slots are numbered from 1 again, so the number alone would confuse support slot 1
    // with the first hero.
    const CheckedPointer<const LineUpHero> hero =
        head.kind == HeadListEntry::Hero ? options_.lineUp().heroAt(head.lineUpOrSupportSlotNumber) : nullptr;
    row["head"].setName(fmt::format("head{}", head.lineUpOrSupportSlotNumber));
    row.setVisible("iconSprite", hero);
    row.setVisible("emptySprite", !hero);
    row.setPicture("emptySprite",
                   head.kind == HeadListEntry::OpenSupportSlot ? "lineup/empty?glyph=助" : "lineup/empty");
    row.setVisible("addSprite", head.kind == HeadListEntry::Empty);
    row.setVisible("lockSprite",
                   head.kind == HeadListEntry::LockedByLevel || head.kind == HeadListEntry::BuyableSupportSlot);
    row.setText("openLabel", head.kind == HeadListEntry::LockedByLevel ? tr("@LevelOpen", head.unlockLevel)
                             : head.kind == HeadListEntry::BuyableSupportSlot
                                 ? supportLineUp().slot(head.lineUpOrSupportSlotNumber).openingPriceText()
                                 : "");
    // An empty slot on show takes the mark away from the last hero, so a single head at most is
    // selected.
    row.setVisible("selectSprite",
                   shownEmptySlotNumber_
                       ? head.kind == HeadListEntry::Empty && head.lineUpOrSupportSlotNumber == shownEmptySlotNumber_
                       : hero && head.lineUpOrSupportSlotNumber == lastShownHeroSlotNumber_);
    if (hero) row.setIcon("iconSprite", *hero, {.countTextOverride = gradeSuffix(hero->rank)});
}

// Shows all heroes side by side, or their pets, or the silhouette of an empty slot.
void LineUpView::showHeroOrPetFigures() {
    auto& figures = ui.get<PageView>("figures");
    List<std::string> pictures;
    // One picture per hero, in order, because the page index has to equal the slot number minus 1.
    // A hero without a pet therefore gets a placeholder, which invites a tap only if taps are
    // handled.
    for (const LineUpHero& hero : options_.lineUp().heroes()) {
        const CheckedPointer<const WornItem> pet = wornPet(hero);
        pictures.push_back(shownPage_ != Pet      ? hero.largePictureName()
                           : pet                  ? pet->largePictureName()
                           : options_.onFigureTap ? addPetPicture
                                                  : "lineup/nobody?glyph=宠");
    }
    if (shownEmptySlotNumber_) pictures = {"lineup/nobody"};

    const Size pageSize = figures.size();
    // On low screens the name overlaps the figure.
    const bool isLow = pageSize.height < lowStageHeight;
    // The figure fits between the columns and between the name and the bottom. A page of 640 by
    // 500 allows 640 - 232 + 60 = 468 by its width and (500 - 84 - 30) * 0.92 = 355.12 by its
    // height, so 355.12 is used.
    const float bottomSpace = isLow ? 10 : 30, topSpace = isLow ? 56 : 84,
                width =
                    std::min(pageSize.width - 2 * slotWidth + 60, (pageSize.height - topSpace - bottomSpace) * 0.92f);
    // Refreshes follow every reply, so the pages are built again only if a picture has changed.
    // Otherwise the figures and their running effects stay as they are.
    if (const std::string pictureNames = fmt::format("{}", fmt::join(pictures, "\n"));
        std::exchange(shownPictureNames_, pictureNames) != pictureNames) {
        figures.content().destroyChildren();
        for (const std::string& picture : pictures) {
            auto& page = figures.addPage(std::make_unique<Node>(pageSize));
            auto& figure = page.makeChild<Picture>(picture);
            figure.setName("figure");
            const Size pictureSize = figure.size();
            figure.setScale(width / pictureSize.width);
            figure.place(
                {.offset = Point{pageSize.width / 2, bottomSpace + (pageSize.height - topSpace - bottomSpace) / 2},
                 .anchor = Point{0.5f, 0.5f}});
            // Reads the state at the time of the tap, since the same figure may outlast several
            // refreshes.
            onTap(figure, [this] {
                if (shownEmptySlotNumber_ && options_.onEmptyFigureTap) return options_.onEmptyFigureTap();
                if (shownHero() && options_.onFigureTap) options_.onFigureTap(*shownHero(), shownPage_);
            });
            if (options_.hasGuideTargets)
                nameForGuide(shownEmptySlotNumber_ ? "zhenrong_anniu_yinying" : "zhenrong_hero_image", figure);
            // The effects below belong to pets and to their placeholders, not to heroes or the
            // silhouette.
            if (shownPage_ != Pet || shownEmptySlotNumber_) continue;
            const Point center = figure.position() + Point{0, pictureSize.height * figure.scaleY() * 0.06f};
            // The negative order puts this effect behind the figure; the one for adding a pet lies
            // in front.
            page.makeChild<Effect>("pet_unact_particle").place({.offset = center, .zOrder = -10});
            if (picture == addPetPicture)
                page.makeChild<Effect>("pet_unact_add").place({.offset = center, .zOrder = 10});
        }
    }
    // The silhouette of an empty slot is the sole page, hence index 0. The turn is instant because
    // it follows a choice made elsewhere, not a swipe.
    figures.turnToPage(shownEmptySlotNumber_ ? 0 : lastShownHeroSlotNumber_ - 1, ScrollMotion::Instant);
}

void LineUpView::showHeroDetailsAndItems() {
    const CheckedPointer<const LineUpHero> hero = shownHero();
    // Set on the pet page alone, so below it also decides whether name, color, rank and stars
    // describe the pet or the hero.
    const CheckedPointer<const WornItem> pet = hero && shownPage_ == Pet ? wornPet(*hero) : nullptr;
    ui.setVisible("nameBoard", hero && (shownPage_ != Pet || pet));
    ui.setVisible("petBoard", hero && shownPage_ == Pet);
    ui.setText("levelLabel", hero ? fmt::format("{}/{}", hero->level, hero->maxLevel) : "0");
    constexpr const char* values[] = {"hpLabel", "atkLabel", "defLabel1", "defLabel2"};
    for (int i = 0; i < 4; ++i) ui.setText(values[i], hero ? hero->record["base"][i].toString() : "0");
    ui.get<RichText>("talentLabel").setText(hero ? talentsText(*hero) : RichString());
    ui.get<RichText>("fateLabel").setText(hero ? fatesText(*hero) : RichString());
    showItemSlots();
    if (hero) {
        // Both branches are brought to their common base class, so the reference binds to the
        // existing object without a copy.
        const OwnedItem& shownItem = pet ? static_cast<const OwnedItem&>(*pet) : *hero;
        ui.setVisible("jobSprite", !pet);
        ui.setPicture("jobSprite", hero->jobIconName());
        ui.setText("nameLabel", pet ? fmt::format("{} {}", levelText(pet->level), pet->name()) : hero->name(),
                   shownItem.color());
        ui.setText("clsLabel", gradeSuffix(shownItem.rank));
        ui.get<Stars>("stars").setCount(shownItem.quality());
        if (shownPage_ == Pet) showPetFateOrMissingPetHint(*hero);
    }
    // Comes last, when hero, page and slots agree, because the listener asks the view for them.
    if (options_.onHeroOrPageRedrawn) options_.onHeroOrPageRedrawn();
}

// Shows the fate of the hero's pet, or which pets would suit a hero without one.
void LineUpView::showPetFateOrMissingPetHint(const LineUpHero& hero) {
    auto& label = ui.get<RichText>("petLabel");
    // Must run after each change of the text, since the label's height follows from it. A label 40
    // high gets a board of 40 + 2 * 12 = 64.
    const auto fitBoard = [&] {
        ui["petBoard"].setSize({ui["petBoard"].size().width, label.size().height + 2 * 12});
        label.place({.parentAnchor = Point{0.5f, 0.5f}});
    };
    const CheckedPointer<const WornItem> pet = wornPet(hero);
    if (!pet) {
        label.setText(suitablePetsHint(hero));
        return fitBoard();
    }
    const bool isActive = pet->record["fateState"].toInt() != 0;
    const std::string fate = petFateText(pet->id, pet->rank);
    label.setText(fate.empty() ? RichString() : RichString{{fate, paletteColor(isActive ? "gold" : "grey")}});
    // The caller has already made the board visible for any hero on the pet page; a pet without a
    // fate hides it again.
    ui.setVisible("petBoard", !fate.empty());
    fitBoard();
}

// Used both for drawing and for finding the tapped slot, so the order must depend on nothing but
// the current state. Slots that do not apply are left out, not returned empty.
List<LineUpView::ItemSlot> LineUpView::shownItemSlots() const {
    const CheckedPointer<const LineUpHero> hero = shownHero();
    // Only empty slots are locked by level. If an item is worn, the server has already decided that its slot is open.
    const auto lockingLevel = [level = options_.ownerLevel()](const SlotPosition& position) {
        const int unlockLevel =
            position.kind == Costume  ? unlockLevelIfSlotExists(Feature::Costumes, 0)
            : position.kind == Spirit ? unlockLevelIfSlotExists(Feature::SpiritSlots, position.slot - LineUp::Spirit)
            : position.kind == Manual ? unlockLevelIfSlotExists(Feature::ManualSlots, position.slot - LineUp::Manual)
            : position.kind == Book   ? bookSlotLevel
                                      : 0;
        return level < unlockLevel ? unlockLevel : 0;
    };
    List<ItemSlot> slots;
    for (const SlotPosition& position : slotPositions[shownPage_]) {
        ItemSlot slot{position.kind, position.slot};
        if (position.kind == PetSkill) {
            // Without a pet there are no skill slots at all, whereas a pet with few skills still
            // gets all four, the rest of them locked.
            if (const CheckedPointer<const WornItem> pet = hero ? wornPet(*hero) : nullptr)
                slots.push_back(petSkillSlot(*pet, position.slot));
            continue;
        }
        if (position.kind == Costume) {
            // Costumes belong to the first hero. For others the slot is skipped, which moves the
            // following slots up by one view.
            if (lastShownHeroSlotNumber_ != 1 || !options_.firstHeroCostume) continue;
            if (const CheckedPointer<const OwnedItem> costume = options_.firstHeroCostume())
                slot.wornItem = WornItem{*costume};
        } else if (const CheckedPointer<const WornItem> wornItem =
                       hero ? hero->wornItem(position.kind, position.slot) : nullptr) {
            const CheckedPointer<const OwnedItem> ownedItem =
                options_.findOwnedItem ? options_.findOwnedItem(*wornItem) : nullptr;
            // The owned item fills in details. Without a lookup, as for another player's line-up,
            // the worn item is shown as it came.
            slot.wornItem = ownedItem ? withOwnedDetails(*wornItem, *ownedItem) : *wornItem;
        }
        if (!slot.wornItem) slot.unlockLevelIfLocked = lockingLevel(position);
        slots.push_back(slot);
    }
    return slots;
}

// The two columns stand as low as possible, within reach of a thumb.
void LineUpView::showItemSlots() {
    const List<ItemSlot> slots = shownItemSlots();
    const std::set<int> glowingItems = shownHero() ? itemsOfActiveFates(*shownHero()) : std::set<int>();
    const Size stageSize = ui["stage"].size();
    const float height = heightPerSlot(stageSize);
    // A slot without a name leaves the name's space unused at its lower edge, so it moves down by
    // half of that, scaled like the slot. At a height of 80 this is 10 * 80 / 88, about 9.
    const float downShift =
        height < minHeightWithName ? (slotHeight - slotHeightWithoutName) / 2 * height / slotHeightWithoutName : 0;
    for (std::size_t i = 0; i < slotViews_.size(); ++i) {
        SlotView& view = *slotViews_[i];
        // The views beyond the current list are hidden, for example the last one on the equipment
        // page.
        view.root.setVisible(i < slots.size() && shownHero());
        if (!view.root.isVisible()) continue;
        const ItemSlot& slot = slots[i];
        view.root.setName(fmt::format("slot{}", slot.slotNumberOnHero));
        // Searches by kind and number because the index may differ once the costume slot is left
        // out. The slots come from this same list, so a match exists and needs no test.
        const SlotPosition& position = *std::ranges::find_if(slotPositions[shownPage_], [&](const SlotPosition& one) {
            return one.kind == slot.kind && one.slot == slot.slotNumberOnHero;
        });
        if (options_.hasGuideTargets && shownPage_ == Equipment && slot.slotNumberOnHero == 2)
            nameForGuide("equip_weapon_btn", view.root);
        if (options_.hasGuideTargets && shownPage_ == Equipment && slot.slotNumberOnHero == 5)
            nameForGuide("equip_waigong_btn", view.root);
        // The vertical axis points up and rows count from the top. At a height of 98 the center of
        // row 0 is at 8 + 3.5 * 98 = 351 and that of row 3 at 57, before the shift.
        view.root.setPosition({position.column == 0 ? slotWidth / 2 + 4 : stageSize.width - slotWidth / 2 - 4,
                               bottomMargin + (float(rowCount - position.row) - 0.5f) * height - downShift});
        // A worn item needs a better one to earn the plus sign, while an empty slot needs just any
        // that fits. Without hasUnwornItemFor no slot gets one.
        const bool hasAvailableItem =
            options_.hasUnwornItemFor &&
            (slot.wornItem ? slot.wornItem->isBetterItemOwned
                           : options_.hasUnwornItemFor(*shownHero(), slot.kind, slot.slotNumberOnHero));
        view.showSlot(slot,
                      {.glyph = position.glyph,
                       .hasGlow = slot.kind == Manual || (slot.wornItem && glowingItems.contains(slot.wornItem->id)),
                       .hasPlusSign = hasAvailableItem && slot.unlockLevelIfLocked == 0});
    }
}
