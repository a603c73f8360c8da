/*
 * Shows a hero beside his next rank, with the changes and costs, and carries out the advancement.
 * The state is preview_: showPreview() sets it, confirmAdvancement() reads the conditions and
 * costs from it, and playAdvancement() uses it to tell what the finished step has changed. A
 * successful reply has the same form as a preview and becomes the next one, so several ranks can
 * follow each other without fetching in between. After a failure or a lost reply the preview is
 * fetched anew.
 */
#include "game/Hero/HeroAdvancementPopup.h"

#include "data/FighterDefinition.h"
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
#include "ui/FeatureLock.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

// Ranks above this one are announced to all players.
constexpr int maxUnannouncedRank = 5;
constexpr int maxRankError = 200007, noMaterialsError = 200018;

OwnedItem heroFrom(const Json& record) {
    return OwnedItem(ItemKind::Hero, record);
}

// At the highest rank the entry for the next rank has no base properties. Callers check this
// before they use "3" as a hero.
bool isMaxRank(const Json& reply) {
    return !reply["3"].has("base");
}

List<ItemCost> costsFrom(const Json& reply) {
    List<ItemCost> costs;
    for (const Json& record : reply["4"])
        costs.push_back({{.kind = ItemKind(record["t"].toInt()), .id = record["id"].toInt()},
                         record["n1"].toLong(),
                         record["n2"].toLong()});
    // The silver has its own field in the reply and becomes the last cost. A price of 0 adds no
    // entry.
    if (const long long silver = reply["5"].toLong(); silver > 0)
        costs.push_back({Item::fromItemTable(ItemCost::silverId), silver});
    return costs;
}

List<PropertyChange> changesBetween(const Json& before, const Json& after) {
    List<PropertyChange> changes = {{before["lv"].toDouble(), after["lv"].toDouble(), 0, tr("@LevelInfo")}};
    for (const PropertyChange& change : basePropertyChanges(before["base"])) changes.push_back(change);
    // The level takes the first entry, so property i is stored at i + 1: the fourth one, base[3],
    // goes to changes[4]. The loop relies on basePropertyChanges having added at least four
    // entries, since the index is not checked.
    for (int i = 0; i < 4; ++i) changes[std::size_t(i) + 1].after = after["base"][i].toDouble();
    return changes;
}

// Lists the talents that the new rank unlocks, or else those that it allows to be raised further. `known` holds the
// hero's present talent in each place.
RichString talentNews(const Json& hero, const Json& known) {
    RichString unlockedTalents, raisableTalents;
    const int rank = hero["cls"].toInt();
    const Json lines = FighterDefinition(hero["resId"], rank)["talent"];
    for (int talentIndex = 0; talentIndex < int(lines.listSize()); ++talentIndex) {
        const Json levelsRow = table("data_shentong_shentong").find(lines[talentIndex]);
        for (int level = 0; level < int(levelsRow["arr_cond"].listSize()); ++level) {
            if (levelsRow["arr_cond"][level].toInt() != rank) continue;
            // An id of 0 or less in `known` means that the hero has no talent in this place yet;
            // the one that the table names for the matching level is used instead.
            const Json ownTalentId = known[talentIndex],
                       id = ownTalentId.toInt() > 0 ? ownTalentId : levelsRow["arr_talent"][level];
            const Json talent = table("data_talent_talent").find(id);
            const Json group = table("data_shentong_shentong").find(talent["shentong"]);
            RichString& talents = level == 0 ? unlockedTalents : raisableTalents;
            talents.runs.push_back({talent["name"].toString() + "　", talentKindColor(group), 30});
            break;
        }
    }
    // One new talent is enough to leave the raisable ones out. With one unlocked and two raisable
    // talents, the text names just the unlocked one.
    const bool isNew = !unlockedTalents.runs.empty();
    RichString& talents = isNew ? unlockedTalents : raisableTalents;
    if (talents.runs.empty()) return talents;
    talents.runs.insert(talents.runs.begin(), tr(isNew ? "@NewTalents" : "@TalentsGoOn"));
    talents.runs.push_back("\n");
    return talents;
}

}  // namespace

HeroAdvancementPopup::HeroAdvancementPopup(InstanceId heroInstanceId)
    : Popup({.layout = "hero/advance"}), heroInstanceId_(std::move(heroInstanceId)) {
    onTap("advanceBtn", [this] { confirmAdvancement(); });
    nameForGuide("herojinjielayer_kaishijinjie_btn", "advanceBtn");
    nameForGuide("herojinjielayer_back_btn", "backBtn");
    fetchPreview();
}

void HeroAdvancementPopup::fetchPreview() {
    // Stays disabled until showPreview() has stored a reply, because confirmAdvancement() takes
    // the hero and the price from there.
    ui.setEnabled("advanceBtn", false);
    runAfterChangingRequests(*this, [this] {
        fetchUntilSuccessful(
            *this, request::advancementPreview, {{"id", heroInstanceId_}},
            [this](const Json& reply) { showPreview(reply); }, [this] { close(); });
    });
}

