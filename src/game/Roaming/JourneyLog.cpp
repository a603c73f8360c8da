#include "game/Roaming/JourneyLog.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "ui/ItemIcon.h"

namespace {

// What has no colour of its own gets that of its layout.
std::string inked(const char* color, const std::string& text) {
    return fmt::format("<font color=\"{}\">{}</font>", color, escaped(text));
}
std::string person(const Thing& hero) {
    return inked("#855400", hero.name() + gradeNote(hero.cls));
}
std::string count(const Reward& found) {  // 4000银币, but 1份聚元丹
    return inked("#3E7EC3", std::to_string(found.count)) + (isMoney(found) ? "" : tr("@FoundUnit"));
}
std::string name(const Reward& found) {
    return inked("#830E85", found.name());
}
std::string noted(const std::string& text) {
    return inked("#1F7A42", text);
}

std::string placeOf(const Journey& journey, int hardship) {
    return fmt::format("{}-{}", journey.row()["name"].toString(),
                       tr(hardship == Journey::Normal ? "@ChuangLevelNormal" : "@ChuangLevelDiffcult"));
}

std::string storyOf(const Journey& journey, const Journey::Event& event) {
    const Value story = table("data_chuangdangtext_chuangdangtext").find(event.story)["content"];
    return fillText(story.toString(), {person(journey.hero), count(event.found), name(event.found)});
}

std::string endOf(const Journey& journey) {
    List<std::string> prizes;
    for (const Reward& prize : journey.prizes) prizes.push_back(count(prize) + name(prize));
    return fmt::format("{}{}{}", person(journey.hero), tr("@ChuangDangEvent3"), fmt::join(prizes, "、"));
}

}  // namespace

List<LogLine> logOf(const Journey& journey) {
    if (journey.state() == Journey::AtHome) return {};
    const auto begins = tr("@ChuangDangEvent1", placeOf(journey, journey.hardship));
    List<LogLine> lines{{journey.start, markup(person(journey.hero) + begins)}};
    for (int event = 1; event <= journey.known(); ++event)
        lines.push_back({journey.timeOf(event), markup(storyOf(journey, journey.events[std::size_t(event) - 1]))});
    if (journey.state() == Journey::Finished)
        lines.push_back({journey.end(), markup(endOf(journey))});
    else
        lines.push_back({0, markup(person(journey.hero) + tr("@ChuangDangEvent2"))});
    return lines;
}

List<Finds> previewOf(const Journey& journey, int hardship) {
    const std::string end = tr("@ChuangSepialTitle3");
    List<Finds> all{{markup(tr("@ChuangSepialTitle4") + noted(fmt::format("[{}]", placeOf(journey, hardship))) + end),
                     findsIn(journey.province, hardship)}};
    for (const Kinship& kin : kinshipsIn(journey.province, hardship))
        all.push_back({markup(tr("@ChuangSepialTitle1") + noted(fmt::format("+{}", kin.cls)) +
                              tr("@ChuangSepialTitle2") + noted(fmt::format("[{}]", kin.hero.name())) + end),
                       kin.finds});
    return all;
}
