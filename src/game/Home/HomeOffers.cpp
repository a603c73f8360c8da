#include "game/Home/HomeOffers.h"

#include "data/Activities.h"
#include "data/GameTime.h"
#include "data/Levels.h"
#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Home/RedPacketRounds.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/Grid.h"
#include "ui/InputBlocking.h"
#include "ui/NavigationButtons.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;
using enum Feature;

// How a button draws attention to its offer. `Wag` and `Glow` also show a number.
enum class Lure { Dot, Wag, Glow };

struct Offer {
    const char* button;
    // The server switch that can turn the offer off.
    std::string_view feature = {};
    List<Badge> badges = {};
    Lure lure = Lure::Dot;
    // True if the server also says when the button is shown.
    bool comesAndGoes = false;
    // Another condition for showing the button.
    bool (*there)() = nullptr;
    std::optional<Feature> rule = {};
    Destination to = NoScreen;
    int page = 0;
    const char* guide = nullptr;
    // The old form of the home screen lacks this button.
    bool later = false;
};

bool hasNotPaid() {
    return !player().hasPaid();
}

bool isPublic() {
    return !player().isInStoreReview();
}

// If two visible offers share a guide key, the guide finds the later one.
const Offer offers[] = {
    {.button = "tag_zaixian",
     .feature = "zaixian",
     .badges = {Badge::OnlineReward},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = PopupId::OnlineGift},
    {.button = "tag_kaifu",
     .feature = "kaifu",
     .badges = {Badge::OpeningGift},
     .lure = Lure::Glow,
     .comesAndGoes = true,
     .to = PopupId::OpeningGifts,
     .guide = "main_scene_kaifulibao_btn"},
    {.button = "tag_dengji",
     .feature = "dengji",
     .badges = {Badge::LevelGift},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .rule = LevelGifts,
     .to = PopupId::LevelGifts,
     .guide = "main_scene_dengjilibao_btn"},
    {.button = "tag_chengzhangzhilu",
     .feature = "chengzhang",
     .badges = {Badge::GrowthRoad},
     .rule = GrowthRoad,
     .to = PopupId::DailyTasks},
    {.button = "tag_qiandao",
     .feature = "qiandao",
     .badges = {Badge::SignIn},
     .lure = Lure::Glow,
     .rule = DailySignIn,
     .to = PopupId::DailySignIn,
     .guide = "main_scene_qiandao_btn"},
    {.button = "tag_lingjiang",
     .badges = {Badge::RewardCentre},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = PopupId::RewardCentre},
    {.button = "tag_mail", .badges = {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail}, .to = MailScreen},
    {.button = "tag_jingcai", .feature = "huodong", .lure = Lure::Glow, .to = ActivityHubScreen},
    {.button = "tag_shouchong", .feature = "shouchong", .there = hasNotPaid, .to = PopupId::Recharge},
    {.button = "firstGift",
     .feature = "shouchong",
     .lure = Lure::Wag,
     .there = hasNotPaid,
     .to = ActivityHubScreen,
     .page = int(HubPageId::FirstRecharge),
     .later = true},
    {.button = "tag_guildboss",
     .there = [] { return player().shortcutStatus(shortcut::guildBossStatusKey) >= 0; },
     .to = GuildBossScreen},
    {.button = "tag_kaifukuanghuan",
     .feature = "appstore",
     .badges = {Badge::OpeningCarnival},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = PopupId::Carnival,
     .page = int(CarnivalKind::NewServer),
     .guide = "main_scene_qitianle_btn",
     .later = true},
    {.button = "tag_hefukuanghuan",
     .feature = "kaifu",
     .badges = {Badge::MergeCarnival},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .there = isPublic,
     .to = PopupId::Carnival,
     .page = int(CarnivalKind::MergedServers),
     .later = true},
    {.button = "tag_cjqitianle",
     .feature = "appstore",
     .badges = {Badge::FestivalCarnival},
     .lure = Lure::Wag,
     .comesAndGoes = true,
     .to = PopupId::Carnival,
     .page = int(CarnivalKind::Festival),
     .guide = "main_scene_qitianle_btn",
     .later = true},
    {.button = "highShop", .lure = Lure::Wag, .to = PopupId::HighShop, .later = true},
};
constexpr double hour = 3600;
// The grid uses the first number of columns at which all buttons fit.
constexpr int lines = 3, columns[] = {6, 7, 8};

bool isShown(const Offer& offer) {
    return (offer.feature.empty() || player().serverSwitch(offer.feature)) && (!offer.there || offer.there()) &&
           (!offer.comesAndGoes || player().hasHomeEntry(offer.badges.front()));
}

int countOf(const Offer& offer) {
    if (offer.rule && !accessTo(*offer.rule).isOpen) return 0;
    if (offer.button == std::string_view("tag_zaixian") && !player().onlineGiftAt().hasPassed()) return 0;
    int count = offer.to == Destination(ActivityHubScreen) && !offer.page ? player().hasWaitingReward() : 0;
    for (const Badge badge : offer.badges) count += player().badgeCount(badge);
    return count;
}

void lure(Node& button, const Offer& offer) {
    const int count = countOf(offer);
    setBadge(button, count, offer.lure == Lure::Dot ? BadgeStyle::Dot : BadgeStyle::Number);
    const bool wanted = offer.badges.empty() || count > 0;
    attractAttention(button, wanted && offer.lure == Lure::Wag);
    setGlowing(button, wanted && offer.lure == Lure::Glow);
}

}  // namespace

