#include "game/GuildBattle/CityScene.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Boss/BossBoxes.h"
#include "game/Core/Navigator.h"
#include "game/GuildBattle/BeastScene.h"
#include "game/GuildBattle/GateScene.h"
#include "game/GuildBattle/PatrolPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/GuildBattle.h"
#include "ui/HelpPopup.h"

namespace {

constexpr int damageHint = 23, exploitHint = 24;

// Exchanges exploits, the points of the guild battle, for items.
class ExploitShop : public GuildScene {
public:
    ExploitShop() : GuildScene({.contentLayout = "guildbattle/shop"}) {
        Node& room = ui["page"];
        room.makeChild<ShopPage>(room.size(), exchangeShop(ExchangeShopKind::GuildBattle));
    }
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<ExploitShop>(); }
};

List<RankingPopup::Entry> exploitRanks(const Json& list) {
    List<RankingPopup::Entry> places;
    for (const Json& one : list)
        places.push_back(
            {.position = one["rank"].toInt(),
             .name = one["unionName"].toString(),
             .details = {tr("@GuildBattleExploit") + " ", {one["medal"].toString("0"), paletteColor("gold")}}});
    return places;
}

}  // namespace

CityScene::CityScene() : CityBattleScene("guildbattle/city") {
    ui.setPicture("walls",
                  fmt::format("city/walls?w={}&h={}", int(ui["walls"].size().width), int(ui["walls"].size().height)));
    // At this height of the map nothing has to be scaled down.
    constexpr float usual = 540;
    const float scale = std::clamp(ui["map"].size().height / usual, 0.8f, 1.0f);
    ui["middle"].setScale(scale);
    for (int gate = 1; gate <= GuildBattle::gateCount; ++gate) {
        Node& place = ui[fmt::format("gate{}", gate)];
        place.setScale(scale);
        Ui& look = gateViews_[std::size_t(gate)];
        place.addChild(loadLayout("guildbattle/gate", look), {.parentShare = Point{0.5f, 0.5f}});
        look.setPicture("guild_door_btn", fmt::format("city/gate_{}", gate));
        look.setText("nameLabel", gateName(gate));
        onTap(look["guild_door_btn"], [gate, this] { scenes().push(*this, std::make_unique<GateScene>(gate)); });
    }
    ui["middle"].addChild(loadLayout("guildbattle/middle", ui), {.parentShare = Point{0.5f, 0.5f}});
    onTap("city_btn", [this] { scenes().push(*this, std::make_unique<BeastScene>()); });
    onTap("patrol_btn", [this] { openOnce<PatrolPopup>(); });
    onTap("shop_btn", [this] { scenes().push(*this, std::make_unique<ExploitShop>()); });
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::GuildBattle}); });
    onTap("shuchuBtn", [this] {
        open<RankingPopup>(
            {.title = tr("@BossDamageRanking"),
             .heading = hintText(damageHint),
             .request = Request{request::cityDamageRanking},
             .readEntries = [](const Json& reply) { return damageRankingFrom(reply); },
             .minEntryCount = 10,
             .onShowLineUp = [this](const RankingPopup::Entry& one) { openOtherLineUp(*this, one.accountId); }});
    });
    onTap("gongxunBtn", [this] {
        open<RankingPopup>({.title = tr("@GuildBattleExploitRank"),
                            .heading = hintText(exploitHint),
                            .request = Request{request::cityExploitsRanking},
                            .readEntries = [](const Json& reply) { return exploitRanks(reply); }});
    });
    onTap("rewardShowBtn", [this] {
        open<PrizesPopup>(bossPrizeOptions(tr("@CityPrizesHint"), "data_gvg_battlejiangli_gvg_battlejiangli", 0));
    });
    refetchDefence();
}

void CityScene::goBack() {
    navigator().goToScreen(ScreenId::GuildScreen);
}

void CityScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const GuildBattle::City& city = battle.city();
    showPhase();
    ui.setText("occupation_name", city.holderName.empty() ? tr("@NotHave") : city.holderName);
    ui.setText("occupation_level", city.holderName.empty() ? "" : levelText(city.level));
    ui.setText("occupation_point", countText(city.power));
    showOwnGuild();
    for (int gate = 1; gate <= GuildBattle::gateCount; ++gate) showGate(gate);

    const GuildBattle::Beast& beast = battle.beast();
    const float share = battle.isBeastDead() ? 0 : float(double(beast.health) / double(std::max(1ll, beast.maxHealth)));
    const std::string lifeLeft = battle.knowsBeast() ? fmt::format("{:.0f}%", share * 100) : "";
    ui.setShare("beastBar", share);
    ui.setText("beastLabel", battle.isBeastDead() ? tr("@GuildBattleBossDeaded") : lifeLeft);
    ui["city_btn"].setGreyscale(battle.isBeastDead());
    ui.setVisible("battle_tip_node", battle.isAtWar() && !battle.isBeastDead());
}

// The guild that holds the city sees its defenders; all others see their own guild's power.
void CityScene::showOwnGuild() {
    const GuildBattle& battle = guildBattle();
    int standing = 0, all = 0;
    long long power = 0;
    for (int gate = 1; gate <= GuildBattle::gateCount; ++gate)
        for (const Defender& one : battle.defendersAt(gate)) {
            ++all;
            standing += battle.isStanding(one);
            power += battle.isStanding(one) ? one.power : 0;
        }
    if (!battle.isAtWar()) all = GuildBattle::gateCount * GuildBattle::maxDefendersPerGate;
    ui.setText("own_side", tr(battle.holdsCity() ? "@CityDefenders" : "@CityOwnGuild"));
    ui.setText("own_name", battle.holdsCity() ? fmt::format("{}/{}", standing, all) : ownGuild().name());
    ui.setText("own_point", countText(battle.holdsCity() ? power : ownGuild().totalPower()));
}

// During war the label shows the standing defenders and their total; before it, the defenders and the limit.
void CityScene::showGate(int gateNumber) {
    const GuildBattle& battle = guildBattle();
    const int all = int(battle.defendersAt(gateNumber).size()), standing = battle.standingCount(gateNumber);
    const int most = battle.isAtWar() ? all : GuildBattle::maxDefendersPerGate;
    const bool fallen = battle.isAtWar() && battle.knowsDefenders() && standing == 0, weak = standing * 2 <= all;
    const char* alarm = all == 0 && (fallen || battle.holdsCity()) ? "@CityGateEmpty"
                        : fallen                                   ? "@CityGateFallen"
                        : battle.isAtWar() && all > 0 && weak      ? "@CityGateWeak"
                                                                   : nullptr;
    Ui& look = gateViews_[std::size_t(gateNumber)];
    look.setText("countLabel", battle.knowsDefenders() ? fmt::format("{}/{}", standing, most) : "");
    look.setShare("standingBar", most > 0 ? float(standing) / float(most) : 0);
    look.setPicture("standingBar", battle.isAtWar() && weak ? "gauge/red" : "gauge/green");
    look["guild_door_btn"].setGreyscale(fallen);
    look.setVisible("alarm", alarm);
    if (alarm) look.setText("alarmLabel", tr(alarm));
}

void registerGuildBattle(Navigator& navigator) {
    navigator.add(ScreenId::GuildBattleScreen,
                  {.requests =
                       [](const Json&) {
                           guildBattle() = {};  // Old data must not replace data that the server refuses now.
                           return List<Request>{cityQuestion()};
                       },
                   .build = [](const Json&, const List<Json>&) { return std::make_unique<CityScene>(); }});
}
