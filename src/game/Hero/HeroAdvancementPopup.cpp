#include "game/Hero/HeroAdvancementPopup.h"

#include "data/FighterData.h"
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
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/Toast.h"

namespace {

// Ranks above this one are announced to all players.
constexpr int quietClasses = 5;
constexpr int atTheTop = 200007, noMaterials = 200018;

OwnedItem heroOf(const Json& record) {
    return OwnedItem(ItemKind::Hero, record);
}

bool isLast(const Json& reply) {
    return !reply["3"].has("base");
}

List<ItemCost> costsOf(const Json& reply) {
    List<ItemCost> costs;
    for (const Json& one : reply["4"])
        costs.push_back(
            {{.kind = ItemKind(one["t"].toInt()), .id = one["id"].toInt()}, one["n1"].toLong(), one["n2"].toLong()});
    if (const long long silver = reply["5"].toLong(); silver > 0)
        costs.push_back({Item::byId(ItemCost::silverId), silver});
    return costs;
}

List<PropertyChange> changesOf(const Json& before, const Json& after) {
    List<PropertyChange> changes = {{before["lv"].toDouble(), after["lv"].toDouble(), 0, tr("@LevelInfo")}};
    for (const PropertyChange& change : basePropertyChanges(before["base"])) changes.push_back(change);
    for (int i = 0; i < 4; ++i) changes[std::size_t(i) + 1].after = after["base"][i].toDouble();
    return changes;
}

// Lists the talents that the new rank unlocks, or else those that it allows to be raised further. `known` holds the
// hero's present talent in each place.
RichString talentsOf(const Json& hero, const Json& known) {
    RichString begun, raised;
    const int cls = hero["cls"].toInt();
    const Json lines = FighterData(hero["resId"], cls)["talent"];
    for (int place = 0; place < int(lines.size()); ++place) {
        const Json line = table("data_shentong_shentong").find(lines[place]);
        for (int level = 0; level < int(line["arr_cond"].size()); ++level) {
            if (line["arr_cond"][level].toInt() != cls) continue;
            const Json own = known[place], id = own.toInt() > 0 ? own : line["arr_talent"][level];
            const Json talent = table("data_talent_talent").find(id);
            const Json group = table("data_shentong_shentong").find(talent["shentong"]);
            RichString& words = level == 0 ? begun : raised;
            words.runs.push_back({talent["name"].toString() + "　", talentColor(group), 30});
            break;
        }
    }
    const bool isNew = !begun.runs.empty();
    RichString& words = isNew ? begun : raised;
    if (words.runs.empty()) return words;
    words.runs.insert(words.runs.begin(), tr(isNew ? "@NewTalents" : "@TalentsGoOn"));
    words.runs.push_back("\n");
    return words;
}

}  // namespace

HeroAdvancementPopup::HeroAdvancementPopup(Options options)
    : Popup({.layout = "hero/advance"}), hero_(std::move(options.hero)) {
    onTap("advanceBtn", [this] { advanceHero(); });
    nameForGuide("herojinjielayer_kaishijinjie_btn", "advanceBtn");
    nameForGuide("herojinjielayer_back_btn", "backBtn");
    fetchState();
}

void HeroAdvancementPopup::fetchState() {
    ui.setEnabled("advanceBtn", false);
    afterPendingStep(*this, [this] {
        fetchWithRetries(
            *this, request::advancementPreview, {{"id", hero_}}, [this](const Json& reply) { showState(reply); },
            [this] { close(); });
    });
}

void HeroAdvancementPopup::showState(const Json& reply) {
    reply_ = reply;
    const Json now = reply["2"], next = reply["3"];
    const bool last = isLast(reply);
    const auto note = [](const Json& hero) { return gradeSuffix(hero["cls"].toInt()); };
    ui.get<ItemCard>("nowCard").showItem(heroOf(now), note(now));
    ui.setEnabled("advanceBtn");
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite", "costs"}) ui.setVisible(name, !last);
    const int needed = levelForRank(heroOf(now), heroOf(now).rank + 1);
    showCondition(ui["advanceBtn"], last || now["lv"].toInt() >= needed ? "" : tr("@NeedsLevel", needed));
    if (last) showToast(errorText(atTheTop));
    if (!last) ui.get<ItemCard>("nextCard").showItem(heroOf(next), note(next));
    ui.get<ChangeView>("changes").showPreview(changesOf(now, last ? now : next));
    ui.get<CostView>("costs").setCosts(last ? List<ItemCost>() : costsOf(reply));
}

void HeroAdvancementPopup::advanceHero() {
    const Json hero = reply_["2"];
    const int needed = levelForRank(heroOf(hero), heroOf(hero).rank + 1);
    const List<ItemCost> costs = costsOf(reply_);
    const Price silver{Currency::Silver, reply_["5"].toLong()};
    const auto lacks = [](const ItemCost& cost) { return !cost.isMoney() && cost.isInsufficient(); };
    const List<Gate> gates = {
        {hero["lv"].toInt() >= needed, fmt::format("{}{}{}", messageText(9), needed, messageText(10))},
        {std::ranges::none_of(costs, lacks), errorText(noMaterials)},
        silver,
    };
    const auto keep = [object = hero_](const Json& reply) {
        player().markOutdated(ItemKind::Material);
        const Json now = reply["2"];
        player().removeOwnedItems(ItemKind::Hero, reply["8"]);
        if (heroOf(now).isPlayerCharacter()) player().setStats({.rank = now["cls"], .quality = now["star"]});
        applyGrowth(ItemKind::Hero, object, {{"cls", now["cls"].toInt()}, {"level", now["lv"]}, {"star", now["star"]}});
    };
    const auto then = [this](const Json& reply) { playAdvancement(reply_, reply); };
    const auto again = [this] { fetchState(); };
    if (!checkGates(gates)) return;
    confirmUsingUp(*this, costs, hero_, [=, this] {
        send(request::advanceHero, {{"id", hero_}},
             {.updateModels = keep,
              .then = then,
              .onFailure = [=](const RequestError&) { again(); },
              .onLostReply = again,
              .priceToDeduct = silver});
    });
}

void HeroAdvancementPopup::playAdvancement(const Json& before, const Json& now) {
    playCelebration(*this, *this, "xiakejinjie_qishou", "u_xiakejingjie", [=, this] {
        const Json hero = before["3"];
        RichString news = talentsOf(hero, before["9"]);
        const int points = FighterData(hero["resId"])["arr_point"][heroOf(hero).rank - 1].toInt();
        news.runs.push_back(tr("@SuperSkillPointGet", points));
        if (hero["cls"].toInt() > quietClasses)
            broadcast().announce(Broadcast::PlayerSuccess::HeroAdvanced, heroOf(hero));
        auto& risen = open<RankUpPopup>({.item = heroOf(hero),
                                         .nameSuffix = gradeSuffix(hero["cls"].toInt()),
                                         .changes = changesOf(before["2"], hero),
                                         .message = std::move(news)});
        nameForGuide("jinjie_end_layer_shentong_name", risen.ui["newsLabel"]);
        showState(now);
    });
}
