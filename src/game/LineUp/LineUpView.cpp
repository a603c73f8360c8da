#include "game/LineUp/LineUpView.h"

#include <set>

#include "data/FighterData.h"
#include "data/Levels.h"
#include "data/NoticeDispatcher.h"
#include "data/OptionalColumns.h"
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

const OptionalColumns someFates{"data_jiban_jiban", {"cond1", "cond2"}};

using enum ItemKind;

// A slot's position in the two columns beside the figure, and the glyph that it shows while it is empty.
struct Spot {
    ItemKind kind;
    int slot, column, row;
    const char* glyph;
};
const List<Spot> spots[] = {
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
constexpr int rows = 4, mostSlots = 8, bookLevel = 10;
constexpr float slotHeight = 108, slotWidth = 116, mostHeight = 124;
constexpr float lowStage = 360;
constexpr const char* empty = "lineup/nobody?glyph=";
// On wide screens the slots are too low for names.
constexpr float nameless = 88, leastWithName = 92;

// The notes on locked tabs reach into this space below the slots.
constexpr float foot = 8;

float slotRoom(Size stage) {
    return std::min((stage.height - foot) / rows, mostHeight);
}

constexpr const char* pageButtons[] = {"btn_zhuangbei", "btn_zhenqi", "btn_pet", "btn_cheats"};

const WornItem* petOf(const LineUpHero& hero) {
    return hero.wornItem(Pet, LineUp::Pet);
}

// Returns the ids of the items that belong to active fates of the hero. They glow.
std::set<int> fated(const LineUpHero& hero) {
    std::set<int> things;
    for (const Json& id : hero.record["relation"]) {
        const Json fate = table("data_jiban_jiban").find(id);
        if (fate["type"].toInt() == 2 || fate["type"].toInt() == 3)
            for (const Json& thing : fate["cond1"]) things.insert(thing.toInt());
    }
    return things;
}

LineUpView::ItemSlot skillOf(const WornItem& pet, int number) {
    LineUpView::ItemSlot slot{PetSkill, number};
    const List<PetSkillItem> skills = petSkills(pet);
    if (number > int(skills.size())) return slot;
    const PetSkillItem& skill = skills[std::size_t(number - 1)];
    slot.wornItem.emplace();
    static_cast<Item&>(*slot.wornItem) = skill;
    slot.wornItem->level = skill.level;
    if (skill.unlockRank > 0) slot.inactiveReason = tr("@SkillJinJieUnlock", skill.unlockRank);
    return slot;
}

// The line-up may leave out the level and properties of the player's own items, so they are taken from the list of
// items.
WornItem grown(WornItem worn, const OwnedItem& itself) {
    if (!worn.record.has("level")) worn.level = itself.level;
    worn.record = worn.record.with({{"propsN", itself.record["propsN"]}});
    return worn;
}

constexpr Color sleeping = rgb(0x7f7f7f), asleep = rgb(0x777777), awake = rgb(0xd85e00);

// Learned talents have the color of their kind; the others are grey.
RichString talentsOf(const LineUpHero& hero) {
    constexpr Color colors[] = {rgb(0xd62000), rgb(0x1f8a2a), rgb(0x1c5eab), rgb(0xb0660e)};
    RichString words{{tr("@Talents") + " ", paletteColor("title")}};
    const Json known = hero.record["shenIDAry"];
    for (int i = 0; i < std::min(int(known.size()), 3); ++i) {
        const int level = talentLevel(hero.record, i);
        const Json line = table("data_shentong_shentong").find(table("data_talent_talent").find(known[i])["shentong"]);
        const Json talent = table("data_talent_talent").find(line["arr_talent"][std::max(level, 1) - 1]);
        if (talent.isNull()) {
            showToast(tr("@MitacNotExist", known[i]));
            continue;
        }
        const Color color = level > 0 ? colors[std::clamp(line["type"].toInt(), 1, 4) - 1] : sleeping;
        words.runs.push_back({fmt::format(" {} {} ", talent["name"].toString(), level), color});
    }
    return words;
}

RichString fatesOf(const LineUpHero& hero) {
    RichString words{{tr("@Fates") + " ", paletteColor("title")}};
    std::set<int> active;
    for (const Json& id : hero.record["relation"]) active.insert(id.toInt());
    for (const int id : FighterData(hero.id, hero.rank).fateIds())
        words.runs.push_back(
            {table("data_jiban_jiban").find(id)["name"].toString() + " ", active.contains(id) ? awake : asleep});
    return words;
}

}  // namespace