HomeOffers::HomeOffers(float height, bool older)
    : Screen(static_cast<Widget&>(*this)), usesOldForm_(older), buttonRow_(addLayout("home/offers", *this)) {
    buttonRow_.setSize({buttonRow_.size().width, height});
    setSize(buttonRow_.size());
    setAnchor({0.5f, 0.5f});
    buttonRow_.setPosition({size().width / 2, size().height / 2});

    for (const Offer& offer : offers)
        onTap(offer.button, [&offer] {
            if (offer.rule && !checkAccess(*offer.rule)) return;
            navigator().open(offer.to, offer.page);
        });
    onTap("tag_hongbao", [this] { claimRedPacket(); });

    using namespace NoticeKey;
    for (const char* notice : {playerChanged, rewardCentreChanged, growthRoadChanged, signInChanged, levelGiftsChanged,
                               openingGiftsChanged, carnivalsChanged, unreadMailChanged})
        onNotice(notice, [this] { showAvailable(); });
    onNotice(onlineGiftChanged, [this] { showOnlineReward(); });
    showFestivalName();
    showRedPacket();
    showOnlineReward();
}

void HomeOffers::showFestivalName() {
    const int festival = player().serverSwitch("seven_day");
    ui.setPicture("tag_cjqitianle", "seal/indigo?h=92&label=　&glyph=" + tr(fmt::format("@FestivalGlyph{}", festival)));
    ui.setText("festivalLabel", tr(fmt::format("@Festival{}", festival)));
}

// The buttons are only rebuilt after a change, because that would interrupt a press.
void HomeOffers::showCarnivalShops() {
    const Json shops = isPublic() && !usesOldForm_ ? player().carnivalShopBadges() : Json();
    if (const std::string now = shops.toJson(); std::exchange(shownCarnivalShops_, now) == now) return;
    for (const WeakRef<Node>& button : shopButtons_) button->destroy();
    shopButtons_.clear();
    for (const Json shop : shops) {
        NamedNodes names;
        Node& button = buttonRow_.addChild(loadLayout("home/carnival_shop", names));
        onTap(button, [kind = shop["t"]] { navigator().open(PopupId::CarnivalShop, kind); });
        setBadge(button, shop["n"].toInt());
        attractAttention(button);
        shopButtons_.emplace_back(button);
    }
}

void HomeOffers::showAvailable() {
    showCarnivalShops();
    for (const Offer& offer : offers) {
        Node& button = ui[offer.button];
        button.setVisible(isShown(offer) && !(usesOldForm_ && offer.later));
        button.setGreyscale(offer.rule && !accessTo(*offer.rule).isOpen);
        lure(button, offer);
        if (!button.isVisible()) continue;
        nameForGuide(offer.button, button);
        if (offer.guide) nameForGuide(offer.guide, button);
    }
    for (const int across : columns)
        if (arrangeInGrid(buttonRow_, {across, {size().width / float(across), size().height / lines}}) <=
            lines * across)
            break;
}

void HomeOffers::showOnlineReward() {
    const bool waits = !player().onlineGiftAt().hasPassed();
    ui.setVisible("tag_onlineTimeLbl", waits);
    ui.setVisible("tag_onlineCanGet", !waits);
    if (waits)
        startCountdown(ui["tag_onlineTimeLbl"], player().onlineGiftAt(), [this] { showOnlineReward(); },
                       {.timeFormat = DurationFormat::MinutesSeconds});
    showAvailable();
}

void HomeOffers::showRedPacket() {
    const RedPacketRounds& packet = redPacketRounds();
    ui.setVisible("tag_hongbao", packet.isVisible() && !usesOldForm_);
    ui.setVisible("tag_hongbaoTimeLbl", !packet.isClaimable() && packet.nextChangeAt());
    attractAttention(ui["tag_hongbao"], packet.isClaimable());
    setBadge(ui["tag_hongbao"], packet.isClaimable());
    stopCountdown(ui["tag_hongbaoTimeLbl"]);
    if (const auto change = packet.nextChangeAt(); packet.isVisible() && change)
        startCountdown(ui["tag_hongbaoTimeLbl"], *change, [this] { fetchRedPacket(); },
                       {.timeFormat = change->secondsLeft() < hour ? DurationFormat::MinutesSeconds
                                                                   : DurationFormat::HoursMinutesSeconds});
    showAvailable();
}

void HomeOffers::fetchRedPacket() {
    if (!redPacketRounds().isRunning()) return showRedPacket();
    const auto keep = [](const Json& reply) { redPacketRounds().load(reply); };
    fetchWithRetries(*this,
                     {request::redPacket,
                      {},
                      {.updateModels = keep, .then = [this](const Json&) { showRedPacket(); }, .isBackground = true}});
}

void HomeOffers::claimRedPacket() {
    if (const int error = redPacketRounds().claimErrorCode()) return showToast(errorText(error));
    const auto keep = [](const Json& reply) {
        redPacketRounds().load(reply);
        if (!reply["errorCode"].toInt()) addGains(itemStacksFrom(reply["proList"]));
    };
    const auto show = [this](const Json& reply) {
        showRedPacket();
        if (const Json error = reply["errorCode"]; error.toInt()) return showToast(errorText(error));
        const auto open = [things = itemStacksFrom(reply["proList"]), covered = blockScreenInput()] {
            postNotice(NoticeKey::removeGuideMask);
            showRewards(things, tr("@RedbagInfo"));
        };
        showEffect(*this, *scenes().currentScene(), "xiakejinjie_qishou",
                   {.zOrder = 1, .eventHandlers = {{"atkEff", open}}});
    };
    send(request::openRedPacket, {},
         {.updateModels = keep, .then = show, .onFailure = [this](const RequestError&) { fetchRedPacket(); }});
}
