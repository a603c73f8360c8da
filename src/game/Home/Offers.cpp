/*
 * Runs the offer buttons of the home screen from one table, which says for each button when it is
 * there, what it counts and where a tap leads. Notices and countdowns end in show(), which
 * rebuilds the shop buttons if needed, updates the table's buttons and lines up what is visible.
 * The online reward and the red packet have methods of their own because they also run a
 * countdown; both finish with show(). Replies about the red packet go into the shared redPacket()
 * model first, and the button is drawn from there.
 */
#include "game/Home/Offers.h"

#include "data/Activities.h"
#include "data/GameTime.h"
#include "data/Levels.h"
#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Home/RedPacket.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/Cover.h"
#include "ui/Grid.h"
#include "ui/Jumps.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;
using enum OPENCHECK_TYPE;

// How an offer draws the eye. All but the dot tell a number, too.
enum class Lure { Dot, Wag, Glow };

// One row of the table. To be visible, a row must pass `feature`, `there` and `comesAndGoes`
// together. An unmet `rule` does not hide the button: it greys it, keeps its count at 0 and stops
// the tap. A row with `comesAndGoes` needs at least one badge, because isShown() reads the first.
struct Offer {
    const char* button;
    std::string_view feature = {};  // the server can switch it off
    List<Badge> badges = {};
    Lure lure = Lure::Dot;
    bool comesAndGoes = false;  // it is there only while the server says so
    bool (*there)() = nullptr;  // another condition
    std::optional<OPENCHECK_TYPE> rule = {};
    Destination to = STATE_NONE;
    int page = 0;
    const char* guide = nullptr;
    bool later = false;  // came with a newer form of the home screen
};

bool hasNotPaid() {
    return !player().hasPaid();
}

bool isPublic() {
    return !player().inReview();
}

// Of two with one key for the guided start, it finds the later one that is shown.
const Offer offers[] = {
    {.button = "tag_zaixian",
     .feature = "zaixian",
     .badges = {Badge::OnlineReward},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = RewardLayerMgrType::onlineReward},
    {.button = "tag_kaifu",
     .feature = "kaifu",
     .badges = {Badge::OpeningGift},
     .lure = Lure::Glow,
     .comesAndGoes = true,
     .to = RewardLayerMgrType::kaifuReward,
     .guide = "main_scene_kaifulibao_btn"},
    {.button = "tag_dengji",
     .feature = "dengji",
     .badges = {Badge::LevelGift},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .rule = DengJiLiBao,
     .to = RewardLayerMgrType::levelReward,
     .guide = "main_scene_dengjilibao_btn"},
    {.button = "tag_chengzhangzhilu",
     .feature = "chengzhang",
     .badges = {Badge::GrowthRoad},
     .rule = DailyTask,
     .to = RewardLayerMgrType::dailyTask},
    {.button = "tag_qiandao",
     .feature = "qiandao",
     .badges = {Badge::SignIn},
     .lure = Lure::Glow,
     .rule = QianDao,
     .to = RewardLayerMgrType::dailyLogin,
     .guide = "main_scene_qiandao_btn"},
    {.button = "tag_lingjiang",
     .badges = {Badge::RewardCentre},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = RewardLayerMgrType::rewardCenter},
    {.button = "tag_mail", .badges = {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail}, .to = STATE_MAIL},
    {.button = "tag_jingcai", .feature = "huodong", .lure = Lure::Glow, .to = STATE_JINGCAI_HUODONG},
    {.button = "tag_shouchong", .feature = "shouchong", .there = hasNotPaid, .to = RewardLayerMgrType::recharge},
    {.button = "firstGift",
     .feature = "shouchong",
     .lure = Lure::Wag,
     .there = hasNotPaid,
     .to = STATE_JINGCAI_HUODONG,
     .page = int(nbActivityShowType::VipShouchong),
     .later = true},
    {.button = "tag_guildboss",
     .there = [] { return player().shortcut(shortcut::guildBoss) >= 0; },  // there is one, awake or not
     .to = STATE_GUILD_QL_BOSS},
    {.button = "tag_kaifukuanghuan",
     .feature = "appstore",
     .badges = {Badge::OpeningCarnival},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = RewardLayerMgrType::carnival,
     .page = int(KUANGHUAN_TYPE::KAIFU),
     .guide = "main_scene_qitianle_btn",
     .later = true},
    {.button = "tag_hefukuanghuan",
     .feature = "kaifu",
     .badges = {Badge::MergeCarnival},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .there = isPublic,
     .to = RewardLayerMgrType::carnival,
     .page = int(KUANGHUAN_TYPE::HEFU),
     .later = true},
    {.button = "tag_cjqitianle",
     .feature = "appstore",
     .badges = {Badge::FestivalCarnival},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = RewardLayerMgrType::carnival,
     .page = int(KUANGHUAN_TYPE::CHUNJIE),
     .guide = "main_scene_qitianle_btn",
     .later = true},
    {.button = "highShop", .lure = Lure::Wag, .to = RewardLayerMgrType::highShop, .later = true},
};
constexpr double hour = 3600;
constexpr int lines = 3, columns[] = {6, 7, 8};  // the more there is, the closer

