#include "game/Hero/HeroPopup.h"

#include "data/FighterData.h"
#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Hero/HeroAdvancementPopup.h"
#include "game/Hero/HeroFeedingScene.h"
#include "game/Hero/Heroes.h"
#include "game/Hero/TalentView.h"
#include "net/Refetch.h"
#include "net/requests/Hero.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/RichText.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float highest = 1120;
constexpr int lockedMessage = 13, unlockedMessage = 14;
// The slots of the manuals that give a talent and a skill.
constexpr int talentManual = 16, skillManual = 18;
// The properties that follow the four base values in a hero's record.
constexpr int bonuses[] = {61, 62, 63, 64, 65, 66, 75, 76};
// This hero cannot be strengthened.
constexpr int neverFed = 10;

// Returns the id and the floor of the manual that was studied in that slot, or zeros.
std::pair<int, int> studiedIn(const Json& manuals, int slot) {
    for (const Json& manual : manuals)
        if (const int floor = manual["floor"].toInt(); floor > 0 && manual["subpos"].toInt() == slot)
            return {manual["resId"].toInt(), floor};
    return {};
}

// A costume replaces the first two skills of the player's character when its level is high enough.
List<int> skillsOf(const OwnedItem& hero) {
    const FighterData card(hero.id, hero.rank);
    const CheckedPointer<const OwnedItem> costume = hero.isPlayerCharacter() ? player().costumes().inSlot(1) : nullptr;
    const auto skill = [&](const char* column, const char* level) {
        const int own = costume ? costume->row()[column].toInt() : 0;
        return own > 0 && costume->level >= costume->row()[level].toInt() ? own : card.valueAtRank(column).toInt();
    };
    return {skill("skill", "unlockskill"), skill("angerSkill", "unlockanger"), card.valueAtRank("groupSkill").toInt()};
}

// Names the heroes who take part in the joint attack.
std::string partnersOf(const FighterData& card) {
    List<std::string> names;
    for (const Json& partner : card["groupNeed"]) names.push_back(Item::hero(partner.toInt()).name());
    return names.empty() ? "" : tr("@JointWith", fmt::format("{}", fmt::join(names, "、")));
}

RichString loreOf(const OwnedItem& hero, const Json& manuals) {
    ItemDescription lore;
    const FighterData card(hero.id, hero.rank);
    if (const auto [manual, floor] = studiedIn(manuals, talentManual); manual)
        lore.addManual(manual, floor, hero.rank > 0);
    lore.addSection("@Skills");
    const auto [art, floor] = studiedIn(manuals, skillManual);
    const ManualSkill::Kind studied = art ? manualSkillAt(art, floor).kind : ManualSkill::Talent;
    const List<int> skills = skillsOf(hero);
    const auto tell = [&](ItemDescription::SkillKind kind, bool replaced, const std::string& note = "") {
        if (skills[kind] > 0) lore.addSkill(skills[kind], kind, replaced ? tr("@SkillReplaced") : note, !replaced);
    };
    tell(ItemDescription::Normal, studied == ManualSkill::OrdinaryAttack);
    tell(ItemDescription::Angry, studied == ManualSkill::RageAttack);
    tell(ItemDescription::Joint, false, partnersOf(card));
    if (art) lore.addManual(art, floor);
    if (const List<int> fates = card.fateIds(); !fates.empty()) {
        lore.addSection("@Fates");
        const Json active = hero.record["relation"];
        for (const int fate : fates) lore.addFate(fate, active.containsNumber(fate));
    }
    lore.addSection("@Introduction", card.description());
    lore.addSection("@AchieveAcess", card["dropway"].toString());
    return lore.content;
}

// Bonuses of 0 are shown in a weaker colour.
void showBonuses(Ui& ui, const Json& base) {
    for (int i = 0; i < int(std::size(bonuses)); ++i) {
        const double value = base[4 + i].toDouble();
        ui.setText(fmt::format("bonusName{}", i + 1), propertyName(bonuses[i]));
        ui.setText(fmt::format("bonusValue{}", i + 1), propertyValueText(bonuses[i], value),
                   paletteColor(value == 0 ? "note" : "good"));
    }
}

}  // namespace

