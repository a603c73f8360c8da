#include "game/CrossContest/SchedulePage.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/CrossContest/BracketScene.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/CrossPrizes.h"
#include "net/requests/Contest.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

using enum KuafuState;
constexpr int lines = 10;

}  // namespace

SchedulePage::SchedulePage(Size size) : Page(size, "kuafu/schedule") {
    ui.text("kuafu_title", crossContest().title());
    onTap("setting_btn", [this] { arrange(); });
    onTap("race_consult_btn", [this] { watch(); });
    onTap("reward_preview_btn", [this] { open<PrizesBox>(knockoutPrizes()); });
    renew();
}

void SchedulePage::renew() {
    int line = 0;
    for (const Value& row : table("data_kuafuzhanconfig_kuafuzhanconfig").rows()) {
        if (row["onthetab"].toInt() != 1 || line == lines) continue;
        const KuafuState phase = KuafuState(row["id"].toInt());
        const bool now = phase == crossContest().phase();
        const Ink ink = palette(now ? "bad" : "text");
        const std::string parts = fmt::format("phase{}_", line++);
        ui.text(parts + "name", nameOf(phase), ink);
        ui.text(parts + "time", startOf(phase), ink);
        ui.show(parts + "now", now);
    }
    for (; line < lines; ++line) ui.show(fmt::format("phase{}_line", line), false);
}

void SchedulePage::arrange() {
    switch (crossContest().phase()) {
        case apply:
        case Bet16To8:
        case Bet8To4:
        case Bet4To2:
        case Bet2To1:
            return arrangeDefence(*this);
        case zhanshi:
            return toast(tr("@kuafuFinishRace"));
        default:
            return toast(tr("@canNotSettingFormTip"));
    }
}

void SchedulePage::watch() {
    if (crossContest().phase() <= apply) return toast(tr("@kuafuRaceNotStart"));
    if (crossContest().phase() > knockout) return stage().push(*this, std::make_unique<BracketScene>());
    const auto then = [this](const Value& reply) {
        open<Ask>({.text = tr("@kuafuApplyTip3", reply["count"].toInt()) + "\n" + tr("@kuafuApplyTip4") + "\n" +
                           tr("@kuafuApplyTip5"),
                   .title = nameOf(knockout)});
    };
    send(request::crossEntrants, {}, {.then = then});
}
