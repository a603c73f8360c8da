/*
 * Shows one hero in a popup and sends the actions started from it. The constructor draws what the
 * player's data already holds, then `onEnter` calls `renew`, which fetches the hero, stores the
 * reply and hands it to `show`. The popup keeps the hero's object id and no record, so `show` and
 * the later callbacks look him up again and see the newest stored state. Closing the advancement
 * popup and a doubtful lock request both lead back to `renew`.
 */
#include "game/Hero/HeroBox.h"

#include "data/HeroCard.h"
#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Hero/Advancement.h"
#include "game/Hero/Feeding.h"
#include "game/Hero/Heroes.h"
#include "game/Hero/TalentView.h"
#include "net/Renew.h"
#include "net/requests/Hero.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Lore.h"
#include "ui/RichText.h"
#include "ui/Sections.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr float highest = 1120;
constexpr int lockedMessage = 13, unlockedMessage = 14;
constexpr int talentManual = 16, skillManual = 18;           // the slots of those that give one
// The order matters: `showBonuses` pairs entry i with `base[4 + i]`, so 61 belongs to index 4 and
// 76, the eighth entry, to index 11.
constexpr int bonuses[] = {61, 62, 63, 64, 65, 66, 75, 76};  // that follow the four plain values
constexpr int neverFed = 10;                                 // a card

// The manual in that slot and the floor to which it was studied; 0 if there is none.
std::pair<int, int> studiedIn(const Value& manuals, int slot) {
    // An entry with floor 0 is passed over even if its slot matches. The first match wins.
    for (const Value& manual : manuals)
        if (const int floor = manual["floor"].toInt(); floor > 0 && manual["subpos"].toInt() == slot)
            return {manual["resId"].toInt(), floor};
    return {};
}

// The costume's own skills take the place of the first two, once it is strengthened far enough for them.
List<int> skillsOf(const Owned& hero) {
    const HeroCard card(hero.id, hero.cls);
    const Maybe<const Owned> costume = hero.isOwnFigure() ? player().costumes().at(1) : nullptr;
    // Both conditions must hold for the costume: its column names a skill, and its level has
    // reached the value in the `level` column. With a threshold of 20, level 19 still gives the
    // hero's own skill and level 20 gives the costume's. Without a costume `own` is 0, which leads
    // to the same fallback.
    const auto skill = [&](const char* column, const char* level) {
        const int own = costume ? costume->row()[column].toInt() : 0;
        return own > 0 && costume->level >= costume->row()[level].toInt() ? own : card.ofClass(column).toInt();
    };
    // `loreOf` indexes this list with `Lore::SkillKind`, so the order here has to agree with that
    // enum: normal, angry, joint.
    return {skill("skill", "unlockskill"), skill("angerSkill", "unlockanger"), card.ofClass("groupSkill").toInt()};
}

// With whom he knows an attack in common.
std::string partnersOf(const HeroCard& card) {
    List<std::string> names;
    for (const Value& partner : card["groupNeed"]) names.push_back(Thing::hero(partner.toInt()).name());
    return names.empty() ? "" : tr("@JointWith", fmt::format("{}", fmt::join(names, "、")));
}

Words loreOf(const Owned& hero, const Value& manuals) {
    Lore lore;
    const HeroCard card(hero.id, hero.cls);
    if (const auto [manual, floor] = studiedIn(manuals, talentManual); manual) lore.manual(manual, floor, hero.cls > 0);
    lore.part("@Skills");
    const auto [art, floor] = studiedIn(manuals, skillManual);
    // Without a manual the kind is `Talent`, which matches neither comparison below, so no skill
    // is marked as replaced.
    const Teaching::Kind studied = art ? taughtBy(art, floor).kind : Teaching::Talent;
    const List<int> skills = skillsOf(hero);
    // An id of 0 means that the hero lacks this kind of skill, and nothing is added. For a
    // replaced skill the notice takes the place of `note`.
    const auto tell = [&](Lore::SkillKind kind, bool replaced, const std::string& note = "") {
        if (skills[kind] > 0) lore.skill(skills[kind], kind, replaced ? tr("@SkillReplaced") : note, !replaced);
    };
    tell(Lore::Normal, studied == Teaching::Ordinary);
    tell(Lore::Angry, studied == Teaching::Rage);
    tell(Lore::Joint, false, partnersOf(card));
    if (art) lore.manual(art, floor);
    if (const List<int> fates = card.fates(); !fates.empty()) {
        lore.part("@Fates");
        // Every fate on the hero's card is listed. `relation` tells which of them are active at
        // present.
        const Value active = hero.record["relation"];
        for (const int fate : fates) lore.fate(fate, active.holds(fate));
    }
    lore.part("@Introduction", card.describe());
    lore.part("@AchieveAcess", card["dropway"].toString());
    return lore.text;
}

// A share that is still nothing recedes behind the others.
void showBonuses(Ui& ui, const Value& base) {
    for (int i = 0; i < int(std::size(bonuses)); ++i) {
        const double value = base[4 + i].toDouble();
        ui.text(fmt::format("bonusName{}", i + 1), propertyName(bonuses[i]));
        ui.text(fmt::format("bonusValue{}", i + 1), propertyValue(bonuses[i], value),
                palette(value == 0 ? "note" : "good"));
    }
}

}  // namespace

