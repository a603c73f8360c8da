/*
 * Presents a hero's level, values, skills and fates, and leads on to feeding, advancement and
 * locking. What the player's data already holds is drawn first, and `refetch` then asks the server
 * for the details. `loadAndShow` stores the reply before it reads the hero back, because the popup
 * itself keeps just his instance id. `refetch` runs when the scene becomes active, after the
 * advancement popup closes and when the reply to a lock request is lost.
 */
#include "game/Hero/HeroPopup.h"

#include "data/FighterDefinition.h"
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
#include "ui/FeatureLock.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/PopupSize.h"
#include "ui/RichText.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float maxPanelHeight = 1120;
constexpr int lockedMessage = 13, unlockedMessage = 14;
// The slots of the manuals that give a talent and a skill.
constexpr int talentManualSlot = 16, skillManualSlot = 18;
// The properties that follow the four base values in a hero's record.
constexpr int bonusPropertyIds[] = {61, 62, 63, 64, 65, 66, 75, 76};
// This hero cannot be strengthened.
constexpr int unfeedableHeroId = 10;

// Returns the id and the floor of the manual that was studied in that slot, or zeros.
std::pair<int, int> studiedManual(const Json& manuals, int slot) {
    // A manual counts as studied from floor 1 on. One that lies in the slot with floor 0 gives the
    // same result as an empty slot, and callers test the id for 0.
    for (const Json& manual : manuals)
        if (const int floor = manual["floor"].toInt(); floor > 0 && manual["subpos"].toInt() == slot)
            return {manual["resId"].toInt(), floor};
    return {};
}

// A costume replaces the first two skills of the player's character when its level is high enough.
List<int> skillIdsOf(const OwnedItem& hero) {
    const FighterDefinition card(hero.id, hero.rank);
    const CheckedPointer<const OwnedItem> costume =
        hero.isAnyPlayersCharacter() ? player().costumes().inSlot(1) : nullptr;
    // Looks up one skill in two places. The costume's column is used if it holds an id above 0 and
    // the costume's level has reached the threshold: with an `unlockanger` of 30, a costume at
    // level 30 replaces the rage attack and one at 29 doesn't. Otherwise the hero's own skill at
    // his present rank applies.
    const auto skill = [&](const char* column, const char* level) {
        const int costumeSkill = costume ? costume->row()[column].toInt() : 0;
        return costumeSkill > 0 && costume->level >= costume->row()[level].toInt() ? costumeSkill
                                                                                   : card.valueAtRank(column).toInt();
    };
    // The positions must agree with `ItemDescription::SkillKind`, because `descriptionOf` uses its
    // values as indexes into this list.
    return {skill("skill", "unlockskill"), skill("angerSkill", "unlockanger"), card.valueAtRank("groupSkill").toInt()};
}

// Names the heroes who take part in the joint attack.
std::string jointAttackText(const FighterDefinition& card) {
    // An empty `groupNeed` gives an empty text instead of a phrase without names.
    List<std::string> names;
    for (const Json& partner : card["groupNeed"]) names.push_back(Item::hero(partner.toInt()).name());
    return names.empty() ? "" : tr("@JointWith", fmt::format("{}", fmt::join(names, "、")));
}

RichString descriptionOf(const OwnedItem& hero, const Json& manuals) {
    ItemDescription description;
    const FighterDefinition card(hero.id, hero.rank);
    if (const auto [manual, floor] = studiedManual(manuals, talentManualSlot); manual)
        description.addManualAbilitySection(manual, floor, hero.rank > 0);
    description.addSection("@Skills");
    const auto [skillManualId, floor] = studiedManual(manuals, skillManualSlot);
    // `Talent` stands in when no manual was studied. Neither attack is compared with it below, so
    // both count as not replaced.
    const ManualAbility::Kind studied =
        skillManualId ? manualAbilityAt(skillManualId, floor).kind : ManualAbility::Talent;
    const List<int> skills = skillIdsOf(hero);
    // Skips a skill with the id 0. The notice about a replacement displaces `note`, and the last
    // argument tells `addSkill` whether the skill is still in use.
    const auto addSkill = [&](ItemDescription::SkillKind kind, bool isReplaced, const std::string& note = "") {
        if (skills[kind] > 0)
            description.addSkill(skills[kind], kind, isReplaced ? tr("@SkillReplaced") : note, !isReplaced);
    };
    addSkill(ItemDescription::OrdinaryAttack, studied == ManualAbility::OrdinaryAttack);
    addSkill(ItemDescription::RageAttack, studied == ManualAbility::RageAttack);
    addSkill(ItemDescription::JointAttack, false, jointAttackText(card));
    // Follows the skills, so that the player finds what the manual teaches right below the attack
    // marked as replaced.
    if (skillManualId) description.addManualAbilitySection(skillManualId, floor);
    if (const List<int> fates = card.possibleFateIds(); !fates.empty()) {
        description.addSection("@Fates");
        // The card supplies the fates that are possible for this hero, and his record supplies the
        // active ones. Both kinds are listed.
        const Json active = hero.record["relation"];
        for (const int fate : fates) description.addFate(fate, active.containsNumber(fate));
    }
    description.addSection("@Introduction", card.description());
    description.addSection("@AchieveAcess", card["dropway"].toString());
    return description.content;
}

