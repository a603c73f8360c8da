/*
 * Shows the main hall, where the player picks one of three donation tiers, and lists the donations
 * made. The constructor fills the tier labels from the table, connects the list and the upgrade
 * header, and then passes the reply to load. A donation goes through local checks, the spending
 * confirmation and the request; its handlers then update the guild, the purse and the scene's own
 * fields. If the reply is lost, the state is fetched and goes through load again.
 */
#include "game/Guild/GuildHallScene.h"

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

constexpr int tierCount = 3;
constexpr int donationLimitError = 2900081, noSilverError = 2900022, noGoldError = 2900023, thanksText = 2900084;
enum { PaidInSilver = 1 };

// Rows are taken by position, so the order of the table decides which tier appears under which
// button.
Json tierRow(std::size_t tier) {
    return table("data_union_juanxian_union_juanxian").rows()[std::ptrdiff_t(tier)];
}

}  // namespace

GuildHallScene::GuildHallScene(const Json& reply) : GuildScene({.contentLayout = "guild/hall"}) {
    for (std::size_t tier = 0; tier < tierCount; ++tier) {
        const Json row = tierRow(tier);
        const std::string number = std::to_string(tier + 1);
        ui.setText("price" + number,
                   fmt::format("{} {}", fmt::group_digits(row["number"].toLong()),
                               tr(row["type"].toInt() == PaidInSilver ? "@SilverLabel" : "@Goldlabel")));
        ui.setText("funds" + number, fmt::format("{} +{}", tr("@Guildfinancing"), row["addmoney"].toLong()));
        ui.setText("own" + number, fmt::format("{} +{}", tr("@PersonalTR"), row["requirements"].toLong()));
        onTap("contributeBtn" + number, [this, tier] { donate(tier); });
    }
    // The list takes its rows from donations_ through the callback, so changes show only after
    // rows_.refresh().
    rows_.attachTo(ui["listView"], {.records = [this] { return donations_; },
                                    .layout = "guild/gift_row",
                                    .fillRow =
                                        [](Ui& row, const Donation& donation) {
                                            row.setText("name_lbl", donation.memberName);
                                            row.setText("coin_lbl",
                                                        fmt::format("{} +{}", tr("@Guildfinancing"), donation.amount));
                                        },
                                    .emptyText = tr("@NobodyGave")});
    showBuildingHeader(*this, ui, GuildBuilding::MainHall, [this](const Json& upgrade) {
        // The current limit serves as the default, so a reply without roleMaxNum does not reset it
        // to 0.
        maxDonations_ = upgrade["roleMaxNum"].toInt(maxDonations_);
        refresh();
    });
    // Must stand before load, whose guild updates would otherwise come before anyone listens.
    onNotice(guildChangedNotice, [this] { refresh(); });
    load(reply);
}

// Replaces everything the scene knows, both for the first reply and after a lost one. The guild is
// updated last, when the fields that refresh reads are already new.
void GuildHallScene::load(const Json& reply) {
    hasDonatedToday_ = reply["isCon"].toInt() != 0;
    donationCount_ = reply["contributed"].toInt();
    maxDonations_ = reply["roleMaxNum"].toInt();
    player().setStats({.vipLevel = reply["viplevel"]});
    donations_.clear();
    // Records are arrays: index 0 holds the member's name, index 3 the amount.
    for (const Json& donation : reply["dynamciList"])
        donations_.push_back({donation[0].toString(), donation[3].toLong()});
    rows_.refresh(ScrollReset::ToStart);
    ownGuild().update({.funds = reply["currentUnionMoney"]});
    ownGuild().setBuildingLevel(GuildBuilding::MainHall, reply["unionLevel"]);
}

void GuildHallScene::refresh() {
    // Shows the count of the whole guild, for example 7/30, while the buttons below depend only on
    // the player's own donation.
    ui.setText("contribute_num_lbl", fmt::format("{}{}/{}", tr("@TodayTRTime"), donationCount_, maxDonations_));
    for (int tier = 1; tier <= tierCount; ++tier) {
        const std::string button = fmt::format("contributeBtn{}", tier);
        ui.setEnabled(button, !hasDonatedToday_);
        ui.setText(button, tr(hasDonatedToday_ ? "@DonatedToday" : "@Donate"));
    }
}

// VIP level and guild limit are checked before confirmSpending, so the player is not asked about a
// payment that would be refused anyway.
void GuildHallScene::donate(std::size_t tierIndex) {
    const Json row = tierRow(tierIndex);
    if (player().vipLevel() < row["nedvip"].toInt())
        return showToast(tr("@GuildVIPRequire") + row["nedvip"].toString() + tr("@GuildVIPRequireLV"));
    if (donationCount_ >= maxDonations_) return showToast(errorText(donationLimitError));
    const bool isPaidInSilver = row["type"].toInt() == PaidInSilver;
    const Price price{isPaidInSilver ? Currency::Silver : Currency::Gold, row["number"].toLong()};
    // Captures the row by value and does not use the scene. The gain is added to the funds known
    // when the reply comes, not to those at the time of the tap.
    const auto updateModels = [=](const Json&) {
        ownGuild().update({.funds = ownGuild().funds() + row["addmoney"].toLong()});
        purse().addToKnownAmount(Currency::Contribution, row["requirements"].toLong());
    };
    // Repeats locally what the server has just recorded. The counter and flag are set before
    // refresh, which reads them, and the new entry goes on top of the list.
    const auto then = [=, this](const Json&) {
        hasDonatedToday_ = true;
        ++donationCount_;
        donations_.insert(donations_.begin(), {player().name(), row["addmoney"].toLong()});
        rows_.refresh();
        refresh();
        showToast(errorText(thanksText));
    };
    // After a lost reply the donation may or may not have counted. Sending it again could pay
    // twice, so only the state is fetched.
    const auto refetchState = [this] {
        fetchWithRetries(*this, request::guildHallState, {}, [this](const Json& reply) { load(reply); });
    };
    const auto sendDonation = [=, this] {
        send(request::donateToGuild, {{"unionid", ownGuild().id()}, {"donatetype", row["id"]}},
             {.updateModels = updateModels, .then = then, .onLostReply = refetchState});
    };
    // The request is handed over as a callback and leaves only once the spending is settled. The
    // shortage message matches the currency of the tier.
    confirmSpending(*this, price, sendDonation,
                    {.shortageMessage = errorText(isPaidInSilver ? noSilverError : noGoldError)});
}
