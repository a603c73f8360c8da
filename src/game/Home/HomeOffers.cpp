/*
 * Shows the home screen's offers as a grid of buttons and keeps it up to date. A static table says
 * for each fixed button when it is shown, what it counts and where it leads, while the buttons of
 * carnival shops are made from the server's records. Notices, the online gift's countdown and the
 * red packet's state all end in refreshButtons, which decides anew what the table's buttons show
 * and then arranges the grid. Red packets run in a circle of their own: fetch the rounds, show
 * them, count down to the next change, fetch again.
 */
#include "game/Home/HomeOffers.h"

#include "data/Activities.h"
#include "data/Levels.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Home/RedPacketRounds.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/FeatureLock.h"
#include "ui/Grid.h"
#include "ui/InputBlocking.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;
using enum Feature;

// How a button draws attention to its offer. `Wag` and `Glow` also show a number.
enum class Attention { Dot, Wag, Glow };

struct OfferButton {
    const char* buttonName;
    // The server switch that can turn the offer off.
    std::string_view serverSwitch = {};
    // The first badge is also the key for the server's list of open offers, so an entry with
    // `isServerControlled` needs at least one.
    List<Badge> badges = {};
    Attention attention = Attention::Dot;
    // True if the server also says when the button is shown.
    bool isServerControlled = false;
    // Another condition for showing the button.
    bool (*isAvailable)() = nullptr;
    // A lock does not hide the button: it turns grey, counts 0 and opens nothing.
    std::optional<Feature> requiredFeature = {};
    Destination destination = NoScreen;
    // 0 stands for no page. For the activity hub it also makes the button count the hub's pages
    // that have a reward.
    int page = 0;
    const char* guideKey = nullptr;
    bool isMissingOnOldHomeScreen = false;
};

bool hasNotPaid() {
    return !player().hasEverRecharged();
}

bool isPublic() {
    return !player().isInStoreReview();
}

// Only the carnival of merged servers has a server switch of its own, and the guide never points at it.
OfferButton carnivalButton(const char* buttonName, Badge badge, CarnivalKind kind) {
    const bool isForMergedServers = kind == CarnivalKind::MergedServers;
    return {.buttonName = buttonName,
            .serverSwitch = isForMergedServers ? "kaifu" : "",
            .badges = {badge},
            .attention = Attention::Wag,
            .isServerControlled = true,
            .isAvailable = isPublic,
            .destination = PopupId::Carnival,
            .page = int(kind),
            .guideKey = isForMergedServers ? nullptr : "main_scene_qitianle_btn",
            .isMissingOnOldHomeScreen = true};
}

