/*
 * Previews the next class of a hero, checks and pays for the step, and celebrates it. ask()
 * fetches a preview, show() stores it in reply_ and draws it, and advance() takes the conditions
 * and costs from that same reply_. In a reply "2" is the hero as he is, "3" the hero after the
 * step, "4" the materials and "5" the silver. The answer to a step has this form too, so
 * celebrateStep() shows the step from the old reply and then hands the new one to show(), without
 * another question. Refused or doubtful steps go back to ask().
 */
#include "game/Hero/Advancement.h"

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Broadcast.h"
#include "game/Hero/Heroes.h"
#include "game/Hero/TalentView.h"
#include "game/Owned/Growth.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int quietClasses = 5;  // of which nobody else hears
constexpr int atTheTop = 200007, noMaterials = 200018;

Owned heroOf(const Value& record) {
    return Owned(ITEM_TYPE::xiake, record);
}

// A next hero without base figures means that there is no further class. His "3" must then be
// neither drawn nor compared.
bool isLast(const Value& reply) {
    return !reply["3"].has("base");
}

List<Cost> costsOf(const Value& reply) {
    List<Cost> costs;
    for (const Value& one : reply["4"])
        costs.push_back(
            {{.kind = ITEM_TYPE(one["t"].toInt()), .id = one["id"].toInt()}, one["n1"].toLong(), one["n2"].toLong()});
    // Silver comes apart from the list of materials and is appended only when the step costs some.
    if (const long long silver = reply["5"].toLong(); silver > 0) costs.push_back({Thing::item(Cost::silver), silver});
    return costs;
}

List<Change> changesOf(const Value& before, const Value& after) {
    List<Change> changes = {{before["lv"].toDouble(), after["lv"].toDouble(), 0, tr("@LevelInfo")}};
    for (const Change& change : baseChanges(before["base"])) changes.push_back(change);
    // Entry 0 is the level, so the four base figures sit one place further: base[0] of `after`
    // belongs to changes[1], base[3] to changes[4]. This needs baseChanges to give at least four
    // entries.
    for (int i = 0; i < 4; ++i) changes[std::size_t(i) + 1].after = after["base"][i].toDouble();
    return changes;
}

// The talents that begin with the new class, or else those that can be raised further: in each place the one that the
// hero has there.
Words talentsOf(const Value& hero, const Value& known) {
    Words begun, raised;
    const int cls = hero["cls"].toInt();
    const Value lines = HeroCard(hero["resId"], cls)["talent"];
    for (int place = 0; place < int(lines.size()); ++place) {
        const Value line = table("data_shentong_shentong").find(lines[place]);
        for (int level = 0; level < int(line["arr_cond"].size()); ++level) {
            // The place of the match decides the group. If the conditions were 3, 5 and 8, class 3
            // would match at level 0 and count as begun, while class 5 would match at level 1 and
            // count as raised.
            if (line["arr_cond"][level].toInt() != cls) continue;
            const Value own = known[place], id = own.toInt() > 0 ? own : line["arr_talent"][level];
            const Value talent = table("data_talent_talent").find(id);
            const Value group = table("data_shentong_shentong").find(talent["shentong"]);
            Words& words = level == 0 ? begun : raised;
            words.pieces.push_back({talent["name"].toString() + "　", talentColor(group), 30});
            break;
        }
    }
    const bool isNew = !begun.pieces.empty();
    Words& words = isNew ? begun : raised;
    // Without talents no heading is added, and the caller appends its own line to empty words.
    if (words.pieces.empty()) return words;
    words.pieces.insert(words.pieces.begin(), tr(isNew ? "@NewTalents" : "@TalentsGoOn"));
    words.pieces.push_back("\n");
    return words;
}

}  // namespace

Advancement::Advancement(Options options) : Popup({.layout = "hero/advance"}), hero_(std::move(options.hero)) {
    onTap("advanceBtn", [this] { advance(); });
    guide("herojinjielayer_kaishijinjie_btn", "advanceBtn");
    guide("herojinjielayer_back_btn", "backBtn");
    ask();
}

