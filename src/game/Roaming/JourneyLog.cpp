#include "game/Roaming/JourneyLog.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "ui/ItemIcon.h"

namespace {

// Text without a color gets the color of its layout.
std::string inked(const char* color, const std::string& text) {
    return fmt::format("<font color=\"{}\">{}</font>", color, escapeMarkup(text));
}
std::string person(const Item& hero) {
    return inked("#855400", hero.name() + gradeSuffix(hero.rank));
}
// Returns for example "4000银币", but "1份聚元丹" for items that are not money.
std::string count(const ItemStack& found) {
    return inked("#3E7EC3", std::to_string(found.count)) + (isMoney(found) ? "" : tr("@FoundUnit"));
}
std::string name(const ItemStack& found) {
    return inked("#830E85", found.name());
}
std::string noted(const std::string& text) {
    return inked("#1F7A42", text);
}

std::string placeOf(const Journey& journey, int hardship) {
    return fmt::format("{}-{}", journey.provinceRow()["name"].toString(),
                       tr(hardship == Journey::Normal ? "@ChuangLevelNormal" : "@ChuangLevelDiffcult"));
}

std::string storyOf(const Journey& journey, const Journey::Event& event) {
    const Json story = table("data_chuangdangtext_chuangdangtext").find(event.storyId)["content"];
    return fillPlaceholders(story.toString(), {person(journey.hero), count(event.foundItem), name(event.foundItem)});
}

std::string endOf(const Journey& journey) {
    List<std::string> prizes;
    for (const ItemStack& prize : journey.finalRewards) prizes.push_back(count(prize) + name(prize));
    return fmt::format("{}{}{}", person(journey.hero), tr("@ChuangDangEvent3"), fmt::join(prizes, "、"));
}

}  // namespace

List<JourneyLogLine> journeyLog(const Journey& journey) {
    if (journey.state() == Journey::AtHome) return {};
    const auto begins = tr("@ChuangDangEvent1", placeOf(journey, journey.difficulty));
    List<JourneyLogLine> lines{{journey.startedAt, parseMarkup(person(journey.hero) + begins)}};
    for (int event = 1; event <= journey.pastEventCount(); ++event)
        lines.push_back(
            {journey.eventTime(event), parseMarkup(storyOf(journey, journey.events[std::size_t(event) - 1]))});
    if (journey.state() == Journey::Finished)
        lines.push_back({journey.endsAt(), parseMarkup(endOf(journey))});
    else
        lines.push_back({0, parseMarkup(person(journey.hero) + tr("@ChuangDangEvent2"))});
    return lines;
}

List<FindsPreview> findsPreviews(const Journey& journey, int difficulty) {
    const std::string end = tr("@ChuangSepialTitle3");
    List<FindsPreview> all{
        {parseMarkup(tr("@ChuangSepialTitle4") + noted(fmt::format("[{}]", placeOf(journey, difficulty))) + end),
         commonFindsIn(journey.province, difficulty)}};
    for (const HeroAffinity& kin : affinitiesIn(journey.province, difficulty))
        all.push_back({parseMarkup(tr("@ChuangSepialTitle1") + noted(fmt::format("+{}", kin.minRank)) +
                                   tr("@ChuangSepialTitle2") + noted(fmt::format("[{}]", kin.hero.name())) + end),
                       kin.extraFinds});
    return all;
}
