/*
 * Fills a fixed number of lines with phases from the settings table and marks the current one. The
 * buttons read the phase from the shared contest state at each tap. Here refetch sends no request:
 * it only draws the lines again from the table and that state.
 */
#include "game/CrossContest/SchedulePage.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/CrossContest/BracketScene.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/CrossPrizes.h"
#include "net/requests/Contest.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum CrossContestPhase;
constexpr int lineCount = 10;

}  // namespace

SchedulePage::SchedulePage(Size size) : Page(size, "kuafu/schedule") {
    ui.setText("kuafu_title", crossContest().title());
    onTap("setting_btn", [this] { checkThenEditDefence(); });
    onTap("race_consult_btn", [this] { openBracketIfDrawn(); });
    onTap("reward_preview_btn", [this] { open<PrizesPopup>(knockoutPrizeOptions()); });
    refetch();
}

void SchedulePage::refetch() {
    int line = 0;
    for (const Json& row : table("data_kuafuzhanconfig_kuafuzhanconfig").rows()) {
        // Skipped rows take no line, so a line's number says nothing about the phase's id. Rows
        // that qualify after the tenth are dropped.
        if (row["onthetab"].toInt() != 1 || line == lineCount) continue;
        const CrossContestPhase phase = CrossContestPhase(row["id"].toInt());
        const bool isCurrent = phase == crossContest().phase();
        const AdaptiveColor color = paletteColor(isCurrent ? "bad" : "text");
        const std::string namePrefix = fmt::format("phase{}_", line++);
        ui.setText(namePrefix + "name", phaseName(phase), color);
        ui.setText(namePrefix + "time", startTimeText(phase), color);
        ui.setVisible(namePrefix + "now", isCurrent);
    }
    for (; line < lineCount; ++line) ui.setVisible(fmt::format("phase{}_line", line), false);
}

void SchedulePage::checkThenEditDefence() {
    // The defence can be edited during the sign-up and before each round, but not while a round is
    // fought or the bracket is drawn.
    switch (crossContest().phase()) {
        case SignUp:
        case BeforeRoundOf16:
        case BeforeQuarterFinals:
        case BeforeSemiFinals:
        case BeforeFinal:
            return openDefenceEditor(*this);
        case Results:
            return showToast(tr("@kuafuFinishRace"));
        default:
            return showToast(tr("@canNotSettingFormTip"));
    }
}

void SchedulePage::openBracketIfDrawn() {
    // Both comparisons rely on the order of the phases. Only BracketDraw itself gets past them to
    // the request for the number of entrants.
    if (crossContest().phase() <= SignUp) return showToast(tr("@kuafuRaceNotStart"));
    if (crossContest().phase() > BracketDraw) return scenes().push(*this, std::make_unique<BracketScene>());
    const auto then = [this](const Json& reply) {
        open<QuestionPopup>({.text = tr("@kuafuApplyTip3", reply["count"].toInt()) + "\n" + tr("@kuafuApplyTip4") +
                                     "\n" + tr("@kuafuApplyTip5"),
                             .title = phaseName(BracketDraw)});
    };
    send(request::crossContestEntrants, {}, {.then = then});
}