bool isShown(const Offer& offer) {
    return (offer.feature.empty() || player().feature(offer.feature)) && (!offer.there || offer.there()) &&
           (!offer.comesAndGoes || player().shown(offer.badges.front()));
}

// The number on the button, summed over its badges: mail badges of 2, 0 and 1 give 3. A locked
// offer counts 0 whatever its badges say.
int countOf(const Offer& offer) {
    if (offer.rule && !unlock(*offer.rule).open) return 0;
    // Until the waiting time is over, the online reward counts 0 and so does not wag. When the
    // countdown ends, showOnlineReward() leads back here through show().
    if (offer.button == std::string_view("tag_zaixian") && !player().onlineRewardAt().over()) return 0;
    // Two rows open this screen. The check for page 0 lets tag_jingcai add the calls, while a row
    // that asks for another page does not.
    int count = offer.to == Destination(STATE_JINGCAI_HUODONG) && !offer.page ? player().calls() : 0;
    for (const Badge badge : offer.badges) count += player().badge(badge);
    return count;
}

// A row without badges has no count to wait for, so it beckons all the time: highShop wags with a
// count of 0. With badges, the movement depends on the count. Both effects are set on each call,
// also to off, so that one started earlier ends when the count falls to 0.
void lure(Node& button, const Offer& offer) {
    const int count = countOf(offer);
    setBadge(button, count, offer.lure == Lure::Dot ? BadgeLook::Dot : BadgeLook::Number);
    const bool wanted = offer.badges.empty() || count > 0;
    beckon(button, wanted && offer.lure == Lure::Wag);
    glow(button, wanted && offer.lure == Lure::Glow);
}

}  // namespace

// Widget is the first base, so it already exists when Screen is given a reference to it.
Offers::Offers(float height, bool older)
    : Screen(static_cast<Widget&>(*this)), older_(older), all_(load("home/offers", *this)) {
    // Only the height comes from the caller; the width stays that of the layout, and this widget
    // takes over the resulting size.
    all_.setSize({all_.size().width, height});
    setSize(all_.size());
    setAnchor({0.5f, 0.5f});
    all_.setPosition({size().width / 2, size().height / 2});

    // The handler may keep a reference to its row, because the table lives as long as the program.
    for (const Offer& offer : offers)
        onTap(offer.button, [&offer] {
            // The rule is checked at the moment of the tap, since a grey button still has its
            // handler.
            if (offer.rule && !mayOpen(*offer.rule)) return;
            navigator().open(offer.to, offer.page);
        });
    onTap("tag_hongbao", [this] { takeRedPacket(); });

    using namespace NoticeKey;
    // For these, drawing from the table is enough. The online reward has a countdown to set as
    // well, so its notice goes to showOnlineReward().
    for (const char* notice :
         {MainMenuScene_Update, MainMenuScene_RewardCenter, MainMenuScene_ChengZhangZhilu, MainMenuScene_Qiandao,
          MainMenuScene_DengjiLibao, MainMenuScene_KaifuLibao, MainMenuScene_kaifukuanghuan, MAIL_TIP_UPDATE})
        on(notice, [this] { show(); });
    on(MainMenuScene_OnlineReward, [this] { showOnlineReward(); });
    nameFestival();
    showRedPacket();
    showOnlineReward();
}

// The value of the feature is a number that picks both texts: 3 leads to @FestivalGlyph3 and
// @Festival3. It is read once, when the widget is built.
void Offers::nameFestival() {
    const int festival = player().feature("seven_day");
    ui.picture("tag_cjqitianle", "seal/indigo?h=92&label=　&glyph=" + tr(fmt::format("@FestivalGlyph{}", festival)));
    ui.text("festivalLabel", tr(fmt::format("@Festival{}", festival)));
}

// Built anew only when they change: else a press on one of them would break off.
void Offers::showCarnivalShops() {
    // In review or on the old screen, an empty value takes the place of the list, so the code
    // below needs no case of its own for them.
    const Value shops = isPublic() && !older_ ? player().carnivalShops() : Value();
    // The exchange stores the new text and hands back the old one for the comparison. The text
    // includes each shop's number, so a changed badge also leads to new buttons.
    if (const std::string now = shops.toJson(); std::exchange(carnivalShops_, now) == now) return;
    // The buttons must leave the layout before the list is cleared, as clearing only drops the
    // references to them.
    for (const Ref<Node>& button : shopButtons_) button->remove();
    shopButtons_.clear();
    for (const Value shop : shops) {
        Names names;
        Node& button = all_.add(loadLayout("home/carnival_shop", names));
        onTap(button, [kind = shop["t"]] { navigator().open(RewardLayerMgrType::carnivalShop, kind); });
        setBadge(button, shop["n"].toInt());
        beckon(button);
        shopButtons_.emplace_back(button);
    }
}

