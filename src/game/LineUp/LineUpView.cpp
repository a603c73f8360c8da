#include "game/LineUp/LineUpView.h"

#include <set>

#include "data/HeroCard.h"
#include "data/Levels.h"
#include "data/Notices.h"
#include "data/Pets.h"
#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Player/Supporters.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/Stars.h"
#include "ui/Toast.h"

namespace {

const SomeRows someFates{"data_jiban_jiban", {"cond1", "cond2"}};

using enum ITEM_TYPE;

// Where a slot stands, in two columns of four beside the figure, and the character that tells what it is for.
struct Spot {
    ITEM_TYPE kind;
    int slot, column, row;
    const char* glyph;
};
const List<Spot> spots[] = {
    {{zhuangbei, 1, 0, 0, "盔"},
     {zhuangbei, 2, 0, 1, "兵"},
     {wuxue, 5, 0, 2, "内"},
     {shizhuang, LineUp::Costume, 0, 3, "衣"},
     {zhuangbei, 3, 1, 0, "佩"},
     {zhuangbei, 4, 1, 1, "甲"},
     {wuxue, 6, 1, 2, "外"}},
    {{zhenqi, 7, 0, 0, "气"},
     {zhenqi, 8, 0, 1, "气"},
     {zhenqi, 9, 0, 2, "气"},
     {zhenqi, 10, 0, 3, "气"},
     {zhenqi, 11, 1, 0, "气"},
     {zhenqi, 12, 1, 1, "气"},
     {zhenqi, 13, 1, 2, "气"},
     {zhenqi, 14, 1, 3, "气"}},
    {{chongwu_jineng, 1, 0, 1, "技"},
     {chongwu_jineng, 2, 0, 2, "技"},
     {chongwu_jineng, 3, 1, 1, "技"},
     {chongwu_jineng, 4, 1, 2, "技"}},
    {{cheats, 16, 0, 1, "心"}, {cheats, 17, 1, 1, "心"}, {cheats, 18, 0, 2, "绝"}},
};
constexpr int rows = 4, mostSlots = 8, bookLevel = 10;
constexpr float slotHeight = 108, slotWidth = 116, mostHeight = 124;
constexpr float lowStage = 360;
constexpr const char* empty = "lineup/nobody?glyph=";  // somebody can come here
constexpr float nameless = 88, leastWithName = 92;     // on wide screens there is no room for names

constexpr float foot = 8;  // below the slots: notes on locked tabs reach up to there

float slotRoom(Size stage) {
    return std::min((stage.height - foot) / rows, mostHeight);
}

constexpr const char* pageButtons[] = {"btn_zhuangbei", "btn_zhenqi", "btn_pet", "btn_cheats"};

const Worn* petOf(const LineUpHero& hero) {
    return hero.worn(chongwu, LineUp::Pet);
}

// Things that an active fate of the hero names stand out among what he wears.
std::set<int> fated(const LineUpHero& hero) {
    std::set<int> things;
    for (const Value& id : hero.record["relation"]) {
        const Value fate = table("data_jiban_jiban").find(id);
        if (fate["type"].toInt() == 2 || fate["type"].toInt() == 3)
            for (const Value& thing : fate["cond1"]) things.insert(thing.toInt());
    }
    return things;
}

LineUpView::Slot skillOf(const Worn& pet, int number) {
    LineUpView::Slot slot{chongwu_jineng, number};
    const List<PetSkill> skills = skillsOf(pet);
    if (number > int(skills.size())) return slot;
    const PetSkill& skill = skills[std::size_t(number - 1)];
    slot.worn.emplace();
    static_cast<Thing&>(*slot.worn) = skill;
    slot.worn->level = skill.level;
    if (skill.opensAt > 0) slot.note = tr("@SkillJinJieUnlock", skill.opensAt);
    return slot;
}

// Of the player's own things the line-up may leave out how far they have grown.
Worn grown(Worn worn, const Owned& itself) {
    if (!worn.record.has("level")) worn.level = itself.level;
    worn.record = worn.record.with({{"propsN", itself.record["propsN"]}});
    return worn;
}

constexpr Color sleeping = rgb(0x7f7f7f), asleep = rgb(0x777777), awake = rgb(0xd85e00);

// The talents that he has been taught, in the colour of their kind; the others grey.
Words talentsOf(const LineUpHero& hero) {
    constexpr Color colors[] = {rgb(0xd62000), rgb(0x1f8a2a), rgb(0x1c5eab), rgb(0xb0660e)};
    Words words{{tr("@Talents") + " ", palette("title")}};
    const Value known = hero.record["shenIDAry"];
    for (int i = 0; i < std::min(int(known.size()), 3); ++i) {
        const int level = talentLevel(hero.record, i);
        const Value line = table("data_shentong_shentong").find(table("data_talent_talent").find(known[i])["shentong"]);
        const Value talent = table("data_talent_talent").find(line["arr_talent"][std::max(level, 1) - 1]);
        if (talent.isNull()) {
            toast(tr("@MitacNotExist", known[i]));
            continue;
        }
        const Color color = level > 0 ? colors[std::clamp(line["type"].toInt(), 1, 4) - 1] : sleeping;
        words.pieces.push_back({fmt::format(" {} {} ", talent["name"].toString(), level), color});
    }
    return words;
}

Words fatesOf(const LineUpHero& hero) {
    Words words{{tr("@Fates") + " ", palette("title")}};
    std::set<int> active;
    for (const Value& id : hero.record["relation"]) active.insert(id.toInt());
    for (const int id : HeroCard(hero.id, hero.cls).fates())
        words.pieces.push_back(
            {table("data_jiban_jiban").find(id)["name"].toString() + " ", active.contains(id) ? awake : asleep});
    return words;
}

}  // namespace