// If two visible offers share a guide key, the guide finds the later one.
const OfferButton offerButtons[] = {
    {.buttonName = "tag_zaixian",
     .serverSwitch = "zaixian",
     .badges = {Badge::OnlineReward},
     .attention = Attention::Wag,
     .isServerControlled = true,
     .destination = PopupId::OnlineGift},
    {.buttonName = "tag_kaifu",
     .serverSwitch = "kaifu",
     .badges = {Badge::OpeningGift},
     .attention = Attention::Glow,
     .isServerControlled = true,
     .destination = PopupId::OpeningGifts,
     .guideKey = "main_scene_kaifulibao_btn"},
    {.buttonName = "tag_dengji",
     .serverSwitch = "dengji",
     .badges = {Badge::LevelGift},
     .attention = Attention::Wag,
     .isServerControlled = true,
     .requiredFeature = LevelGifts,
     .destination = PopupId::LevelGifts,
     .guideKey = "main_scene_dengjilibao_btn"},
    {.buttonName = "tag_chengzhangzhilu",
     .serverSwitch = "chengzhang",
     .badges = {Badge::GrowthRoad},
     .requiredFeature = GrowthRoad,
     .destination = PopupId::DailyTasks},
    {.buttonName = "tag_qiandao",
     .serverSwitch = "qiandao",
     .badges = {Badge::SignIn},
     .attention = Attention::Glow,
     .requiredFeature = DailySignIn,
     .destination = PopupId::DailySignIn,
     .guideKey = "main_scene_qiandao_btn"},
    {.buttonName = "tag_lingjiang",
     .badges = {Badge::RewardCentre},
     .attention = Attention::Wag,
     .isServerControlled = true,
     .destination = PopupId::RewardCentre},
    {.buttonName = "tag_mail",
     .badges = {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail},
     .destination = MailScreen},
    {.buttonName = "tag_jingcai",
     .serverSwitch = "huodong",
     .attention = Attention::Glow,
     .destination = ActivityHubScreen},
    {.buttonName = "tag_shouchong",
     .serverSwitch = "shouchong",
     .isAvailable = hasNotPaid,
     .destination = PopupId::Recharge},
    {.buttonName = "firstGift",
     .serverSwitch = "shouchong",
     .attention = Attention::Wag,
     .isAvailable = hasNotPaid,
     .destination = ActivityHubScreen,
     .page = int(HubPageId::FirstRecharge),
     .isMissingOnOldHomeScreen = true},
    {.buttonName = "tag_guildboss",
     .isAvailable = [] { return player().guildBossStatus() != GuildBossStatus::NoGuild; },
     .destination = GuildBossScreen},
    carnivalButton("tag_kaifukuanghuan", Badge::OpeningCarnival, CarnivalKind::NewServer),
    carnivalButton("tag_hefukuanghuan", Badge::MergeCarnival, CarnivalKind::MergedServers),
    carnivalButton("tag_cjqitianle", Badge::FestivalCarnival, CarnivalKind::Festival),
    {.buttonName = "highShop",
     .attention = Attention::Wag,
     .destination = PopupId::RechargeMilestoneShop,
     .isMissingOnOldHomeScreen = true},
};
constexpr double hourSeconds = 3600;
// The grid uses the first number of columns at which all buttons fit.
constexpr int lines = 3, columns[] = {6, 7, 8};

// All three conditions must hold, and one that the entry leaves out counts as met. The old home
// screen's exception is not tested here but in refreshButtons.
bool isShown(const OfferButton& offer) {
    return (offer.serverSwitch.empty() || player().serverSwitchOrDefault(offer.serverSwitch)) &&
           (!offer.isAvailable || offer.isAvailable()) &&
           (!offer.isServerControlled || player().hasOpenOffer(offer.badges.front()));
}

int countOf(const OfferButton& offer) {
    // A count of 0 here also stops the wagging or glowing, so a locked offer does not call for a
    // tap that would be refused.
    if (offer.requiredFeature && !accessTo(*offer.requiredFeature).isOpen) return 0;
    // The table holds plain character pointers; the string_view makes this compare the text, not
    // the addresses. Until the gift is due its count is 0, whatever the badge says.
    if (offer.buttonName == std::string_view("tag_zaixian") && !player().nextOnlineGiftAt().hasPassed()) return 0;
    // Only the hub's general button starts with the number of pages that have a reward.
    // "firstGift" also leads to the hub, but names a page and so starts at 0.
    int count =
        offer.destination == Destination(ActivityHubScreen) && !offer.page ? player().hubPagesWithRewardCount() : 0;
    for (const Badge badge : offer.badges) count += player().badgeCount(badge);
    return count;
}

void updateAttention(Node& button, const OfferButton& offer) {
    const int count = countOf(offer);
    setBadge(button, count, offer.attention == Attention::Dot ? BadgeStyle::Dot : BadgeStyle::Number);
    // Without badges there is nothing to wait for, so "highShop" wags all the time. With badges
    // the count decides.
    const bool attractsAttention = offer.badges.empty() || count > 0;
    attractAttention(button, attractsAttention && offer.attention == Attention::Wag);
    setGlowing(button, attractsAttention && offer.attention == Attention::Glow);
}

}  // namespace