void Advancement::ask() {
    ui.enable("advanceBtn", false);
    afterStep(*this, [this] {
        fetch(
            *this, request::advancementPreview, {{"id", hero_}}, [this](const Value& reply) { show(reply); },
            [this] { close(); });
    });
}

void Advancement::show(const Value& reply) {
    reply_ = reply;
    const Value now = reply["2"], next = reply["3"];
    const bool last = isLast(reply);
    const auto note = [](const Value& hero) { return gradeNote(hero["cls"].toInt()); };
    ui.get<ThingCard>("nowCard").show(heroOf(now), note(now));
    ui.enable("advanceBtn");
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite", "costs"}) ui.show(name, !last);
    const int needed = levelForClass(heroOf(now), heroOf(now).cls + 1);
    showCondition(ui["advanceBtn"], last || now["lv"].toInt() >= needed ? "" : tr("@NeedsLevel", needed));
    if (last) toast(errorText(atTheTop));
    if (!last) ui.get<ThingCard>("nextCard").show(heroOf(next), note(next));
    // At the top the hero is compared with himself, as `next` has no figures.
    ui.get<ChangeView>("changes").set(changesOf(now, last ? now : next));
    ui.get<CostView>("costs").set(last ? List<Cost>() : costsOf(reply));
}

void Advancement::advance() {
    const Value hero = reply_["2"];
    const int needed = levelForClass(heroOf(hero), heroOf(hero).cls + 1);
    const List<Cost> costs = costsOf(reply_);
    const Price silver{Currency::Silver, reply_["5"].toLong()};
    // Money is left out because silver is a gate of its own below; otherwise a lack of it would be
    // reported as missing materials.
    const auto lacks = [](const Cost& cost) { return !cost.isMoney() && cost.missing(); };
    const List<Gate> gates = {
        {hero["lv"].toInt() >= needed, fmt::format("{}{}{}", messageText(9), needed, messageText(10))},
        {std::ranges::none_of(costs, lacks), errorText(noMaterials)},
        silver,
    };
    // Holds a copy of the id and no `this`, so it updates the player's data without touching the
    // popup.
    const auto keep = [object = hero_](const Value& reply) {
        player().outdate(ITEM_TYPE::cailiao);
        const Value now = reply["2"];
        player().lose(ITEM_TYPE::xiake, reply["8"]);
        if (heroOf(now).isOwnFigure()) player().set({.cls = now["cls"], .star = now["star"]});
        hasGrown(ITEM_TYPE::xiake, object, {{"cls", now["cls"].toInt()}, {"level", now["lv"]}, {"star", now["star"]}});
    };
    const auto then = [this](const Value& reply) { celebrateStep(reply_, reply); };
    const auto again = [this] { ask(); };
    if (!mayGrow(gates)) return;
    useUp(*this, costs, hero_, [=, this] {
        send(request::advanceHero, {{"id", hero_}},
             {.keep = keep,
              .then = then,
              .failed = [=](const Refusal&) { again(); },
              .doubtful = again,
              .price = silver});
    });
}

void Advancement::celebrateStep(const Value& before, const Value& now) {
    // Both values must be captured by copy: `before` refers to reply_, which show() overwrites at
    // the end of this block.
    celebrate(*this, *this, "xiakejinjie_qishou", "u_xiakejingjie", [=, this] {
        const Value hero = before["3"];
        Words news = talentsOf(hero, before["9"]);
        // The list counts from 0 and classes from 1, so class 3 reads entry 2.
        const int points = HeroCard(hero["resId"])["arr_point"][heroOf(hero).cls - 1].toInt();
        news.pieces.push_back(tr("@SuperSkillPointGet", points));
        if (hero["cls"].toInt() > quietClasses) broadcast().announce(Broadcast::Luck::Advance, heroOf(hero));
        auto& risen = open<Risen>({.thing = heroOf(hero),
                                   .note = gradeNote(hero["cls"].toInt()),
                                   .changes = changesOf(before["2"], hero),
                                   .news = std::move(news)});
        guide("jinjie_end_layer_shentong_name", risen.ui["newsLabel"]);
        show(now);
    });
}
