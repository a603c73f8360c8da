/*
 * Lets the player donate to the guild in one of three tiers and lists the donations made. load
 * copies a reply into the fields, donate checks these before any money is spent, and a successful
 * donation is then added to them locally instead of being fetched. refresh draws the counter and
 * the buttons from the same fields and also runs whenever guildChanged is raised.
 */
#include "game/Guild/GuildHall.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHead.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {

constexpr int tiers = 3;
constexpr int tooManyGifts = 2900081, noSilver = 2900022, noGold = 2900023, thanks = 2900084;
enum { Silver = 1 };

// The tier is a position in the table, counted from 0. It is not the row's id, which donate sends
// to the server.
Value tierRow(std::size_t tier) {
    return table("data_union_juanxian_union_juanxian").rows()[std::ptrdiff_t(tier)];
}

}  // namespace

GuildHall::GuildHall(const Value& reply) : GuildScene({.content = "guild/hall"}) {
    for (std::size_t tier = 0; tier < tiers; ++tier) {
        const Value row = tierRow(tier);
        // The widgets are numbered from 1, so tier 0 fills price1, funds1 and own1 and answers to
        // contributeBtn1.
        const std::string number = std::to_string(tier + 1);
        ui.text("price" + number, fmt::format("{} {}", fmt::group_digits(row["number"].toLong()),
                                              tr(row["type"].toInt() == Silver ? "@SilverLabel" : "@Goldlabel")));
        ui.text("funds" + number, fmt::format("{} +{}", tr("@Guildfinancing"), row["addmoney"].toLong()));
        ui.text("own" + number, fmt::format("{} +{}", tr("@PersonalTR"), row["requirements"].toLong()));
        onTap("contributeBtn" + number, [this, tier] { donate(tier); });
    }
    rows_.open(ui["listView"], {.rows = [this] { return log_; },
                                .layout = "guild/gift_row",
                                .bind =
                                    [](Ui& row, const Gift& gift) {
                                        row.text("name_lbl", gift.name);
                                        row.text("coin_lbl", fmt::format("{} +{}", tr("@Guildfinancing"), gift.funds));
                                    },
                                .empty = tr("@NobodyGave")});
    showBuilding(*this, ui, GUILD_BUILD_TYPE::dadian,
                 [this](const Value& now) { most_ = now["roleMaxNum"].toInt(most_), refresh(); });
    // Registered before load, which changes the guild.
    on(guildChanged, [this] { refresh(); });
    load(reply);
}

// The fields are set first and the guild last, so a refresh brought about by the guild's change
// already reads the new numbers.
void GuildHall::load(const Value& reply) {
    given_ = reply["isCon"].toInt() != 0;
    gifts_ = reply["contributed"].toInt();
    most_ = reply["roleMaxNum"].toInt();
    player().set({.vip = reply["viplevel"]});
    log_.clear();
    // Each record is an array, with the name at index 0 and the funds at index 3.
    for (const Value& gift : reply["dynamciList"]) log_.push_back({gift[0].toString(), gift[3].toLong()});
    rows_.refresh(Keep::Top);
    ownGuild().set({.funds = reply["currentUnionMoney"]});
    ownGuild().setLevel(GUILD_BUILD_TYPE::dadian, reply["unionLevel"]);
}

void GuildHall::refresh() {
    ui.text("contribute_num_lbl", fmt::format("{}{}/{}", tr("@TodayTRTime"), gifts_, most_));
    for (int tier = 1; tier <= tiers; ++tier) {
        const std::string button = fmt::format("contributeBtn{}", tier);
        // One donation of whichever tier uses up the day, so all the buttons are locked together.
        ui.enable(button, !given_);
        ui.text(button, tr(given_ ? "@DonatedToday" : "@Donate"));
    }
}

void GuildHall::donate(std::size_t tier) {
    const Value row = tierRow(tier);
    if (player().vip() < row["nedvip"].toInt())
        return toast(tr("@GuildVIPRequire") + row["nedvip"].toString() + tr("@GuildVIPRequireLV"));
    // This limit is shared by all members: at 20 of 20 the player is refused even without having
    // given today.
    if (gifts_ >= most_) return toast(errorText(tooManyGifts));
    const bool silver = row["type"].toInt() == Silver;
    const Price price{silver ? Currency::Silver : Currency::Gold, row["number"].toLong()};
    // Touches only the guild and the purse, not the scene. The funds are read when the reply
    // arrives, so changes made in between are kept.
    const auto keep = [=](const Value&) {
        ownGuild().set({.funds = ownGuild().funds() + row["addmoney"].toLong()});
        purse().add(Currency::Contribution, row["requirements"].toLong());
    };
    // given_ and gifts_ must change before refresh, which draws from them. The new gift goes to
    // the front of the log.
    const auto then = [=, this](const Value&) {
        given_ = true;
        ++gifts_;
        log_.insert(log_.begin(), {player().name(), row["addmoney"].toLong()});
        rows_.refresh();
        refresh();
        toast(errorText(thanks));
    };
    // It is not known here whether the gift counted, so nothing is added locally and the true
    // state is loaded.
    const auto look = [this] { fetch(*this, request::guildHall, {}, [this](const Value& reply) { load(reply); }); };
    const auto give = [=, this] {
        send(request::donate, {{"unionid", ownGuild().id()}, {"donatetype", row["id"]}},
             {.keep = keep, .then = then, .doubtful = look});
    };
    spend(*this, price, give, {.tooPoor = errorText(silver ? noSilver : noGold)});
}