HomeOffers::HomeOffers(float height, bool isOnOldHomeScreen)
    : UiController(static_cast<Widget&>(*this)),
      isOnOldHomeScreen_(isOnOldHomeScreen),
      buttonGrid_(addLayout("home/offers", *this)) {
    buttonGrid_.setSize({buttonGrid_.size().width, height});
    setSize(buttonGrid_.size());
    setAnchor({0.5f, 0.5f});
    buttonGrid_.setPosition({size().width / 2, size().height / 2});

    for (const OfferButton& offer : offerButtons)
        onTap(offer.buttonName, [&offer] {
            if (offer.requiredFeature && !checkAccess(*offer.requiredFeature)) return;
            navigator().open(offer.destination, offer.page);
        });
    // This button is not in the table because a tap claims the packet at once instead of opening a
    // screen.
    onTap("tag_hongbao", [this] { claimRedPacket(); });

    using namespace NoticeKey;
    for (const char* notice : {playerChanged, rewardCentreChanged, growthRoadChanged, signInChanged, levelGiftsChanged,
                               openingGiftsChanged, carnivalsChanged, unreadMailChanged})
        onNotice(notice, [this] { refreshButtons(); });
    // Needs its own handler, because the countdown has to start again with the new time.
    onNotice(onlineGiftChanged, [this] { refreshOnlineGiftButton(); });
    showFestivalName();
    // This call and the next both end in refreshButtons, so the whole grid is right when the
    // constructor returns.
    refreshRedPacketButton();
    refreshOnlineGiftButton();
}

// The switch holds a number, not just on or off: 3 picks the texts "@FestivalGlyph3" and
// "@Festival3". It is read once, when the buttons are made.
void HomeOffers::showFestivalName() {
    const int festival = player().serverSwitchOrDefault("seven_day");
    ui.setPicture("tag_cjqitianle", "seal/indigo?h=92&label=　&glyph=" + tr(fmt::format("@FestivalGlyph{}", festival)));
    ui.setText("festivalLabel", tr(fmt::format("@Festival{}", festival)));
}

// The buttons are only rebuilt after a change, because that would interrupt a press.
void HomeOffers::refreshCarnivalShopButtons() {
    const Json shops = isPublic() && !isOnOldHomeScreen_ ? player().carnivalShopRecords() : Json();
    if (const std::string shopsJson = shops.toJson(); std::exchange(shownCarnivalShops_, shopsJson) == shopsJson)
        return;
    for (const WeakRef<Node>& button : carnivalShopButtons_) button->destroy();
    carnivalShopButtons_.clear();
    for (const Json shop : shops) {
        NamedNodes names;
        Node& button = buttonGrid_.addChild(loadLayout("home/carnival_shop", names));
        onTap(button, [kind = shop["t"]] { navigator().open(PopupId::CarnivalShop, kind); });
        setBadge(button, shop["n"].toInt());
        attractAttention(button);
        carnivalShopButtons_.emplace_back(button);
    }
}

void HomeOffers::refreshButtons() {
    // Comes first, because the shops' buttons are children of the same grid and must be there when
    // it is arranged below.
    refreshCarnivalShopButtons();
    for (const OfferButton& offer : offerButtons) {
        Node& button = ui[offer.buttonName];
        button.setVisible(isShown(offer) && !(isOnOldHomeScreen_ && offer.isMissingOnOldHomeScreen));
        button.setGreyscale(offer.requiredFeature && !accessTo(*offer.requiredFeature).isOpen);
        updateAttention(button, offer);
        // A hidden button gets no guide name, so it cannot take a shared key from the visible one.
        if (!button.isVisible()) continue;
        nameForGuide(offer.buttonName, button);
        if (offer.guideKey) nameForGuide(offer.guideKey, button);
    }
    // Each try really arranges the buttons, and the last one stays. With 20 visible buttons 6
    // columns hold only 18, so the loop goes on to 7, which hold 21; a cell is then a seventh of
    // the width and a third of the height.
    for (const int columnCount : columns)
        if (arrangeAndCountVisibleChildren(buttonGrid_,
                                           {columnCount, {size().width / float(columnCount), size().height / lines}}) <=
            lines * columnCount)
            break;
}