void HeroAdvancementPopup::showPreview(const Json& reply) {
    preview_ = reply;
    const Json now = reply["2"], next = reply["3"];
    const bool last = isMaxRank(reply);
    const auto rankText = [](const Json& hero) { return gradeSuffix(hero["cls"].toInt()); };
    ui.get<ItemCard>("nowCard").showItem(heroFrom(now), rankText(now));
    ui.setEnabled("advanceBtn");
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite", "costs"}) ui.setVisible(name, !last);
    const int needed = requiredHeroLevelForRank(heroFrom(now), heroFrom(now).rank + 1);
    // An empty text stands for no unmet condition. At the highest rank the button is hidden, so no
    // level is asked for.
    greyOutWithCondition(ui["advanceBtn"], last || now["lv"].toInt() >= needed ? "" : tr("@NeedsLevel", needed));
    if (last) showToast(errorText(maxRankError));
    if (!last) ui.get<ItemCard>("nextCard").showItem(heroFrom(next), rankText(next));
    // Without a next rank the present values are put on both sides, since the missing entry has no
    // properties to read.
    ui.get<ChangeView>("changes").showPreview(changesBetween(now, last ? now : next));
    ui.get<CostView>("costs").setCosts(last ? List<ItemCost>() : costsFrom(reply));
}

void HeroAdvancementPopup::confirmAdvancement() {
    const Json hero = preview_["2"];
    const int needed = requiredHeroLevelForRank(heroFrom(hero), heroFrom(hero).rank + 1);
    const List<ItemCost> costs = costsFrom(preview_);
    const Price silver{Currency::Silver, preview_["5"].toLong()};
    // Silver is checked by its own condition below. Counting it here would tell a player who is
    // short of silver that materials are missing.
    const auto isMissing = [](const ItemCost& cost) { return !cost.isGoldOrSilver() && cost.exceedsOwnedCount(); };
    const List<Condition> conditions = {
        {hero["lv"].toInt() >= needed, fmt::format("{}{}{}", messageText(9), needed, messageText(10))},
        {std::ranges::none_of(costs, isMissing), errorText(noMaterialsError)},
        silver,
    };
    // Captures the id instead of `this`, so that it depends on the reply and the player's data and
    // not on the popup.
    const auto updateModels = [heroInstanceId = heroInstanceId_](const Json& reply) {
        player().markItemsOutdated(ItemKind::Material);
        const Json now = reply["2"];
        player().removeOwnedItems(ItemKind::Hero, reply["8"]);
        if (heroFrom(now).isAnyPlayersCharacter())
            player().updateStats({.characterRank = now["cls"], .characterQuality = now["star"]});
        applyGrowth(ItemKind::Hero, heroInstanceId,
                    {{"cls", now["cls"].toInt()}, {"level", now["lv"]}, {"star", now["star"]}});
    };
    // preview_ still describes the step that was just paid for, as showPreview() replaces it only
    // at the end of the celebration.
    const auto then = [this](const Json& reply) { playAdvancement(preview_, reply); };
    // After a lost reply it is unknown whether the hero has advanced, so the popup asks for his
    // state instead of sending the request again.
    const auto refetchState = [this] { fetchPreview(); };
    // Comes before the question about using up the materials, so that nobody is asked to confirm a
    // step that cannot be taken.
    if (!checkConditions(conditions)) return;
    confirmUsingUp(*this, costs, heroInstanceId_, [=, this] {
        send(request::advanceHero, {{"id", heroInstanceId_}},
             {.updateModels = updateModels,
              .then = then,
              .onFailure = [=](const RequestError&) { refetchState(); },
              .onLostReply = refetchState,
              .priceToDeduct = silver});
    });
}

void HeroAdvancementPopup::playAdvancement(const Json& advancementPreview, const Json& nextAdvancementPreview) {
    // The lambda needs its own copies of both replies. The first parameter is a reference to
    // preview_, and the call of showPreview() at the end assigns to that member.
    playBlockingCelebration(*this, *this, "xiakejinjie_qishou", "u_xiakejingjie", [=, this] {
        const Json hero = advancementPreview["3"];
        RichString news = talentNews(hero, advancementPreview["9"]);
        // Ranks start at 1 and the list at 0: a hero who has just reached rank 4 gets the points
        // of entry 3.
        const int points = FighterDefinition(hero["resId"])["arr_point"][heroFrom(hero).rank - 1].toInt();
        news.runs.push_back(tr("@SuperSkillPointGet", points));
        // With the limit at 5, rank 6 is the first to be announced. `hero` is the state after the
        // step, so the rank just reached counts.
        if (hero["cls"].toInt() > maxUnannouncedRank)
            broadcast().announceLocally(Broadcast::PlayerSuccess::HeroAdvanced, heroFrom(hero));
        auto& popup = open<RankUpPopup>({.item = heroFrom(hero),
                                         .nameSuffix = gradeSuffix(hero["cls"].toInt()),
                                         .changes = changesBetween(advancementPreview["2"], hero),
                                         .message = std::move(news)});
        nameForGuide("jinjie_end_layer_shentong_name", popup.ui["newsLabel"]);
        // Runs after the popup with the result has been opened, so the next step, or the highest
        // rank, is already in place beneath it.
        showPreview(nextAdvancementPreview);
    });
}