HeroPopup::HeroPopup(Options options)
    : Popup({.layout = "hero/hero", .panelSize = popupSizeForHeight(highest)}),
      hero_(std::move(options.hero)),
      openedFrom_(options.openedFrom) {
    ui.setVisible("changeBtn", bool(options.onReplace));
    ui.setVisible("qiangHuBtn", false);
    ui.setVisible("jinJieBtn", false);
    ui.setVisible("lock_btn", false);
    onTap("changeBtn", [this, replace = std::move(options.onReplace)] {
        notifyOpener(replace);
        close();
    });
    onTap("qiangHuBtn", [this] { openFeeding(); });
    if (openedFrom_ == HeroDetailsOrigin::Recruiting) ui.setText("jinJieBtn", tr("@Confirm"));
    onTap("jinJieBtn", [this] { openedFrom_ == HeroDetailsOrigin::Recruiting ? close() : openAdvancement(); });
    onTap("lock_btn", [this] { setLocked(!hero()->isLocked); });
    nameForGuide("hero_info_qianghua_btn", "qiangHuBtn");
    nameForGuide("heroinfo_close_btn", "closeBtn");
    if (hero()) ui.get<ItemCard>("card").showItem(*hero(), gradeSuffix(hero()->rank));
}

// The hero may have been strengthened on another screen.
void HeroPopup::onEnter() {
    Popup::onEnter();
    refetch();
}

void HeroPopup::refetch() {
    const auto ask = [this] {
        fetchWithRetries(*this, request::heroDetails, {{"cid", hero_}}, [this](const Json& reply) {
            player().heroes().update(reply["1"]);
            showHero(reply);
        });
    };
    if (!hero() || !hero()->isPlayerCharacter()) return ask();
    ::refetch(*this, {ItemKind::Costume}, ask);  // The costume may replace skills.
}

void HeroPopup::showHero(const Json& reply) {
    if (!this->hero()) return;
    const OwnedItem& hero = *this->hero();
    const Json base = hero.record["base"], lead = hero.record["lead"];
    ui.get<ItemCard>("card").showItem(hero, gradeSuffix(hero.rank));
    ui.setText("levelLabel", fmt::format("{}/{}", hero.level, reply["2"].toString(tr("@NoMClevel"))));
    for (int i = 0; i < 3; ++i) ui.setText(fmt::format("leadLabel{}", i + 1), lead[i].toString());

    const bool own = hero.isPlayerCharacter(), isNew = openedFrom_ == HeroDetailsOrigin::Recruiting;
    ui.setVisible("qiangHuBtn", !isNew && !own && hero.id != neverFed);
    ui.setVisible("jinJieBtn", hero.row()["advance"].toInt() == 1);
    if (!isNew) showFeatureLock(ui["jinJieBtn"], Feature::HeroAdvancement);
    ui.setVisible("lock_btn", openedFrom_ == HeroDetailsOrigin::HeroList && !own);
    ui.setPicture("lock_btn", hero.isLocked ? "lock" : "lock/open");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float width = scroll.size().width - 8;
    List<std::unique_ptr<Node>> parts;
    const bool hasBonuses = base.size() > 4;
    if (hasBonuses) parts.push_back(loadLayout("hero/bonuses", ui));
    const auto showWorth = [this, hasBonuses] {
        const Json worth = this->hero()->record["base"];
        for (int i = 0; i < 4; ++i) ui.setText(fmt::format("baseLabel{}", i + 1), worth[i].toString());
        if (hasBonuses) showBonuses(ui, worth);
    };
    showWorth();
    const auto renewWorth = [this, showWorth] {
        const auto then = [=, this](const Json& now) {
            player().heroes().update(now["1"]);
            if (this->hero()) showWorth();
        };
        fetchWithRetries(*this, {request::heroDetails, {{"cid", hero_}}, {.then = then, .isBackground = true}});
    };
    if (hero.record["shenIDAry"].size() > 0)
        parts.push_back(std::make_unique<TalentView>(width, hero_, !isNew, renewWorth));
    parts.push_back(makeTextSection(loreOf(hero, reply["3"]), width));
    setScrollContent(scroll, std::move(parts));
}

void HeroPopup::setLocked(bool isLocked) {
    const auto keep = [=, object = hero_](const Json&) {
        player().heroes().update(Json::object({{"_id", object}, {"lock", int(isLocked)}}));
    };
    const auto then = [=, this](const Json&) {
        ui.setPicture("lock_btn", isLocked ? "lock" : "lock/open");
        showToast(messageText(isLocked ? lockedMessage : unlockedMessage));
    };
    send(request::lockHero, {{"id", hero_}, {"lock", int(isLocked)}},
         {.updateModels = keep, .then = then, .onLostReply = [this] { refetch(); }});
}

void HeroPopup::openFeeding() {
    openHeroFeeding(*this, hero_);
}

void HeroPopup::openAdvancement() {
    if (!checkAccess(Feature::HeroAdvancement)) return;
    open<HeroAdvancementPopup>({.hero = hero_}).onClosed([this] { refetch(); });
}