void HomeOffers::refreshOnlineGiftButton() {
    const bool isWaiting = !player().nextOnlineGiftAt().hasPassed();
    ui.setVisible("tag_onlineTimeLbl", isWaiting);
    ui.setVisible("tag_onlineCanGet", !isWaiting);
    // When the time has come this method runs again, takes the other branch and lets countOf
    // report the gift.
    if (isWaiting)
        startCountdown(ui["tag_onlineTimeLbl"], player().nextOnlineGiftAt(), [this] { refreshOnlineGiftButton(); },
                       {.timeFormat = DurationFormat::MinutesSeconds});
    refreshButtons();
}

void HomeOffers::refreshRedPacketButton() {
    const RedPacketRounds& rounds = redPacketRounds();
    ui.setVisible("tag_hongbao", rounds.hasCurrentOrNextPacket() && !isOnOldHomeScreen_);
    ui.setVisible("tag_hongbaoTimeLbl", !rounds.isClaimable() && rounds.nextChangeAt());
    attractAttention(ui["tag_hongbao"], rounds.isClaimable());
    setBadge(ui["tag_hongbao"], rounds.isClaimable());
    // The old countdown has to end first, as the rounds may now have another next change or none.
    stopCountdown(ui["tag_hongbaoTimeLbl"]);
    // The format is chosen when the countdown starts: 1800 seconds show as minutes and seconds,
    // 7200 also with hours.
    if (const auto change = rounds.nextChangeAt(); rounds.hasCurrentOrNextPacket() && change)
        startCountdown(ui["tag_hongbaoTimeLbl"], *change, [this] { refetchRedPacketRounds(); },
                       {.timeFormat = change->secondsFromNow() < hourSeconds ? DurationFormat::MinutesSeconds
                                                                             : DurationFormat::HoursMinutesSeconds});
    refreshButtons();
}

void HomeOffers::refetchRedPacketRounds() {
    // Asks the server only while the activity runs. HomeScene's news request sets that flag.
    if (!redPacketRounds().isActivityRunning()) return refreshRedPacketButton();
    const auto updateModels = [](const Json& reply) { redPacketRounds().load(reply); };
    fetchUntilSuccessful(*this, {request::redPacketState,
                                 {},
                                 {.updateModels = updateModels,
                                  .then = [this](const Json&) { refreshRedPacketButton(); },
                                  .isBackground = true}});
}

void HomeOffers::claimRedPacket() {
    if (const int error = redPacketRounds().claimedOrMissedErrorCode()) return showToast(errorText(error));
    const auto updateModels = [](const Json& reply) {
        // Loads the rounds even if the reply carries an error; only the gains depend on success.
        redPacketRounds().load(reply);
        if (!reply["errorCode"].toInt()) applyGains(itemStacksFrom(reply["proList"]));
    };
    const auto showResult = [this](const Json& reply) {
        refreshRedPacketButton();
        if (const Json error = reply["errorCode"]; error.toInt()) return showToast(errorText(error));
        // The reply is only borrowed, so the rewards are taken out now. The block on input lives
        // as long as this handler, which keeps taps away while the effect plays.
        const auto openPacket = [rewards = itemStacksFrom(reply["proList"]), inputBlock = blockScreenInput()] {
            postNotice(NoticeKey::removeGuideMask);
            showRewards(rewards, tr("@RedbagInfo"));
        };
        playEffectOnce(*this, *scenes().topScene(), "xiakejinjie_qishou",
                       {.zOrder = 1, .eventHandlers = {{"atkEff", openPacket}}});
    };
    send(request::openRedPacket, {},
         {.updateModels = updateModels, .then = showResult, .onFailure = [this](const RequestError&) {
              // After a failure it is unknown whether the packet was claimed, so the server's
              // state is fetched.
              refetchRedPacketRounds();
          }});
}
