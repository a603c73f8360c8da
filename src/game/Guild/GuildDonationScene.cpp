/*
 * Lets a member donate to the guild once a day at one of three tiers and lists the donations.
 * loadAndShow() takes the server's state into the fields and the models, and refresh() draws the
 * counter and the buttons from those fields. After a successful donation the same fields are
 * advanced locally, without asking again. If the reply is lost, the state is fetched anew and
 * overwrites them.
 */
#include "game/Guild/GuildDonationScene.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHeader.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

// The layout needs widgets numbered 1 to 3 for this, and the table at least three rows.
constexpr int tierCount = 3;
// thanksText is not an error, but its text is looked up with errorText() like the others.
constexpr int donationLimitError = 2900081, noSilverError = 2900022, noGoldError = 2900023, thanksText = 2900084;
// The value of the table's `type` column for silver. Any other value is treated as gold, both in
// the label and in the price.
enum { PaidInSilver = 1 };

Json tierRow(std::size_t tier) {
    return table("data_union_juanxian_union_juanxian").rows()[std::ptrdiff_t(tier)];
}

}  // namespace

GuildDonationScene::GuildDonationScene(const Json& reply) : BaseGuildScene({.contentLayout = "guild/hall"}) {
    // Tiers count from 0 in the table and from 1 in the layout: tier 0 fills price1, funds1 and
    // own1 and is donated with contributeBtn1. The handler copies `tier`, as the loop variable is
    // gone when the button is tapped.
    for (std::size_t tier = 0; tier < tierCount; ++tier) {
        const Json row = tierRow(tier);
        const std::string number = std::to_string(tier + 1);
        ui.setText("price" + number, groupedDigits(row["number"].toLong()) + " " +
                                         tr(row["type"].toInt() == PaidInSilver ? "@SilverLabel" : "@Goldlabel"));
        ui.setText("funds" + number, fmt::format("{} +{}", tr("@Guildfinancing"), row["addmoney"].toLong()));
        ui.setText("own" + number, fmt::format("{} +{}", tr("@PersonalTR"), row["requirements"].toLong()));
        onTap("contributeBtn" + number, [this, tier] { confirmDonation(tier); });
    }
    // The rows read donationLog_ through a callback, so each change of the log has to be followed
    // by donationLogRows_.refresh().
    donationLogRows_.attachTo(
        ui["listView"], {.records = [this] { return donationLog_; },
                         .layout = "guild/gift_row",
                         .fillRow =
                             [](Ui& row, const DonationLogEntry& donation) {
                                 row.setText("name_lbl", donation.memberName);
                                 row.setText("coin_lbl",
                                             fmt::format("{} +{}", tr("@Guildfinancing"), donation.addedGuildFunds));
                             },
                         .emptyText = tr("@NobodyGave")});
    setUpBuildingHeader(*this, ui, GuildBuilding::MainHall, [this](const Json& upgrade) {
        // Upgrading the hall can raise the daily limit. If the reply has no such field, the
        // current limit stays.
        maxGuildDonationsPerDay_ = upgrade["roleMaxNum"].toInt(maxGuildDonationsPerDay_);
        refresh();
    });
    // Subscribed before loadAndShow(), so a notice that comes while the first reply is loaded
    // already reaches refresh().
    onNotice(guildChangedNotice, [this] { refresh(); });
    loadAndShow(reply);
}

// Used for the first reply and for a refetch, so it sets every field anew and clears the log
// before filling it; otherwise a refetch would list donations twice. It redraws the log itself and
// leaves the counter and the buttons to refresh().
void GuildDonationScene::loadAndShow(const Json& reply) {
    hasDonatedToday_ = reply["isCon"].toInt() != 0;
    todaysGuildDonations_ = reply["contributed"].toInt();
    maxGuildDonationsPerDay_ = reply["roleMaxNum"].toInt();
    player().updateStats({.vipLevel = reply["viplevel"]});
    donationLog_.clear();
    for (const Json& donation : reply["dynamciList"])
        donationLog_.push_back({donation[0].toString(), donation[3].toLong()});
    donationLogRows_.refresh(ScrollReset::ToStart);
    ownGuild().applyUpdate({.funds = reply["currentUnionMoney"]});
    ownGuild().setBuildingLevel(GuildBuilding::MainHall, reply["unionLevel"]);
}

void GuildDonationScene::refresh() {
    ui.setText("contribute_num_lbl",
               fmt::format("{}{}/{}", tr("@TodayTRTime"), todaysGuildDonations_, maxGuildDonationsPerDay_));
    // One donation blocks the buttons of all tiers, not just the one that was used.
    for (int tier = 1; tier <= tierCount; ++tier) {
        const std::string button = fmt::format("contributeBtn{}", tier);
        ui.setEnabled(button, !hasDonatedToday_);
        ui.setText(button, tr(hasDonatedToday_ ? "@DonatedToday" : "@Donate"));
    }
}

void GuildDonationScene::confirmDonation(std::size_t tierIndex) {
    const Json row = tierRow(tierIndex);
    if (player().vipLevel() < row["nedvip"].toInt())
        return showToast(tr("@GuildVIPRequire") + row["nedvip"].toString() + tr("@GuildVIPRequireLV"));
    // At a limit of 20, a count of 19 still lets the donation through and 20 stops it, before any
    // price is asked.
    if (todaysGuildDonations_ >= maxGuildDonationsPerDay_) return showToast(errorText(donationLimitError));
    const bool isPaidInSilver = row["type"].toInt() == PaidInSilver;
    const Price price{isPaidInSilver ? Currency::Silver : Currency::Gold, row["number"].toLong()};
    // The reply isn't read, so the gains are worked out from the table: funds of 5,000 and an
    // `addmoney` of 300 become 5,300. The row is copied into the handler, which runs after this
    // method has returned.
    const auto updateModels = [=](const Json&) {
        ownGuild().applyUpdate({.funds = ownGuild().funds() + row["addmoney"].toLong()});
        purse().addToKnownMinorCurrency(Currency::Contribution, row["requirements"].toLong());
    };
    const auto then = [=, this](const Json&) {
        hasDonatedToday_ = true;
        ++todaysGuildDonations_;
        // The new entry goes to the front, so the player sees his own donation first.
        donationLog_.insert(donationLog_.begin(), {player().name(), row["addmoney"].toLong()});
        donationLogRows_.refresh();
        refresh();
        showToast(errorText(thanksText));
    };
    // For a lost reply, when it is unknown whether the donation counted. Adding the gains locally
    // could be wrong, so the server's state replaces the counts, the log and the funds.
    const auto refetchState = [this] {
        fetchUntilSuccessful(*this, request::guildDonationState, {}, [this](const Json& reply) { loadAndShow(reply); });
    };
    const auto sendDonation = [=, this] {
        send(request::donateToGuild, {{"unionid", ownGuild().id()}, {"donatetype", row["id"]}},
             {.updateModels = updateModels, .then = then, .onLostReply = refetchState});
    };
    // The message for a shortage must name the right currency, so it is chosen by the same flag as
    // the price.
    confirmLargeSpending(*this, price, sendDonation,
                         {.shortageMessageOverride = errorText(isPaidInSilver ? noSilverError : noGoldError)});
}