// Bonuses of 0 are shown in a weaker colour.
void showBonuses(Ui& ui, const Json& base) {
    for (int i = 0; i < int(std::size(bonusPropertyIds)); ++i) {
        // The first four entries are the base values, so the bonuses start at index 4. The labels
        // count from 1: for i = 0, `base[4]` goes to `bonusValue1`.
        const double value = base[4 + i].toDouble();
        ui.setText(fmt::format("bonusName{}", i + 1), propertyName(bonusPropertyIds[i]));
        ui.setText(fmt::format("bonusValue{}", i + 1), signedPropertyValueText(bonusPropertyIds[i], value),
                   paletteColor(value == 0 ? "note" : "good"));
    }
}

}  // namespace

HeroPopup::HeroPopup(Options options)
    : Popup({.layout = "hero/hero", .panelSize = popupSizeForHeight(maxPanelHeight)}),
      heroInstanceId_(std::move(options.heroInstanceId)),
      openedFrom_(options.openedFrom) {
    ui.setVisible("changeBtn", bool(options.onReplace));
    // Whether these three are offered depends on the hero's details, so they stay hidden until
    // `loadAndShow` has them.
    ui.setVisible("qiangHuBtn", false);
    ui.setVisible("jinJieBtn", false);
    ui.setVisible("lock_btn", false);
    // The handler is moved into the lambda, so `options.onReplace` must not be read after this
    // line. The opener is told before the popup closes.
    onTap("changeBtn", [this, replace = std::move(options.onReplace)] {
        notifyOpener(replace);
        close();
    });
    onTap("qiangHuBtn", [this] { openFeedingScene(); });
    if (openedFrom_ == HeroDetailsOrigin::Recruiting) ui.setText("jinJieBtn", tr("@Confirm"));
    // One button serves two purposes: after recruiting it closes the popup, otherwise it leads to
    // the advancement.
    onTap("jinJieBtn", [this] { openedFrom_ == HeroDetailsOrigin::Recruiting ? close() : checkThenOpenAdvancement(); });
    onTap("lock_btn", [this] { sendLockChange(!hero()->isLockedByPlayer); });
    nameForGuide("hero_info_qianghua_btn", "qiangHuBtn");
    nameForGuide("heroinfo_close_btn", "closeBtn");
    if (hero()) ui.get<ItemCard>("card").showItem(*hero(), gradeSuffix(hero()->rank));
}

// The hero may have been strengthened on another screen.
void HeroPopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    refetch();
}

void HeroPopup::refetch() {
    const auto fetchDetails = [this] {
        fetchUntilSuccessful(*this, request::heroDetails, {{"cid", heroInstanceId_}},
                             [this](const Json& reply) { loadAndShow(reply); });
    };
    // If the hero isn't stored yet, it can't be told whether he is a player's character, so his
    // details are fetched directly.
    if (!hero() || !hero()->isAnyPlayersCharacter()) return fetchDetails();
    refetchOutdatedItems(*this, {ItemKind::Costume}, fetchDetails);  // The costume may replace skills.
}