struct LineUpView::SlotView {
    Ui ui;
    Node& root;
    bool named = true;  // there is room for it

    explicit SlotView(Node& stage) : root(stage.add(loadLayout("lineup/slot", ui))) {}

    void name(const std::string& text, Ink color) {
        ui.text("nameLabel", text, color);
        ui.show("nameBoard", named && !text.empty());
    }

    void show(const Slot& slot, const char* glyph, bool glows, bool plus) {
        const bool noSkill = slot.kind == chongwu_jineng && !slot.worn;
        const bool filled = slot.worn && slot.opensAt == 0, locked = slot.opensAt > 0 || noSkill || !slot.note.empty();
        ui.picture("emptySprite", fmt::format("lineup/empty?glyph={}", locked ? "" : glyph));
        ui.show("emptySprite", !filled);
        ui.show("iconSprite", filled);
        ui.show("lockSprite", locked);
        ui["lockSprite"].setScale(filled ? 0.75f : 1);  // beside what can be read there already
        ui["lockSprite"].setPosition(ui["emptySprite"].position() + (filled ? Point{24, -24} : Point{0, 5}));
        ui.show("plusSprite", plus);
        ui.text("levelLabel", "");
        name(slot.opensAt > 0 ? tr("@LevelOpen", slot.opensAt) : slot.note, palette("note"));
        if (!filled) return;
        const Worn& worn = *slot.worn;
        ui.icon("iconSprite", worn, {.note = gradeNote(worn.refined()), .grey = !slot.note.empty(), .glow = glows});
        const bool floors = worn.kind == cheats;
        ui.text("levelLabel", std::to_string(floors ? worn.record["floor"].toInt(1) : worn.level));
        if (slot.note.empty()) name(worn.name(), worn.color());
    }
};

