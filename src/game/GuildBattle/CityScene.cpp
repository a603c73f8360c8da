#include "game/GuildBattle/CityScene.h"

#include "data/Reward.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Boss/BossBoxes.h"
#include "game/Core/Navigator.h"
#include "game/GuildBattle/BeastScene.h"
#include "game/GuildBattle/GateScene.h"
#include "game/GuildBattle/PatrolBox.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/Guild.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/GuildBattle.h"
#include "ui/HelpBox.h"

namespace {

constexpr int damageHint = 23, exploitHint = 24;

// What exploits are exchanged for.
class ExploitShop : public GuildScene {
public:
    ExploitShop() : GuildScene({.content = "guildbattle/shop"}) {
        Node& room = ui["page"];
        room.make<ShopPage>(room.size(), exchangeShop(ExchangeShop::ENUM_GUILDBATTLE_SHOP_TYPE));
    }
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<ExploitShop>(); }
};

List<RankingBox::Place> exploitRanks(const Value& list) {
    List<RankingBox::Place> places;
    for (const Value& one : list)
        places.push_back({.rank = one["rank"].toInt(),
                          .name = one["unionName"].toString(),
                          .facts = {tr("@GuildBattleExploit") + " ", {one["medal"].toString("0"), palette("gold")}}});
    return places;
}

}  // namespace

CityScene::CityScene() : CityScreen("guildbattle/city") {
    ui.picture("walls",
               fmt::format("city/walls?w={}&h={}", int(ui["walls"].size().width), int(ui["walls"].size().height)));
    constexpr float usual = 540;  // so much room is enough for all of them
    const float scale = std::clamp(ui["map"].size().height / usual, 0.8f, 1.0f);
    ui["middle"].setScale(scale);
    for (int gate = 1; gate <= GuildBattle::gates; ++gate) {
        Node& place = ui[fmt::format("gate{}", gate)];
        place.setScale(scale);
        Ui& look = gates_[std::size_t(gate)];
        place.add(loadLayout("guildbattle/gate", look), {.from = Point{0.5f, 0.5f}});
        look.picture("guild_door_btn", fmt::format("city/gate_{}", gate));
        look.text("nameLabel", nameOfGate(gate));
        onTap(look["guild_door_btn"], [gate, this] { stage().push(*this, std::make_unique<GateScene>(gate)); });
    }
    ui["middle"].add(loadLayout("guildbattle/middle", ui), {.from = Point{0.5f, 0.5f}});
    onTap("city_btn", [this] { stage().push(*this, std::make_unique<BeastScene>()); });
    onTap("patrol_btn", [this] { openOnce<PatrolBox>(); });
    onTap("shop_btn", [this] { stage().push(*this, std::make_unique<ExploitShop>()); });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::GuildBattle}); });
    onTap("shuchuBtn", [this] {
        open<RankingBox>({.title = tr("@BossDamageRanking"),
                          .heading = hintText(damageHint),
                          .ask = Question{request::cityDamage},
                          .read = [](const Value& reply) { return damageRanks(reply); },
                          .least = 10,
                          .look = [this](const RankingBox::Place& one) { showLineUp(*this, one.account); }});
    });
    onTap("gongxunBtn", [this] {
        open<RankingBox>({.title = tr("@GuildBattleExploitRank"),
                          .heading = hintText(exploitHint),
                          .ask = Question{request::cityExploits},
                          .read = [](const Value& reply) { return exploitRanks(reply); }});
    });
    onTap("rewardShowBtn", [this] {
        open<PrizesBox>(bossPrizes(tr("@CityPrizesHint"), "data_gvg_battlejiangli_gvg_battlejiangli", 0));
    });
    renewDefence();
}

void CityScene::back() {
    navigator().changeState(GAME_STATE::STATE_GUILD);
}

void CityScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const GuildBattle::City& city = battle.city();
    showPhase();
    ui.text("occupation_name", city.holder.empty() ? tr("@NotHave") : city.holder);
    ui.text("occupation_level", city.holder.empty() ? "" : levelText(city.level));
    ui.text("occupation_point", countText(city.power));
    showOwnSide();
    for (int gate = 1; gate <= GuildBattle::gates; ++gate) showGate(gate);

    const GuildBattle::Beast& beast = battle.beast();
    const float share = battle.beastDead() ? 0 : float(double(beast.life) / double(std::max(1ll, beast.fullLife)));
    const std::string lifeLeft = battle.knowsBeast() ? fmt::format("{:.0f}%", share * 100) : "";
    ui.share("beastBar", share);
    ui.text("beastLabel", battle.beastDead() ? tr("@GuildBattleBossDeaded") : lifeLeft);
    ui["city_btn"].setGrey(battle.beastDead());
    ui.show("battle_tip_node", battle.atWar() && !battle.beastDead());
}

// Whoever holds the city sees with whom, counted as at its gates, everybody else how strong his guild is against it.
void CityScene::showOwnSide() {
    const GuildBattle& battle = guildBattle();
    int standing = 0, all = 0;
    long long power = 0;
    for (int gate = 1; gate <= GuildBattle::gates; ++gate)
        for (const Defender& one : battle.at(gate)) {
            ++all;
            standing += battle.stands(one);
            power += battle.stands(one) ? one.power : 0;
        }
    if (!battle.atWar()) all = GuildBattle::gates * GuildBattle::mostAtGate;
    ui.text("own_side", tr(battle.holds() ? "@CityDefenders" : "@CityOwnGuild"));
    ui.text("own_name", battle.holds() ? fmt::format("{}/{}", standing, all) : ownGuild().name());
    ui.text("own_point", countText(battle.holds() ? power : ownGuild().power()));
}

// In war those who still stand, of all; before it, how many there is room for.
void CityScene::showGate(int gate) {
    const GuildBattle& battle = guildBattle();
    const int all = int(battle.at(gate).size()), standing = battle.standing(gate);
    const int most = battle.atWar() ? all : GuildBattle::mostAtGate;
    const bool fallen = battle.atWar() && battle.knowsDefenders() && standing == 0, weak = standing * 2 <= all;
    const char* alarm = all == 0 && (fallen || battle.holds()) ? "@CityGateEmpty"
                        : fallen                               ? "@CityGateFallen"
                        : battle.atWar() && all > 0 && weak    ? "@CityGateWeak"
                                                               : nullptr;
    Ui& look = gates_[std::size_t(gate)];
    look.text("countLabel", battle.knowsDefenders() ? fmt::format("{}/{}", standing, most) : "");
    look.share("standingBar", most > 0 ? float(standing) / float(most) : 0);
    look.picture("standingBar", battle.atWar() && weak ? "gauge/red" : "gauge/green");
    look["guild_door_btn"].setGrey(fallen);
    look.show("alarm", alarm);
    if (alarm) look.text("alarmLabel", tr(alarm));
}

void addGuildBattle(Navigator& navigator) {
    navigator.add(GAME_STATE::STATE_GUILD_BATTLE,
                  {.fetch =
                       [](const Value&) {
                           guildBattle() = {};  // nothing of an earlier visit stands in for what is refused now
                           return List<Question>{cityQuestion()};
                       },
                   .build = [](const Value&, const List<Value>&) { return std::make_unique<CityScene>(); }});
}
