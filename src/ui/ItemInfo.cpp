#include "ui/ItemInfo.h"

#include "data/HeroCard.h"
#include "data/Item.h"
#include "data/Manual.h"
#include "data/Pets.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/ScrollView.h"
#include "engine/Stage.h"
#include "ui/BookFates.h"
#include "ui/Lore.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Stars.h"
#include "ui/SuitView.h"

namespace {

constexpr int life = 21;      // the first of the four plain properties that heroes begin with
constexpr float width = 556;  // of all that has pictures,
constexpr float gap = 12;     // and between the parts

// What the popup says: a few values beside the picture, then the rest, with whatever has pictures around it.
struct Told : Lore {
    std::string title, values;
    List<std::unique_ptr<Node>> above, below;

    void value(const std::string& line) { values += (values.empty() ? "" : "\n") + line; }
};

// Lists of properties and of their values, as tables have them.
std::string properties(const Value& ids, const Value& values, const char* between = "，") {
    List<std::string> all;
    for (int i = 0; i < int(ids.size()); ++i) all.push_back(propertyText(ids[i].toInt(), values[i].toDouble()));
    return fmt::format("{}", fmt::join(all, between));
}

void tellHero(Told& story, const Thing& hero) {
    const HeroCard card(hero.id, std::max(hero.cls, 0));
    constexpr const char* leads[] = {"@Might", "@Wit", "@Command"};
    List<std::string> led;
    for (int i = 0; i < 3; ++i) led.push_back(fmt::format("{} {}", tr(leads[i]), card["lead"][i].toInt()));
    story.value(tr("@Level", fmt::format("1/{}", player().level())));
    story.value(fmt::format("{}", fmt::join(led, "　")));
    for (int i = 0; i < 4; ++i) story.value(propertyText(life + i, card["base"][i].toDouble()));
    if (const Value talents = card["talent"]; talents.size() > 0) {
        story.part("@Talents");
        for (const Value& talent : talents) story.talent(talent);
    }
    story.part("@Skills");
    story.skill(card["skill"][0], Lore::Normal);
    story.skill(card["angerSkill"][0], Lore::Angry);
    if (const auto fates = card.fates(); !fates.empty()) {
        story.part("@Fates");
        for (const int id : fates) story.fate(id, false);
    }
}

void tellEquipment(Told& story, const Thing& piece) {
    const Value row = piece.row();
    if (auto suit = suitOf(piece, {}, width)) story.above.push_back(std::move(suit));  // nobody wears it
    story.value(tr("@Level", 0));
    story.value(properties(row["arr_nature"], row["arr_value"], "\n"));
}

void tellCostume(Told& story, const Thing& costume, int level) {
    const Value row = costume.row();
    story.value(tr("@Level", fmt::format("{}/{}", level, player().level())));
    story.value(properties(row["arr_nature"], row["arr_value"], "\n"));
    story.value(fmt::format("{} {}", tr("@fashionJianghuStar"), row["star"].toInt()));
    story.costume(costume, level, false);
}

void tellBook(Told& story, const Value& row) {
    story.value(tr("@Level", 0));
    story.value(row["arr_nature"].size() > 0 ? properties(row["arr_nature"], row["arr_value"], "\n")
                                             : tr("@ExpAdd", row["exp"]));
    const Value refined = table("data_refine_refine").find(row["id"]);
    const int most = table("data_shangxiansheding_shangxiansheding").find(8)["level"].toInt();
    if (refined["arr_nature1"].size() > 0) story.part("@UnlockedByLevel");
    for (int i = 0; i < int(refined["arr_nature1"].size()); ++i)
        if (const int level = refined["arr_level"][i].toInt(); level <= most)
            story.entry(tr("@Level", level),
                        propertyText(refined["arr_nature1"][i].toInt(), refined["arr_value1"][i].toDouble()));
    story.below = fatesWith(row["id"].toInt(), width);
}

void tellSpirit(Told& story, const Value& row) {
    story.value(table("data_jingyuantype_jingyuantype").find(row["pos"])["name"].toString());
    story.value(tr("@Level", 0));
    story.value(row["arr_nature"].size() > 0 ? properties(row["arr_nature"], row["arr_value"], "\n")
                                             : tr("@zengjiajy") + "+" + row["price"].toString());
}

// As it is once all of it has been studied.
void tellManual(Told& story, const Value& row) {
    const int manual = row["id"].toInt(), floors = row["height"].toInt();
    story.text.pieces.push_back(tr("@ManualProgress", floors, floors, row["number"], row["number"]) + "\n");
    for (const auto& [property, sum] : manualGives(manual)) story.value(propertyText(property, sum, {.decimals = 0}));
    const Teaching lesson = taughtBy(manual, floors);
    story.part(lesson.kind == Teaching::Talent ? "@Talents" : "@Skills");
    story.entry(fmt::format("{}({}/{})", lesson.name, floors, lesson.floors), lesson.text);
}

Told storyOf(const Thing& thing, int level) {
    const Value row = thing.row();
    Told story;
    switch (thing.kind) {
        case ITEM_TYPE::xiake:
            story.title = tr("@HeroInfo");
            tellHero(story, thing);
            break;
        case ITEM_TYPE::zhuangbei:
            story.title = tr("@EquitInfo");
            tellEquipment(story, thing);
            break;
        case ITEM_TYPE::shizhuang:
            story.title = tr("@shizhuang") + tr("@xinxi");
            tellCostume(story, thing, level);
            break;
        case ITEM_TYPE::wuxue:
            story.title = tr("@KungfuInfo");
            tellBook(story, row);
            break;
        case ITEM_TYPE::zhenqi:
            story.title = tr("@zhenqixx");
            tellSpirit(story, row);
            break;
        case ITEM_TYPE::chongwu:
            story.title = tr("@PetInfo");
            story.value(tr("@ExpAdd", row["exp"]));  // of those that only feed others; the rest have their own popup
            break;
        case ITEM_TYPE::cheats:
            story.title = tr("@CheatsInfo");
            tellManual(story, row);
            break;
        default:
            break;  // all others have a card
    }
    story.part("@Introduction", thing.describe());
    if (thing.kind == ITEM_TYPE::xiake) story.part("@AchieveAcess", row["dropway"].toString());
    if (thing.kind == ITEM_TYPE::cheats) story.part("@AchieveAcess", row["dropText"].toString());
    return story;
}

float heightOf(const List<std::unique_ptr<Node>>& parts) {
    float height = 0;
    for (const auto& part : parts) height += part->size().height + gap;
    return height;
}

// Heroes, equipment and whatever else has properties of its own. As high as that needs, if the screen allows it.
struct Info : Popup {
    Info(const Thing& thing, Told story, const std::string& progress, const List<InfoLook::Action>& actions)
        : Popup({.layout = actions.empty() ? "public/thing_info" : "public/thing_actions",
                 .size = sizeForStory(story.text,
                                      (actions.empty() ? 420 : 490) + heightOf(story.above) + heightOf(story.below))}) {
        for (std::size_t i = 0; i < 2 && !actions.empty(); ++i) {
            const std::string button = fmt::format("action{}", i + 1);
            ui.show(button, i < actions.size());
            if (i >= actions.size()) break;
            ui.text(button, actions[i].title);
            onTap(button, [this, what = actions[i].what] {
                onClosed(what);
                close();
            });
        }
        if (actions.empty()) guide("hecheng_congfirm_btn", "closeBtn");
        ui.text("titleLabel", story.title);
        ui.picture("figureSprite", thing.large());
        ui.text("nameLabel", thing.name(), thing.color());
        ui.get<Stars>("stars").set(thing.quality());
        ui.text("progressLabel", progress);
        ui.show("progressLabel", !progress.empty());
        ui.text("valuesLabel", story.values);
        auto& scroll = ui.get<ScrollView>("scroll");
        List<std::unique_ptr<Node>> parts = std::move(story.above);
        parts.push_back(storyPart(std::move(story.text), scroll.size().width));
        std::ranges::move(story.below, std::back_inserter(parts));
        fillWith(scroll, std::move(parts), gap);
    }
};

// Props, materials and gifts, with what is in them.
struct Card : Popup {
    Card(const Thing& thing, const List<Reward>& contents, const InfoLook& look)
        : Popup({.layout = "public/item_info", .size = {560, contents.empty() ? 250.f : 370.f}}) {
        if (thing.kind == ITEM_TYPE::lipin) ui.text("titleLabel", tr("@Gift"));
        ui.icon("iconSprite", thing);
        ui.text("nameLabel", look.name.empty() ? thing.name() : look.name, thing.color());
        ui.text("infoLabel", look.describe.empty() ? thing.describe() : look.describe);
        const bool treasures = Item(thing.id).use() == Item::ToChooseTreasure;
        ui.get<RewardView>("contents").set(contents, [treasures](const Reward&) { return treasures; });
    }
};

struct InfoPopups {
    std::map<ITEM_TYPE, InfoPopup> of;
};

std::unique_ptr<Popup> specialFor(const Thing& thing, const Owned* own, const std::string& progress) {
    const auto& popups = context().service<InfoPopups>().of;
    const auto popup = popups.find(thing.kind);
    return popup == popups.end() ? nullptr : popup->second(thing, own, progress);
}

void show(const Thing& thing, const Owned* own, InfoLook look) {
    const Item item(thing.id);
    const bool isPart = thing.kind == item.kind && item.whole().id > 0;
    const Thing whole = isPart ? item.whole() : thing;
    const bool counted = isPart && look.held >= 0 && item.needed() > 0;
    const std::string progress = counted ? tr("@ProcessToFinish", look.held, item.needed()) : "";
    Told story = storyOf(whole, own ? own->level : 0);
    if (!look.values.empty()) story.values = look.values;
    std::unique_ptr<Popup> popup;
    if (look.actions.empty()) popup = specialFor(whole, own, progress);
    if (popup) {
        // it tells all by itself
    } else if (story.title.empty()) {
        popup = std::make_unique<Card>(thing, thing.kind == item.kind ? item.contents() : List<Reward>(), look);
    } else {
        popup = std::make_unique<Info>(whole, std::move(story), progress, look.actions);
    }
    popup->onClosed(std::move(look.closed));
    openPopup(std::move(popup));
}

}  // namespace

void showInfo(const Thing& thing, InfoLook look) {
    show(thing, nullptr, std::move(look));
}

void showInfo(const Owned& thing, InfoLook look) {
    if (look.values.empty() && !(thing.kind == ITEM_TYPE::chongwu && onlyFeeds(thing)))
        look.values = fmt::format("{}\n{}",
                                  thing.kind == ITEM_TYPE::cheats ? tr("@CheatsCeng", thing.record["floor"].toInt(1))
                                                                  : tr("@Level", thing.level),
                                  fmt::join(thing.properties(), "\n"));
    show(thing, &thing, std::move(look));
}

void setInfoPopup(ITEM_TYPE kind, InfoPopup popup) {
    context().service<InfoPopups>().of[kind] = std::move(popup);
}