struct LineUpView::SlotView {
    Ui ui;
    Node& root;
    bool named = true;

    explicit SlotView(Node& stage) : root(stage.addChild(loadLayout("lineup/slot", ui))) {}

    void name(const std::string& text, AdaptiveColor color) {
        ui.setText("nameLabel", text, color);
        ui.setVisible("nameBoard", named && !text.empty());
    }

    void show(const ItemSlot& slot, const char* glyph, bool glows, bool plus) {
        const bool noSkill = slot.kind == PetSkill && !slot.wornItem;
        const bool filled = slot.wornItem && slot.openingLevel == 0,
                   locked = slot.openingLevel > 0 || noSkill || !slot.inactiveReason.empty();
        ui.setPicture("emptySprite", fmt::format("lineup/empty?glyph={}", locked ? "" : glyph));
        ui.setVisible("emptySprite", !filled);
        ui.setVisible("iconSprite", filled);
        ui.setVisible("lockSprite", locked);
        // Beside an icon the lock is smaller.
        ui["lockSprite"].setScale(filled ? 0.75f : 1);
        ui["lockSprite"].setPosition(ui["emptySprite"].position() + (filled ? Point{24, -24} : Point{0, 5}));
        ui.setVisible("plusSprite", plus);
        ui.setText("levelLabel", "");
        name(slot.openingLevel > 0 ? tr("@LevelOpen", slot.openingLevel) : slot.inactiveReason, paletteColor("note"));
        if (!filled) return;
        const WornItem& worn = *slot.wornItem;
        ui.setIcon("iconSprite", worn,
                   {.cornerText = gradeSuffix(worn.refinementCount()),
                    .isGrey = !slot.inactiveReason.empty(),
                    .hasGlow = glows});
        const bool floors = worn.kind == Manual;
        ui.setText("levelLabel", std::to_string(floors ? worn.record["floor"].toInt(1) : worn.level));
        if (slot.inactiveReason.empty()) name(worn.name(), worn.color());
    }
};

LineUpView::LineUpView(Size size, Options rules, Page page, int place)
    : Widget(size),
      Screen(static_cast<Widget&>(*this)),
      options_(std::move(rules)),
      shownPage_(page),
      shownSlot_(place) {
    setAnchor({0.5f, 0.5f});
    addLayout("lineup/view", *this, size);
    heads_.attachTo(ui["headList"], {.records =
                                         [this] {
                                             if (options_.heads) return options_.heads();
                                             List<SlotHead> all;
                                             for (const LineUpHero& hero : options_.lineUp().heroes())
                                                 all.push_back({SlotHead::Hero, hero.lineUpSlot, 0});
                                             return all;
                                         },
                                     .layout = "lineup/head",
                                     .fillRow = [this](Ui& row, const SlotHead& head) { fillHead(row, head); },
                                     .onRowTap =
                                         [this](const SlotHead& head) {
                                             if (head.kind == SlotHead::Hero) return showSlot(head.slotNumber);
                                             if (options_.onHead) options_.onHead(head);
                                         },
                                     .gap = 0,
                                     .hasArrows = true});
    tabs(
        {pageButtons[0], pageButtons[1], pageButtons[2], pageButtons[3]},
        [this](int to) {
            if (options_.checkPage && !options_.checkPage(Page(to))) return false;
            showPage(Page(to));
            return true;
        },
        page);
    auto& figures = ui.get<PageView>("figures");
    figures.onPageChange([this](int turned) {
        shownSlot_ = turned + 1;
        showHeads();
        showHero();
    });
    onNotice(NoticeKey::lockLists, [&figures] { figures.setScrollLocked(true); });
    onNotice(NoticeKey::unlockLists, [&figures] { figures.setScrollLocked(false); });

    const float height = slotRoom(ui["stage"].size());
    for (int i = 0; i < mostSlots; ++i) {
        auto& slot = *slotViews_.emplace_back(std::make_unique<SlotView>(ui["stage"]));
        slot.named = height >= leastWithName;
        slot.root.setScale(std::min(1.f, height / (slot.named ? slotHeight : nameless)));
        onTap(slot.root, [this, i] {
            const List<ItemSlot> all = itemSlots();
            if (!shownHero() || i >= int(all.size())) return;
            const ItemSlot& tapped = all[std::size_t(i)];
            // Locked slots of other players need no explanation.
            if (tapped.openingLevel > 0 && options_.hasUnwornItemFor)
                showToast(tapped.kind == Book ? tr("@KungfuFuction10Open")
                                              : tr("@CurrLocationXOpen", tapped.openingLevel));
            else if (tapped.openingLevel == 0 && options_.onSlot)
                options_.onSlot(*shownHero(), tapped);
        });
    }
    if (options_.isGuided) nameForGuide("btn_pet", "btn_pet");
    showBackground();
    refresh();
}