void HeroPopup::loadAndShow(const Json& reply) {
    // Has to come before `hero()` is called. This may be what makes the hero known at all, and the
    // code below reads the stored record.
    player().heroes().addOrUpdate(reply["1"]);
    if (!this->hero()) return;
    const OwnedItem& hero = *this->hero();
    const Json base = hero.record["base"], lead = hero.record["lead"];
    ui.get<ItemCard>("card").showItem(hero, gradeSuffix(hero.rank));
    // The second number comes from the reply: level 45 with a `reply["2"]` of 60 gives "45/60". If
    // it is absent, a text takes its place.
    ui.setText("levelLabel", fmt::format("{}/{}", hero.level, reply["2"].toString(tr("@NoMClevel"))));
    for (int i = 0; i < 3; ++i) ui.setText(fmt::format("leadLabel{}", i + 1), lead[i].toString());

    const bool isOwnCharacter = hero.isAnyPlayersCharacter(), isNew = openedFrom_ == HeroDetailsOrigin::Recruiting;
    ui.setVisible("qiangHuBtn", !isNew && !isOwnCharacter && hero.id != unfeedableHeroId);
    ui.setVisible("jinJieBtn", hero.row()["advance"].toInt() == 1);
    // Left out after recruiting, when the button just closes the popup and must work whether or
    // not advancement is unlocked.
    if (!isNew) updateFeatureLock(ui["jinJieBtn"], Feature::HeroAdvancement);
    // Locking is offered in the hero list alone, and not for a player's character.
    ui.setVisible("lock_btn", openedFrom_ == HeroDetailsOrigin::HeroList && !isOwnCharacter);
    ui.setPicture("lock_btn", hero.isLockedByPlayer ? "lock" : "lock/open");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float width = scroll.size().width - 8;
    List<std::unique_ptr<Node>> parts;
    // A record with just the four base values gets no bonus section. Otherwise the layout must be
    // loaded before `showValues` fills its labels.
    const bool hasBonuses = base.listSize() > 4;
    if (hasBonuses) parts.push_back(loadLayout("hero/bonuses", ui));
    // Looks the hero up anew each time, because `refetchValues` stores a newer record before it
    // calls this. It dereferences the result, hence the check for the hero there.
    const auto showValues = [this, hasBonuses] {
        const Json values = this->hero()->record["base"];
        for (int i = 0; i < 4; ++i) ui.setText(fmt::format("baseLabel{}", i + 1), values[i].toString());
        if (hasBonuses) showBonuses(ui, values);
    };
    showValues();
    // Handed to the `TalentView`, and updates the labels without rebuilding the parts of the
    // scroll area, to which that view itself belongs.
    const auto refetchValues = [this, showValues] {
        const auto then = [=, this](const Json& now) {
            player().heroes().addOrUpdate(now["1"]);
            if (this->hero()) showValues();
        };
        fetchUntilSuccessful(*this,
                             {request::heroDetails, {{"cid", heroInstanceId_}}, {.then = then, .isBackground = true}});
    };
    if (hero.record["shenIDAry"].listSize() > 0)
        parts.push_back(std::make_unique<TalentView>(width, heroInstanceId_, !isNew, refetchValues));
    parts.push_back(makeBodyText(descriptionOf(hero, reply["3"]), width));
    setContentKeepingOffset(scroll, std::move(parts));
}

void HeroPopup::sendLockChange(bool isLocked) {
    // Changes the stored hero through a record with just his id and the new state, 1 for locked
    // and 0 for unlocked. It captures no pointer to the popup.
    const auto updateModels = [=, heroInstanceId = heroInstanceId_](const Json&) {
        player().heroes().addOrUpdate(Json::object({{"_id", heroInstanceId}, {"lock", int(isLocked)}}));
    };
    const auto then = [=, this](const Json&) {
        ui.setPicture("lock_btn", isLocked ? "lock" : "lock/open");
        showToast(messageText(isLocked ? lockedMessage : unlockedMessage));
    };
    // With the reply lost, it is unknown whether the lock was changed, so the details are fetched
    // instead of guessing.
    send(request::setHeroLocked, {{"id", heroInstanceId_}, {"lock", int(isLocked)}},
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }});
}

void HeroPopup::openFeedingScene() {
    // No handler is needed for the way back, since `onEnterActiveScene` fetches the details again.
    openHeroFeedingScene(*this, heroInstanceId_);
}

void HeroPopup::checkThenOpenAdvancement() {
    if (!checkAccess(Feature::HeroAdvancement)) return;
    // The close handler brings the new rank and values into view once the advancement popup is
    // gone.
    open<HeroAdvancementPopup>(heroInstanceId_).setCloseHandler([this] { refetch(); });
}
