/*
 * Shows up to three opponents to fight, or the best players once the week is over, and lets the
 * player refresh them or buy tries. What is shown comes from tournament(): renew() fetches and
 * loads it, and refresh() draws it without a request. Actions that succeed change the model and
 * call refresh(), while those that fail call renew(), as the state on the screen may be outdated.
 */
#include "game/Tournament/TournamentOpponents.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Tournament/TournamentPrizes.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/MoreTries.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

// Only the second number of the label. Whether a fight is possible depends on tries() alone.
constexpr int triesADay = 20;
// Prefixes of the widget names, so place 0 has its name in "first_name". The position in this
// array is also the index into opponents().
constexpr const char* spots[] = {"first_", "second_", "third_"};

struct Grade {
    const char *text, *color;
};
// Both arrays have three entries and are indexed by the same clamped number, so they must stay
// equally long.
constexpr Grade grades[] = {{"@GetBit", "good"}, {"@GetFair", "quality3"}, {"@GetExpert", "gold"}},
                places[] = {{"@First", "gold"}, {"@Second", "quality3"}, {"@Thirdly", "good"}};

std::string energyText() {
    return fmt::format("{}/{}", player().energy().now, player().energy().full);
}

}  // namespace

TournamentOpponents::TournamentOpponents(Size size) : Page(size, "contest/opponents") {
    ui.picture("backSprite", fmt::format("bg/biwu_bg.jpg?w={}&h={}", size.width, size.height));
    follow(*this, ui["energyLabel"], NoticeKey::CommonUpdate_Label_Naili, energyText);
    // Each handler copies its own place; the opponent there is looked up at the tap, since a
    // refresh may have replaced it.
    for (std::size_t place = 0; place < std::size(spots); ++place)
        onTap(std::string(spots[place]) + "figure", [=, this] { touch(place); });
    onTap("buyBtn", [this] { buyTries(); });
    onTap("refreshBtn", [this] { askForOthers(); }, {.sound = sfx::tab});
    onTap("prizesBtn", [this] { openOnce<PrizesBox>(tournamentPrizes()); });
    // The board stays hidden until the first reply is loaded, and refresh() reveals it.
    ui.show("board", false);
    renew();
}

void TournamentOpponents::renew() {
    fetch(*this, request::tournament, {}, [this](const Value& reply) {
        tournament().load(reply);
        refresh();
    });
}

void TournamentOpponents::refresh() {
    const Tournament& contest = tournament();
    ui.show("board");
    ui.text("triesLabel", fmt::format("{}/{}", contest.tries(), triesADay));
    ui.text("scoreLabel", std::to_string(contest.score()));
    ui.text("rankLabel", contest.rank() ? std::to_string(contest.rank()) : tr("@NotHave"));
    for (std::size_t place = 0; place < std::size(spots); ++place) fill(spots[place], place);
    ui.show("refreshPart", !contest.isOver());
    const bool rests = !contest.mayRefresh().over();
    ui["refreshBtn"].setGrey(rests);
    ui.show("restPart", rests);
    // When the wait is over, refresh() runs again and finds `rests` false, which gives the button
    // its colour back and hides the countdown.
    if (rests) countDown(ui["restLabel"], contest.mayRefresh(), [this] { refresh(); });
}

void TournamentOpponents::fill(const std::string& spot, std::size_t place) {
    const auto& all = tournament().opponents();
    ui.show(spot + "spot", place < all.size());
    // With fewer than three players the spot is hidden, and the access below would be out of
    // range.
    if (place >= all.size()) return;
    const PlayerRow& one = all[place];
    // Brings the value into 1 to 3 and then down to an index: 0 becomes 1 and gives 0, while 5
    // becomes 3 and gives 2.
    const std::size_t quality = std::size_t(std::clamp(one.told["quality"].toInt(1), 1, 3)) - 1;
    const auto& [text, color] = (tournament().isOver() ? places : grades)[quality];
    if (!one.heroes.empty()) ui.picture(spot + "figure", one.heroes[0].large());
    ui.text(spot + "name", one.name);
    ui.text(spot + "level", levelText(one.level));
    ui.text(spot + "guild", one.guild.empty() ? "" : tr("@kfs_mingzifuhao", one.guild));
    ui.text(spot + "grade", tr(text), palette(color));
}

void TournamentOpponents::touch(std::size_t place) {
    if (place >= tournament().opponents().size()) return;
    // A copy, because renew() can replace the list while the fight is still being arranged.
    const PlayerRow one = tournament().opponents()[place];
    // Tested before the tries, so that line-ups can be viewed even with none left.
    if (tournament().isOver()) return showLineUp(*this, one.account);
    if (tournament().tries() <= 0) return toast(tr("@DareNumberIsNull"));
    fightInTournament(*this, Tournament::Offered, one, [this] { renew(); });
}

void TournamentOpponents::askForOthers() {
    // The button is only greyed and still takes taps, so the wait is checked here and explained to
    // the player.
    if (!tournament().mayRefresh().over()) return toast(tr("@NextRefreshTime"));
    const auto keep = [](const Value& reply) { tournament().loadOpponents(reply); };
    const auto failed = [this](const Refusal&) { renew(); };  // the week may be over by now
    send(request::refreshOpponents, {}, {.keep = keep, .then = [this](const Value&) { refresh(); }, .failed = failed});
}

void TournamentOpponents::buyTries() {
    // Tells the player why nothing can be bought once the week is over, and returns false in that
    // case.
    const auto runs = [] {
        if (tournament().isOver()) toast(tr("@NotBuy"));
        return !tournament().isOver();
    };
    const auto buy = [this](int count) {
        // The count is captured because the model needs it, besides the reply, to work out what is
        // still for sale.
        const Answer answer{.keep = [count](const Value& reply) { tournament().bought(count, reply); },
                            .then = [this](const Value&) { refresh(); },
                            .failed = [this](const Refusal&) { renew(); }};
        return Question{request::buyTournamentTries, {{"num", count}}, answer};
    };
    // std::max lifts anything lower than MoreTries::endless to exactly that value.
    sellTries(*this, {.name = tr("@ContestNumber"),
                      .price = {.first = tournament().priceOfTry(), .unjudged = true},
                      .left = std::max(MoreTries::endless, tournament().forSale()),
                      .needs = runs,
                      .buy = buy});
}