LineUpView::~LineUpView() = default;

CheckedPointer<const LineUpHero> LineUpView::shownHero() const {
    return shownEmptySlot_ ? nullptr : options_.lineUp().heroAt(shownSlot_);
}

void LineUpView::refresh() {
    const int most = int(options_.lineUp().heroes().size());
    // A hero has taken the slot meanwhile.
    if (shownEmptySlot_ && shownEmptySlot_ <= most) shownEmptySlot_ = 0;
    shownSlot_ = std::clamp(shownSlot_, 1, std::max(most, 1));
    showHeads();
    showFigures();
    showHero();
}

void LineUpView::showSlot(int lineUpSlot) {
    shownEmptySlot_ = 0;
    shownSlot_ = lineUpSlot;
    refresh();
}

void LineUpView::showEmptySlot(int lineUpSlot) {
    shownEmptySlot_ = lineUpSlot;
    refresh();
}

void LineUpView::showPage(Page page) {
    shownPage_ = page;
    showBackground();
    refresh();
}

void LineUpView::showBackground() {
    const Size room = ui["stage"].size();
    ui.setPicture("backSprite", fmt::format("{}.jpg?w={}&h={}", shownPage_ == Pet ? "pet_bg" : "formation_bg",
                                            room.width, room.height));
}

void LineUpView::showHeads() {
    heads_.refresh();
    // The row only scrolls when another hero is chosen. Otherwise it stays where the player has scrolled it.
    if (const int now = shownEmptySlot_ ? shownEmptySlot_ : shownSlot_; std::exchange(markedHeadIndex_, now) != now)
        heads_.scrollToRow(now - 1);
    // The guide points at the last open slot, which is followed by a locked one.
    if (Ui* last = options_.isGuided ? heads_.rowUi(heads_.rowCount() - 2) : nullptr)
        nameForGuide("zhenrongzhujiemian_btn_erhaowei", (*last)["emptySprite"]);
}

void LineUpView::fillHead(Ui& row, const SlotHead& head) {
    const CheckedPointer<const LineUpHero> hero =
        head.kind == SlotHead::Hero ? options_.lineUp().heroAt(head.slotNumber) : nullptr;
    row["head"].setName(fmt::format("head{}", head.slotNumber));
    row.setVisible("iconSprite", hero);
    row.setVisible("emptySprite", !hero);
    row.setPicture("emptySprite", head.kind == SlotHead::Support ? "lineup/empty?glyph=助" : "lineup/empty");
    row.setVisible("addSprite", head.kind == SlotHead::Empty);
    row.setVisible("lockSprite", head.kind == SlotHead::Locked || head.kind == SlotHead::ClosedSupport);
    row.setText("openLabel", head.kind == SlotHead::Locked ? tr("@LevelOpen", head.openingLevel)
                             : head.kind == SlotHead::ClosedSupport
                                 ? supportLineUp().slot(head.slotNumber).openingPriceText()
                                 : "");
    row.setVisible("selectSprite", shownEmptySlot_ ? head.kind == SlotHead::Empty && head.slotNumber == shownEmptySlot_
                                                   : hero && head.slotNumber == shownSlot_);
    if (hero) row.setIcon("iconSprite", *hero, {.cornerText = gradeSuffix(hero->rank)});
}

