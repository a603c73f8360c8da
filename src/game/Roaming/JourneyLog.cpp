/*
 * Turns a hero's journey into readable text: the log of what has happened so far, and the finds
 * that are possible in a province. The small helpers colour names, amounts and items as markup,
 * sentences from the text tables are put around them, and parseMarkup() converts each finished
 * line.
 */
#include "game/Roaming/JourneyLog.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "ui/ItemIcon.h"

namespace {

// Text without a color gets the color of its layout.
std::string withColor(const char* color, const std::string& text) {
    // The text is escaped because the result is parsed as markup later; a special character in a
    // name would otherwise be read as part of a tag.
    return fmt::format("<font color=\"{}\">{}</font>", color, escapeMarkup(text));
}
std::string heroText(const Item& hero) {
    return withColor("#855400", hero.name() + gradeSuffix(hero.rank));
}
// Returns for example "4000银币", but "1份聚元丹" for items that are not money.
std::string quantityText(const ItemStack& found) {
    return withColor("#3E7EC3", std::to_string(found.count)) + (isGoldOrSilver(found) ? "" : tr("@FoundUnit"));
}
std::string itemText(const ItemStack& found) {
    return withColor("#830E85", found.name());
}
std::string highlighted(const std::string& text) {
    return withColor("#1F7A42", text);
}

// Takes the difficulty separately, since possibleFindsByFinder() may ask for another one than that
// of the journey.
std::string placeText(const Journey& journey, int difficulty) {
    return fmt::format("{}-{}", journey.provinceRow()["name"].toString(),
                       tr(difficulty == Journey::Normal ? "@ChuangLevelNormal" : "@ChuangLevelDiffcult"));
}

std::string eventText(const Journey& journey, const Journey::Event& event) {
    const Json story = table("data_chuangdangtext_chuangdangtext").find(event.storyId)["content"];
    // The order of the arguments is fixed by the numbers in the story text: hero, amount, item.
    return fillNumberedPlaceholders(story.toString(), {heroText(journey.currentOrLastTraveller),
                                                       quantityText(event.foundItem), itemText(event.foundItem)});
}

// Joins the rewards with "、", so two of them read like "4000银币、1份聚元丹".
std::string finishText(const Journey& journey) {
    List<std::string> rewardTexts;
    for (const ItemStack& reward : journey.finalRewards) rewardTexts.push_back(quantityText(reward) + itemText(reward));
    return fmt::format("{}{}{}", heroText(journey.currentOrLastTraveller), tr("@ChuangDangEvent3"),
                       fmt::join(rewardTexts, "、"));
}

}  // namespace

// Lines run from the departure over the past events to the finish or the present state. A hero at
// home has no log.
List<JourneyLogLine> journeyLog(const Journey& journey) {
    if (journey.state() == Journey::AtHome) return {};
    const auto departureText = tr("@ChuangDangEvent1", placeText(journey, journey.difficulty));
    List<JourneyLogLine> lines{
        {journey.startUnixSeconds, parseMarkup(heroText(journey.currentOrLastTraveller) + departureText)}};
    // Events are counted from 1 but stored from 0, so event 1 is element 0. The list also holds
    // events that are still to come; the bound keeps them out of the log.
    for (int event = 1; event <= journey.pastEventCount(); ++event)
        lines.push_back({journey.eventUnixSeconds(event),
                         parseMarkup(eventText(journey, journey.pastAndFutureEvents[std::size_t(event) - 1]))});
    // A journey under way ends with a line about the present, which has the time 0 as it belongs
    // to no moment.
    if (journey.state() == Journey::Finished)
        lines.push_back({journey.endUnixSeconds(), parseMarkup(finishText(journey))});
    else
        lines.push_back({0, parseMarkup(heroText(journey.currentOrLastTraveller) + tr("@ChuangDangEvent2"))});
    return lines;
}

List<PossibleFinds> possibleFindsByFinder(const Journey& journey, int difficulty) {
    const std::string titleEnd = tr("@ChuangSepialTitle3");
    // The first entry holds the finds open to any hero and is titled with the place. The entries
    // after it are titled with a minimum rank and a hero, and hold only what that hero finds in
    // addition.
    List<PossibleFinds> finds{{parseMarkup(tr("@ChuangSepialTitle4") +
                                           highlighted(fmt::format("[{}]", placeText(journey, difficulty))) + titleEnd),
                               findsForAnyHero(journey.provinceId, difficulty)}};
    for (const HeroAffinity& affinity : affinitiesIn(journey.provinceId, difficulty))
        finds.push_back(
            {parseMarkup(tr("@ChuangSepialTitle1") + highlighted(fmt::format("+{}", affinity.minRank)) +
                         tr("@ChuangSepialTitle2") + highlighted(fmt::format("[{}]", affinity.hero.name())) + titleEnd),
             affinity.extraFinds});
    return finds;
}