LineUpView::LineUpView(Size size, Rules rules, Page page, int place)
    : Widget(size), Screen(static_cast<Widget&>(*this)), rules_(std::move(rules)), page_(page), place_(place) {
    setAnchor({0.5f, 0.5f});
    load("lineup/view", *this, size);
    heads_.open(ui["headList"], {.rows =
                                     [this] {
                                         if (rules_.heads) return rules_.heads();
                                         List<Head> all;
                                         for (const LineUpHero& hero : rules_.lineUp().fighters())
                                             all.push_back({Head::Hero, hero.place, 0});
                                         return all;
                                     },
                                 .layout = "lineup/head",
                                 .bind = [this](Ui& row, const Head& head) { bindHead(row, head); },
                                 .tap =
                                     [this](const Head& head) {
                                         if (head.what == Head::Hero) return show(head.number);
                                         if (rules_.onHead) rules_.onHead(head);
                                     },
                                 .gap = 0,
                                 .arrows = true});
    tabs(
        {pageButtons[0], pageButtons[1], pageButtons[2], pageButtons[3]},
        [this](int to) {
            if (rules_.mayTurn && !rules_.mayTurn(Page(to))) return false;
            turn(Page(to));
            return true;
        },
        page);
    auto& figures = ui.get<PageView>("figures");
    figures.onTurn([this](int turned) {
        place_ = turned + 1;
        showHeads();
        showHero();
    });
    on(NoticeKey::LOCK_TABLEVIEW, [&figures] { figures.setLocked(true); });
    on(NoticeKey::UNLOCK_TABLEVIEW, [&figures] { figures.setLocked(false); });

    const float height = slotRoom(ui["stage"].size());
    for (int i = 0; i < mostSlots; ++i) {
        auto& slot = *slots_.emplace_back(std::make_unique<SlotView>(ui["stage"]));
        slot.named = height >= leastWithName;
        slot.root.setScale(std::min(1.f, height / (slot.named ? slotHeight : nameless)));
        onTap(slot.root, [this, i] {
            const List<Slot> all = slots();
            if (!hero() || i >= int(all.size())) return;
            const Slot& tapped = all[std::size_t(i)];
            if (tapped.opensAt > 0 && rules_.hasFree)  // in somebody else's it is his matter
                toast(tapped.kind == wuxue ? tr("@KungfuFuction10Open") : tr("@CurrLocationXOpen", tapped.opensAt));
            else if (tapped.opensAt == 0 && rules_.onSlot)
                rules_.onSlot(*hero(), tapped);
        });
    }
    if (rules_.guided) guide("btn_pet", "btn_pet");
    showGround();
    refresh();
}

LineUpView::~LineUpView() = default;

Maybe<const LineUpHero> LineUpView::hero() const {
    return free_ ? nullptr : rules_.lineUp().at(place_);
}

void LineUpView::refresh() {
    const int most = int(rules_.lineUp().fighters().size());
    if (free_ && free_ <= most) free_ = 0;  // somebody has come
    place_ = std::clamp(place_, 1, std::max(most, 1));
    showHeads();
    showFigures();
    showHero();
}

void LineUpView::show(int place) {
    free_ = 0;
    place_ = place;
    refresh();
}

void LineUpView::showFree(int place) {
    free_ = place;
    refresh();
}

void LineUpView::turn(Page page) {
    page_ = page;
    showGround();
    refresh();
}

void LineUpView::showGround() {
    const Size room = ui["stage"].size();
    ui.picture("backSprite",
               fmt::format("{}.jpg?w={}&h={}", page_ == Pet ? "pet_bg" : "formation_bg", room.width, room.height));
}

void LineUpView::showHeads() {
    heads_.refresh();
    // Whoever has pushed the row elsewhere finds it there until he chooses somebody.
    if (const int now = free_ ? free_ : place_; std::exchange(marked_, now) != now) heads_.show(now - 1);
    // The last one that is open: the one after it is locked.
    if (Ui* last = rules_.guided ? heads_.rowUi(heads_.count() - 2) : nullptr)
        guide("zhenrongzhujiemian_btn_erhaowei", (*last)["emptySprite"]);  // which is there while nobody is
}

void LineUpView::bindHead(Ui& row, const Head& head) {
    const Maybe<const LineUpHero> hero = head.what == Head::Hero ? rules_.lineUp().at(head.number) : nullptr;
    row["head"].setName(fmt::format("head{}", head.number));
    row.show("iconSprite", hero);
    row.show("emptySprite", !hero);
    row.picture("emptySprite", head.what == Head::Support ? "lineup/empty?glyph=助" : "lineup/empty");
    row.show("addSprite", head.what == Head::Free);
    row.show("lockSprite", head.what == Head::Locked || head.what == Head::Closed);
    row.text("openLabel", head.what == Head::Locked   ? tr("@LevelOpen", head.opensAt)
                          : head.what == Head::Closed ? supporters().place(head.number).price()
                                                      : "");
    row.show("selectSprite", free_ ? head.what == Head::Free && head.number == free_ : hero && head.number == place_);
    if (hero) row.icon("iconSprite", *hero, {.note = gradeNote(hero->cls)});
}