// Shows all heroes side by side, or their pets, or the silhouette of an empty slot.
void LineUpView::showFigures() {
    auto& figures = ui.get<PageView>("figures");
    List<std::string> pictures;
    for (const LineUpHero& hero : options_.lineUp().heroes()) {
        const CheckedPointer<const WornItem> pet = petOf(hero);
        pictures.push_back(shownPage_ != Pet   ? hero.largePictureName()
                           : pet               ? pet->largePictureName()
                           : options_.onFigure ? empty
                                               : "lineup/nobody?glyph=宠");
    }
    if (shownEmptySlot_) pictures = {"lineup/nobody"};

    const Size room = figures.size();
    // On low screens the name overlaps the figure.
    const bool low = room.height < lowStage;
    const float under = low ? 10 : 30, top = low ? 56 : 84,
                width = std::min(room.width - 2 * slotWidth + 60, (room.height - top - under) * 0.92f);
    if (const std::string now = fmt::format("{}", fmt::join(pictures, "\n"));
        std::exchange(shownFigures_, now) != now) {
        figures.content().destroyChildren();
        for (const std::string& picture : pictures) {
            auto& page = figures.addPage(std::make_unique<Node>(room));
            auto& figure = page.makeChild<Picture>(picture);
            figure.setName("figure");
            const Size drawn = figure.size();
            figure.setScale(width / drawn.width);
            figure.place({.offset = Point{room.width / 2, under + (room.height - top - under) / 2},
                          .anchor = Point{0.5f, 0.5f}});
            onTap(figure, [this] {
                if (shownEmptySlot_ && options_.onEmptyFigure) return options_.onEmptyFigure();
                if (shownHero() && options_.onFigure) options_.onFigure(*shownHero(), shownPage_);
            });
            if (options_.isGuided)
                nameForGuide(shownEmptySlot_ ? "zhenrong_anniu_yinying" : "zhenrong_hero_image", figure);
            if (shownPage_ != Pet || shownEmptySlot_) continue;
            const Point middle = figure.position() + Point{0, drawn.height * figure.scaleY() * 0.06f};
            page.makeChild<Effect>("pet_unact_particle").place({.offset = middle, .zOrder = -10});
            if (picture == empty) page.makeChild<Effect>("pet_unact_add").place({.offset = middle, .zOrder = 10});
        }
    }
    figures.turnToPage(shownEmptySlot_ ? 0 : shownSlot_ - 1, false);
}

void LineUpView::showHero() {
    const CheckedPointer<const LineUpHero> now = shownHero();
    const CheckedPointer<const WornItem> pet = now && shownPage_ == Pet ? petOf(*now) : nullptr;
    ui.setVisible("nameBoard", now && (shownPage_ != Pet || pet));
    ui.setVisible("petBoard", now && shownPage_ == Pet);
    ui.setText("levelLabel", now ? fmt::format("{}/{}", now->level, now->maxLevel) : "0");
    constexpr const char* values[] = {"hpLabel", "atkLabel", "defLabel1", "defLabel2"};
    for (int i = 0; i < 4; ++i) ui.setText(values[i], now ? now->record["base"][i].toString() : "0");
    ui.get<RichText>("talentLabel").setText(now ? talentsOf(*now) : RichString());
    ui.get<RichText>("fateLabel").setText(now ? fatesOf(*now) : RichString());
    showSlots();
    if (now) {
        const OwnedItem& shown = pet ? static_cast<const OwnedItem&>(*pet) : *now;
        ui.setVisible("jobSprite", !pet);
        ui.setPicture("jobSprite", now->jobIconName());
        ui.setText("nameLabel", pet ? fmt::format("{} {}", levelText(pet->level), pet->name()) : now->name(),
                   shown.color());
        ui.setText("clsLabel", gradeSuffix(shown.rank));
        ui.get<Stars>("stars").setCount(shown.quality());
        if (shownPage_ == Pet) showPet(*now);
    }
    if (options_.onShownChanged) options_.onShownChanged();
}

