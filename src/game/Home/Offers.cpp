#include "game/Home/Offers.h"

#include "data/GameTime.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Home/RedPacket.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/Grid.h"
#include "ui/Jumps.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;
using enum OPENCHECK_TYPE;

struct Offer {
    const char* button;
    std::string_view feature = {};  // the server can switch it off
    std::optional<Badge> badge = {};
    bool comesAndGoes = false;  // it is there only while the server says so
    std::optional<OPENCHECK_TYPE> rule = {};
    const char* guide = nullptr;
    GAME_STATE screen = STATE_NONE;  // none: a popup that is still to come
    nbActivityShowType page = {};
};

// Of two with one key for the guided start, it finds the later one that is shown.
constexpr Offer offers[] = {
    {"tag_zaixian", "zaixian", Badge::OnlineReward, true},
    {"tag_kaifu", "kaifu", Badge::OpeningGift, true, {}, "main_scene_kaifulibao_btn"},
    {"tag_dengji", "dengji", Badge::LevelGift, true, DengJiLiBao, "main_scene_dengjilibao_btn"},
    {"tag_chengzhangzhilu", "chengzhang", Badge::GrowthRoad, false, DailyTask},
    {"tag_qiandao", "qiandao", Badge::SignIn, false, QianDao, "main_scene_qiandao_btn"},
    {"tag_lingjiang", "", Badge::RewardCentre, true},
    {.button = "tag_jingcai", .feature = "huodong", .screen = STATE_JINGCAI_HUODONG},
    {.button = "tag_shouchong",
     .feature = "shouchong",
     .screen = STATE_JINGCAI_HUODONG,
     .page = nbActivityShowType::VipShouchong},
    {"tag_kaifukuanghuan", "appstore", Badge::OpeningCarnival, true, {}, "main_scene_qitianle_btn"},
    {"tag_hefukuanghuan", "kaifu", Badge::MergeCarnival, true},
    {"tag_cjqitianle", "appstore", Badge::FestivalCarnival, true, {}, "main_scene_qitianle_btn"},
    {.button = "highShop", .feature = "appstore"},
};
constexpr Grid places{.columns = 6, .cell = {103, 98}};

bool isShown(const Offer& offer) {
    if (!offer.feature.empty() && !player().feature(offer.feature)) return false;
    if (offer.page == nbActivityShowType::VipShouchong) return !player().hasPaid();
    return !offer.comesAndGoes || player().shown(*offer.badge);
}

int countOf(const Offer& offer) {
    if (!offer.badge || (offer.rule && !unlock(*offer.rule).open)) return 0;
    if (offer.badge == Badge::OnlineReward && gameTime().until(player().onlineRewardAt()) > 0) return 0;
    return player().badge(*offer.badge);
}

constexpr int gold = 1, silver = 2;  // among the things

void earn(const std::vector<Reward>& things) {
    for (const Reward& thing : things) {
        if (thing.id == gold) player().setMoney({.gold = player().gold() + thing.count});
        if (thing.id == silver) player().setMoney({.silver = player().silver() + thing.count});
    }
}

}  // namespace

Offers::Offers() : Screen(static_cast<Widget&>(*this)), all_(load("home/offers", *this)) {
    setSize(all_.size());
    setAnchor({0.5f, 0.5f});
    all_.setPosition({size().width / 2, size().height / 2});

    for (const Offer& offer : offers)
        onTap(offer.button, [&offer] {
            if (offer.rule && !mayOpen(*offer.rule)) return;
            if (offer.screen == STATE_NONE) return toast(tr("@OpenSoon"));
            navigator().changeState(offer.screen, int(offer.page));
        });
    onTap("tag_hongbao", [this] { takeRedPacket(); });

    using namespace NoticeKey;
    for (const char* notice :
         {MainMenuScene_Update, MainMenuScene_RewardCenter, MainMenuScene_ChengZhangZhilu, MainMenuScene_Qiandao,
          MainMenuScene_DengjiLibao, MainMenuScene_KaifuLibao, MainMenuScene_kaifukuanghuan, MainMenuScene_Shouchong})
        on(notice, [this] { show(); });
    on(MainMenuScene_OnlineReward, [this] { showOnlineReward(); });
    showRedPacket();
    showOnlineReward();
}

// Built anew only when they change: else a press on one of them would break off.
void Offers::showCarnivalShops() {
    const Value& shops = player().carnivalShops();
    if (const std::string now = shops.toJson(); std::exchange(carnivalShops_, now) == now) return;
    for (const Ref<Node>& button : shopButtons_) button->remove();
    shopButtons_.clear();
    for (const Value shop : shops) {
        Names names;
        Node& button = all_.add(loadLayout("home/carnival_shop", names));
        onTap(button, [] { toast(tr("@OpenSoon")); });
        setBadge(button, shop["n"].toInt());
        beckon(button);
        shopButtons_.emplace_back(button);
    }
}

void Offers::show() {
    showCarnivalShops();
    for (const Offer& offer : offers) {
        Node& button = ui[offer.button];
        const int count = countOf(offer);
        button.setVisible(isShown(offer));
        setBadge(button, count, BadgeLook::Number);
        beckon(button, count > 0);
        if (offer.guide && button.visible()) guide(offer.guide, button);
    }
    lineUp(all_, places);
}

void Offers::showOnlineReward() {
    const bool waits = gameTime().until(player().onlineRewardAt()) > 0;
    ui.show("tag_onlineTimeLbl", waits);
    if (waits)
        countDown(ui["tag_onlineTimeLbl"], player().onlineRewardAt(),
                  {.style = TimeStyle::Minutes, .done = [this] { showOnlineReward(); }});
    show();
}

void Offers::showRedPacket() {
    const RedPacket& packet = redPacket();
    ui.show("tag_hongbao", packet.shown());
    ui.show("tag_hongbaoTimeLbl", !packet.open() && packet.changesAt() > 0);
    beckon(ui["tag_hongbao"], packet.open());
    stopCountdown(ui["tag_hongbaoTimeLbl"]);
    if (packet.shown() && packet.changesAt() > 0)
        countDown(ui["tag_hongbaoTimeLbl"], packet.changesAt(),
                  {.style = TimeStyle::Minutes, .done = [this] { askForRedPacket(); }});
    show();
}

void Offers::askForRedPacket() {
    if (!redPacket().running()) return showRedPacket();
    const auto keep = [](const Value& reply) { redPacket().load(reply["rtnObj"]); };
    send(request::redPacket, {}, {.keep = keep, .then = [this](const Value&) { showRedPacket(); }, .quiet = true});
}

void Offers::takeRedPacket() {
    if (const int error = redPacket().refusal()) return toast(errorText(error));
    const auto keep = [](const Value& reply) {
        redPacket().load(reply["rtnObj"]);
        earn(rewardsFrom(reply["rtnObj"]["proList"]));
    };
    const auto show = [this](const Value& reply) {
        showRedPacket();
        const Value round = reply["rtnObj"];
        if (const Value error = round["errorCode"]; error.toInt()) return toast(errorText(error));
        const auto open = [things = rewardsFrom(round["proList"])] { showRewards(things, tr("@RedbagInfo")); };
        showEffect(*this, *stage().scene(), "xiakejinjie_qishou", {.z = 1, .events = {{"atkEff", open}}});
    };
    send(request::openRedPacket, {}, {.keep = keep, .then = show});
}