// All heroes side by side, or their pets, or the shadow of somebody who is still to come.
void LineUpView::showFigures() {
    auto& figures = ui.get<PageView>("figures");
    List<std::string> pictures;
    for (const LineUpHero& hero : rules_.lineUp().fighters()) {
        const Maybe<const Worn> pet = petOf(hero);
        pictures.push_back(page_ != Pet      ? hero.large()
                           : pet             ? pet->large()
                           : rules_.onFigure ? empty
                                             : "lineup/nobody?glyph=宠");
    }
    if (free_) pictures = {"lineup/nobody"};

    const Size room = figures.size();
    const bool low = room.height < lowStage;  // there the name stands over the figure's edge
    const float under = low ? 10 : 30, top = low ? 56 : 84,
                width = std::min(room.width - 2 * slotWidth + 60, (room.height - top - under) * 0.92f);
    if (const std::string now = fmt::format("{}", fmt::join(pictures, "\n")); std::exchange(figures_, now) != now) {
        figures.content().removeChildren();
        for (const std::string& picture : pictures) {
            auto& page = figures.addPage(std::make_unique<Node>(room));
            auto& figure = page.make<Picture>(picture);
            figure.setName("figure");
            const Size drawn = figure.size();
            figure.setScale(width / drawn.width);
            figure.place(
                {.at = Point{room.width / 2, under + (room.height - top - under) / 2}, .anchor = Point{0.5f, 0.5f}});
            onTap(figure, [this] {
                if (free_ && rules_.onShadow) return rules_.onShadow();
                if (hero() && rules_.onFigure) rules_.onFigure(*hero(), page_);
            });
            if (rules_.guided) guide(free_ ? "zhenrong_anniu_yinying" : "zhenrong_hero_image", figure);
            if (page_ != Pet || free_) continue;
            const Point middle = figure.position() + Point{0, drawn.height * figure.scaleY() * 0.06f};
            page.make<Effect>("pet_unact_particle").place({.at = middle, .z = -10});
            if (picture == empty) page.make<Effect>("pet_unact_add").place({.at = middle, .z = 10});
        }
    }
    figures.turnTo(free_ ? 0 : place_ - 1, false);
}

void LineUpView::showHero() {
    const Maybe<const LineUpHero> now = hero();
    const Maybe<const Worn> pet = now && page_ == Pet ? petOf(*now) : nullptr;
    ui.show("nameBoard", now && (page_ != Pet || pet));
    ui.show("petBoard", now && page_ == Pet);
    ui.text("levelLabel", now ? fmt::format("{}/{}", now->level, now->levelLimit) : "0");
    constexpr const char* values[] = {"hpLabel", "atkLabel", "defLabel1", "defLabel2"};
    for (int i = 0; i < 4; ++i) ui.text(values[i], now ? now->record["base"][i].toString() : "0");
    ui.get<RichText>("talentLabel").setWords(now ? talentsOf(*now) : Words());
    ui.get<RichText>("fateLabel").setWords(now ? fatesOf(*now) : Words());
    showSlots();
    if (now) {
        const Owned& shown = pet ? static_cast<const Owned&>(*pet) : *now;
        ui.show("jobSprite", !pet);
        ui.picture("jobSprite", now->job());
        ui.text("nameLabel", pet ? fmt::format("{} {}", levelText(pet->level), pet->name()) : now->name(),
                shown.color());
        ui.text("clsLabel", gradeNote(shown.cls));
        ui.get<Stars>("stars").set(shown.quality());
        if (page_ == Pet) showPet(*now);
    }
    if (rules_.onPage) rules_.onPage();
}