// Shows the fate of the hero's pet, or which pets would suit a hero without one.
void LineUpView::showPet(const LineUpHero& hero) {
    auto& label = ui.get<RichText>("petLabel");
    const auto fit = [&] {
        ui["petBoard"].setSize({ui["petBoard"].size().width, label.size().height + 2 * 12});
        label.place({.parentShare = Point{0.5f, 0.5f}});
    };
    const CheckedPointer<const WornItem> pet = petOf(hero);
    if (!pet) {
        label.setText(missingPetHint(hero));
        return fit();
    }
    const bool awake = pet->record["fateState"].toInt() != 0;
    const std::string fate = petFateText(pet->id, pet->rank);
    label.setText(fate.empty() ? RichString() : RichString{{fate, paletteColor(awake ? "gold" : "grey")}});
    ui.setVisible("petBoard", !fate.empty());
    fit();
}

List<LineUpView::ItemSlot> LineUpView::itemSlots() const {
    const CheckedPointer<const LineUpHero> now = shownHero();
    // Only empty slots are locked by level. If an item is worn, the server has already decided that its slot is open.
    const auto opensAt = [level = options_.ownerLevel()](const Spot& spot) {
        const int needed = spot.kind == Costume  ? slotUnlockLevel(Feature::Costumes, 0)
                           : spot.kind == Spirit ? slotUnlockLevel(Feature::SpiritSlots, spot.slot - LineUp::Spirit)
                           : spot.kind == Manual ? slotUnlockLevel(Feature::ManualSlots, spot.slot - LineUp::Manual)
                           : spot.kind == Book   ? bookLevel
                                                 : 0;
        return level < needed ? needed : 0;
    };
    List<ItemSlot> all;
    for (const Spot& spot : spots[shownPage_]) {
        ItemSlot slot{spot.kind, spot.slot};
        if (spot.kind == PetSkill) {
            if (const CheckedPointer<const WornItem> pet = now ? petOf(*now) : nullptr)
                all.push_back(skillOf(*pet, spot.slot));
            continue;
        }
        if (spot.kind == Costume) {
            if (shownSlot_ != 1 || !options_.costume) continue;
            if (const CheckedPointer<const OwnedItem> costume = options_.costume()) slot.wornItem = WornItem{*costume};
        } else if (const CheckedPointer<const WornItem> worn = now ? now->wornItem(spot.kind, spot.slot) : nullptr) {
            const CheckedPointer<const OwnedItem> itself =
                options_.completeItem ? options_.completeItem(*worn) : nullptr;
            slot.wornItem = itself ? grown(*worn, *itself) : *worn;
        }
        if (!slot.wornItem) slot.openingLevel = opensAt(spot);
        all.push_back(slot);
    }
    return all;
}

// The two columns stand as low as possible, within reach of a thumb.
void LineUpView::showSlots() {
    const List<ItemSlot> all = itemSlots();
    const std::set<int> shining = shownHero() ? fated(*shownHero()) : std::set<int>();
    const Size room = ui["stage"].size();
    const float height = slotRoom(room);
    const float down = height < leastWithName ? (slotHeight - nameless) / 2 * height / nameless : 0;
    for (std::size_t i = 0; i < slotViews_.size(); ++i) {
        SlotView& view = *slotViews_[i];
        view.root.setVisible(i < all.size() && shownHero());
        if (!view.root.isVisible()) continue;
        const ItemSlot& slot = all[i];
        view.root.setName(fmt::format("slot{}", slot.slotNumber));
        const Spot& spot = *std::ranges::find_if(
            spots[shownPage_], [&](const Spot& one) { return one.kind == slot.kind && one.slot == slot.slotNumber; });
        if (options_.isGuided && shownPage_ == Equipment && slot.slotNumber == 2)
            nameForGuide("equip_weapon_btn", view.root);
        if (options_.isGuided && shownPage_ == Equipment && slot.slotNumber == 5)
            nameForGuide("equip_waigong_btn", view.root);
        view.root.setPosition({spot.column == 0 ? slotWidth / 2 + 4 : room.width - slotWidth / 2 - 4,
                               foot + (float(rows - spot.row) - 0.5f) * height - down});
        const bool free = options_.hasUnwornItemFor &&
                          (slot.wornItem ? slot.wornItem->hasBetter
                                         : options_.hasUnwornItemFor(*shownHero(), slot.kind, slot.slotNumber));
        view.show(slot, spot.glyph, slot.kind == Manual || (slot.wornItem && shining.contains(slot.wornItem->id)),
                  free && slot.openingLevel == 0);
    }
}