void Offers::show() {
    // This comes first because new shop buttons must be in the layout before lineUp() arranges it.
    showCarnivalShops();
    for (const Offer& offer : offers) {
        Node& button = ui[offer.button];
        button.setVisible(isShown(offer) && !(older_ && offer.later));
        button.setGrey(offer.rule && !unlock(*offer.rule).open);
        lure(button, offer);
        // Hidden buttons are not given to the guide. Otherwise, of the two rows with
        // main_scene_qitianle_btn, a hidden one could take the key from the visible one.
        if (!button.visible()) continue;
        guide(offer.button, button);
        if (offer.guide) guide(offer.guide, button);
    }
    // Tries 6, 7 and 8 columns on 3 lines, with narrower cells each time, and stops when the
    // result fits. If lineUp() returns 20, the 18 cells of the first try are too few and the 21 of
    // the second suffice. Above 24, the arrangement with 8 columns stays.
    for (const int across : columns)
        if (lineUp(all_, {across, {size().width / float(across), size().height / lines}}) <= lines * across) break;
}

void Offers::showOnlineReward() {
    const bool waits = !player().onlineRewardAt().over();
    ui.show("tag_onlineTimeLbl", waits);
    ui.show("tag_onlineCanGet", !waits);
    // At its end the countdown calls this method again. The label then gives way to the other
    // mark, and countOf() lets the badge through.
    if (waits)
        countDown(ui["tag_onlineTimeLbl"], player().onlineRewardAt(), [this] { showOnlineReward(); },
                  {.style = TimeStyle::Minutes});
    show();
}

void Offers::showRedPacket() {
    const RedPacket& packet = redPacket();
    ui.show("tag_hongbao", packet.shown() && !older_);
    ui.show("tag_hongbaoTimeLbl", !packet.open() && packet.changesAt());
    beckon(ui["tag_hongbao"], packet.open());
    setBadge(ui["tag_hongbao"], packet.open());
    // If no change is known now, no new countdown replaces the old one, which would otherwise run
    // on and send a request.
    stopCountdown(ui["tag_hongbaoTimeLbl"]);
    // While a packet is open, its label is hidden but the countdown still runs, now towards the
    // end of the packet, so that the next round is asked for then. From 3600 seconds up the style
    // is hours, below that minutes.
    if (const auto change = packet.changesAt(); packet.shown() && change)
        countDown(ui["tag_hongbaoTimeLbl"], *change, [this] { askForRedPacket(); },
                  {.style = change->left() < hour ? TimeStyle::Minutes : TimeStyle::Hours});
    show();
}

void Offers::askForRedPacket() {
    // Without a running activity there is nothing to ask; drawing again hides the button, since
    // shown() needs the activity.
    if (!redPacket().running()) return showRedPacket();
    const auto keep = [](const Value& reply) { redPacket().load(reply); };
    fetch(*this,
          {request::redPacket, {}, {.keep = keep, .then = [this](const Value&) { showRedPacket(); }, .quiet = true}});
}

void Offers::takeRedPacket() {
    // Whether the packet was taken or missed is known from the last reply, so no request is sent
    // in these cases.
    if (const int error = redPacket().refusal()) return toast(errorText(error));
    // The round is loaded even if the reply holds an error, so that the button follows the server.
    // Gains are added only when the error code is 0.
    const auto keep = [](const Value& reply) {
        redPacket().load(reply);
        if (!reply["errorCode"].toInt()) won(rewardsFrom(reply["proList"]));
    };
    const auto show = [this](const Value& reply) {
        showRedPacket();
        if (const Value error = reply["errorCode"]; error.toInt()) return toast(errorText(error));
        // Runs when the effect reaches its event atkEff, not when the reply arrives. `covered` is
        // not used inside; it is captured so that it lives as long as this handler.
        const auto open = [things = rewardsFrom(reply["proList"]), covered = cover()] {
            post(NoticeKey::REMOVE_MASKLAYER);
            showRewards(things, tr("@RedbagInfo"));
        };
        showEffect(*this, *stage().scene(), "xiakejinjie_qishou", {.z = 1, .events = {{"atkEff", open}}});
    };
    // After a failure the state of the round is uncertain, so it is asked for again instead of
    // being guessed.
    send(request::openRedPacket, {},
         {.keep = keep, .then = show, .failed = [this](const Refusal&) { askForRedPacket(); }});
}