// The pet's name and fate; where there is none: whom the hero would get on with.
void LineUpView::showPet(const LineUpHero& hero) {
    auto& label = ui.get<RichText>("petLabel");
    const auto fit = [&] {
        ui["petBoard"].setSize({ui["petBoard"].size().width, label.size().height + 2 * 12});
        label.place({.from = Point{0.5f, 0.5f}});
    };
    const Maybe<const Worn> pet = petOf(hero);
    if (!pet) {
        label.setWords(petHint(hero));
        return fit();
    }
    const bool awake = pet->record["fateState"].toInt() != 0;
    const std::string fate = petFate(pet->id, pet->cls);
    label.setWords(fate.empty() ? Words() : Words{{fate, palette(awake ? "gold" : "grey")}});
    ui.show("petBoard", !fate.empty());
    fit();
}

List<LineUpView::Slot> LineUpView::slots() const {
    const Maybe<const LineUpHero> now = hero();
    // The level that an empty slot waits for. What somebody wears is always shown: the servers know better than the
    // tables whether its slot is open.
    const auto opensAt = [level = rules_.level()](const Spot& spot) {
        const int needed = spot.kind == shizhuang ? placeLevel(OPENCHECK_TYPE::Fashion, 0)
                           : spot.kind == zhenqi  ? placeLevel(OPENCHECK_TYPE::ZhenQi, spot.slot - LineUp::Spirit)
                           : spot.kind == cheats  ? placeLevel(OPENCHECK_TYPE::CheatsOpen, spot.slot - LineUp::Manual)
                           : spot.kind == wuxue   ? bookLevel
                                                  : 0;
        return level < needed ? needed : 0;
    };
    List<Slot> all;
    for (const Spot& spot : spots[page_]) {
        Slot slot{spot.kind, spot.slot};
        if (spot.kind == chongwu_jineng) {
            if (const Maybe<const Worn> pet = now ? petOf(*now) : nullptr) all.push_back(skillOf(*pet, spot.slot));
            continue;
        }
        if (spot.kind == shizhuang) {
            if (place_ != 1 || !rules_.costume) continue;
            if (const Maybe<const Owned> costume = rules_.costume()) slot.worn = Worn{*costume};
        } else if (const Maybe<const Worn> worn = now ? now->worn(spot.kind, spot.slot) : nullptr) {
            const Maybe<const Owned> itself = rules_.known ? rules_.known(*worn) : nullptr;
            slot.worn = itself ? grown(*worn, *itself) : *worn;
        }
        if (!slot.worn) slot.opensAt = opensAt(spot);
        all.push_back(slot);
    }
    return all;
}

// Two columns that stand as low as they can, where a thumb reaches them.
void LineUpView::showSlots() {
    const List<Slot> all = slots();
    const std::set<int> shining = hero() ? fated(*hero()) : std::set<int>();
    const Size room = ui["stage"].size();
    const float height = slotRoom(room);
    const float down = height < leastWithName ? (slotHeight - nameless) / 2 * height / nameless : 0;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        SlotView& view = *slots_[i];
        view.root.setVisible(i < all.size() && hero());
        if (!view.root.visible()) continue;
        const Slot& slot = all[i];
        view.root.setName(fmt::format("slot{}", slot.number));
        const Spot& spot = *std::ranges::find_if(
            spots[page_], [&](const Spot& one) { return one.kind == slot.kind && one.slot == slot.number; });
        if (rules_.guided && page_ == Equipment && slot.number == 2) guide("equip_weapon_btn", view.root);
        if (rules_.guided && page_ == Equipment && slot.number == 5) guide("equip_waigong_btn", view.root);
        view.root.setPosition({spot.column == 0 ? slotWidth / 2 + 4 : room.width - slotWidth / 2 - 4,
                               foot + (float(rows - spot.row) - 0.5f) * height - down});
        const bool free =
            rules_.hasFree && (slot.worn ? slot.worn->better : rules_.hasFree(*hero(), slot.kind, slot.number));
        view.show(slot, spot.glyph, slot.kind == cheats || (slot.worn && shining.contains(slot.worn->id)),
                  free && slot.opensAt == 0);
    }
}