HeroBox::HeroBox(Options options)
    : Popup({.layout = "hero/hero", .size = popupSize(highest)}), hero_(std::move(options.hero)), from_(options.from) {
    // `changeBtn` depends on the options alone and is settled here. The other three depend on the
    // hero's record and stay hidden until `show` decides.
    ui.show("changeBtn", bool(options.replace));
    ui.show("qiangHuBtn", false);
    ui.show("jinJieBtn", false);
    ui.show("lock_btn", false);
    // This moves `replace` out of the options, so the test for the button's visibility has to come
    // before it.
    onTap("changeBtn", [this, replace = std::move(options.replace)] {
        tell(replace);
        close();
    });
    onTap("qiangHuBtn", [this] { strengthen(); });
    if (from_ == HEROINFOLAYER_FROM::recruiting) ui.text("jinJieBtn", tr("@Confirm"));
    onTap("jinJieBtn", [this] { from_ == HEROINFOLAYER_FROM::recruiting ? close() : advance(); });
    onTap("lock_btn", [this] { lock(!hero()->locked); });
    guide("hero_info_qianghua_btn", "qiangHuBtn");
    guide("heroinfo_close_btn", "closeBtn");
    // Fills the card from stored data, so that it is not empty while the request is under way.
    if (hero()) ui.get<ThingCard>("card").show(*hero(), gradeNote(hero()->cls));
}

// He may have grown on another screen.
void HeroBox::onEnter() {
    Popup::onEnter();
    renew();
}

void HeroBox::renew() {
    // `show` reads the hero through `hero()`, not from the reply, so the update has to come first.
    const auto ask = [this] {
        fetch(*this, request::heroInfo, {{"cid", hero_}}, [this](const Value& reply) {
            player().heroes().update(reply["1"]);
            show(reply);
        });
    };
    if (!hero() || !hero()->isOwnFigure()) return ask();
    ::renew(*this, {ITEM_TYPE::shizhuang}, ask);  // whose skills he has
}

void HeroBox::show(const Value& reply) {
    if (!this->hero()) return;
    const Owned& hero = *this->hero();
    const Value base = hero.record["base"], lead = hero.record["lead"];
    ui.get<ThingCard>("card").show(hero, gradeNote(hero.cls));
    ui.text("levelLabel", fmt::format("{}/{}", hero.level, reply["2"].toString(tr("@NoMClevel"))));
    for (int i = 0; i < 3; ++i) ui.text(fmt::format("leadLabel{}", i + 1), lead[i].toString());

    const bool own = hero.isOwnFigure(), isNew = from_ == HEROINFOLAYER_FROM::recruiting;
    // A newly recruited hero can't be strengthened from here, nor can the player's own figure or
    // the hero with the id `neverFed`.
    ui.show("qiangHuBtn", !isNew && !own && hero.id != neverFed);
    ui.show("jinJieBtn", hero.row()["advance"].toInt() == 1);
    // While recruiting, this button merely confirms and closes, so the lock on advancement must
    // not apply to it.
    if (!isNew) showLock(ui["jinJieBtn"], OPENCHECK_TYPE::XiaKe_JinJie);
    ui.show("lock_btn", from_ == HEROINFOLAYER_FROM::roster && !own);
    ui.picture("lock_btn", hero.locked ? "lock" : "lock/open");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float width = scroll.size().width - 8;
    List<std::unique_ptr<Node>> parts;
    const bool hasBonuses = base.size() > 4;
    // The layout has to be loaded before `showWorth` runs, because `showBonuses` writes to its
    // labels.
    if (hasBonuses) parts.push_back(loadLayout("hero/bonuses", ui));
    // Reads the record again instead of using `base`, since `renewWorth` calls it after a newer
    // record has been stored.
    const auto showWorth = [this, hasBonuses] {
        const Value worth = this->hero()->record["base"];
        for (int i = 0; i < 4; ++i) ui.text(fmt::format("baseLabel{}", i + 1), worth[i].toString());
        if (hasBonuses) showBonuses(ui, worth);
    };
    showWorth();
    // Rewrites the numbers alone. Calling `show` here would rebuild the scroll area, including the
    // `TalentView` that reported the change.
    const auto renewWorth = [this, showWorth] {  // a talent was raised
        const auto then = [=, this](const Value& now) {
            player().heroes().update(now["1"]);
            if (this->hero()) showWorth();
        };
        fetch(*this, {request::heroInfo, {{"cid", hero_}}, {.then = then, .quiet = true}});
    };
    if (hero.record["shenIDAry"].size() > 0)
        parts.push_back(std::make_unique<TalentView>(width, hero_, !isNew, renewWorth));
    parts.push_back(storyPart(loreOf(hero, reply["3"]), width));
    fillWith(scroll, std::move(parts));
}

void HeroBox::lock(bool locked) {
    // Captures the id instead of the popup, so storing the new state doesn't depend on the popup.
    // The record holds just the two fields that matter here.
    const auto keep = [=, object = hero_](const Value&) {
        player().heroes().update(Value::object({{"_id", object}, {"lock", int(locked)}}));
    };
    const auto then = [=, this](const Value&) {
        ui.picture("lock_btn", locked ? "lock" : "lock/open");
        toast(messageText(locked ? lockedMessage : unlockedMessage));
    };
    // If the outcome is doubtful, neither state can be assumed, so the hero is fetched again.
    send(request::lockHero, {{"id", hero_}, {"lock", int(locked)}},
         {.keep = keep, .then = then, .doubtful = [this] { renew(); }});
}

void HeroBox::strengthen() {
    openFeeding(*this, hero_);
}

void HeroBox::advance() {
    if (!mayOpen(OPENCHECK_TYPE::XiaKe_JinJie)) return;
    open<Advancement>({.hero = hero_}).onClosed([this] { renew(); });
}
