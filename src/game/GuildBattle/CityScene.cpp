/*
 * Builds the main screen of the city battle, with its gates, the beast, the holder and the ways to
 * the shop, rankings and prizes. The navigator clears guildBattle() and fetches the city's state
 * before it creates the scene; gates and beast are requested by the constructor and drawn when
 * they arrive. refresh redraws everything from guildBattle() and leaves the own side and the
 * single gates to two helpers. Data that is still unknown appears as empty text.
 */
#include "game/GuildBattle/CityScene.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Boss/BossRankings.h"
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
class ExploitShop : public BaseGuildScene {
public:
    // The page takes the size its area has now, so a resized copy builds a new shop.
    ExploitShop() : BaseGuildScene({.contentLayout = "guildbattle/shop"}) {
        Node& pageArea = ui["page"];
        pageArea.makeChild<ShopPage>(pageArea.size(), exchangeShopConfig(ExchangeShopKind::GuildBattle));
    }
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<ExploitShop>(); }
};

// Keeps the order of the reply. An entry without exploits shows 0.
List<RankingPopup::Entry> exploitRanking(const Json& list) {
    List<RankingPopup::Entry> entries;
    for (const Json& record : list)
        entries.push_back(
            {.position = record["rank"].toInt(),
             .name = record["unionName"].toString(),
             .details = {tr("@GuildBattleExploit") + " ", {record["medal"].toString("0"), paletteColor("gold")}}});
    return entries;
}

}  // namespace

CityScene::CityScene() : BaseCityBattleScene("guildbattle/city") {
    // Asks for the picture in the size of its node, with fractions cut off.
    ui.setPicture("walls",
                  fmt::format("city/walls?w={}&h={}", int(ui["walls"].size().width), int(ui["walls"].size().height)));
    // At this height of the map nothing has to be scaled down.
    constexpr float unscaledMapHeight = 540;
    // A map 486 high gives 486 / 540 = 0.9. One 400 high would give 0.74 and is held at 0.8, and
    // one above 540 stays at 1.
    const float scale = std::clamp(ui["map"].size().height / unscaledMapHeight, 0.8f, 1.0f);
    ui["middle"].setScale(scale);
    for (int gate = 1; gate <= GuildBattle::gateCount; ++gate) {
        Node& gateNode = ui[fmt::format("gate{}", gate)];
        gateNode.setScale(scale);
        // The same layout is loaded for every gate, so each one needs its own Ui to keep equal
        // node names apart. The array is indexed by gate number, starting at 1.
        Ui& gateUi = gateUiByNumber_[std::size_t(gate)];
        gateNode.addChild(loadLayout("guildbattle/gate", gateUi), {.parentAnchor = Point{0.5f, 0.5f}});
        gateUi.setPicture("guild_door_btn", fmt::format("city/gate_{}", gate));
        gateUi.setText("nameLabel", gateName(gate));
        onTap(gateUi["guild_door_btn"], [gate, this] { scenes().push(*this, std::make_unique<GateScene>(gate)); });
    }
    // Loaded into the scene's own ui, so its nodes are found by name like the scene's other nodes.
    ui["middle"].addChild(loadLayout("guildbattle/middle", ui), {.parentAnchor = Point{0.5f, 0.5f}});
    onTap("city_btn", [this] { scenes().push(*this, std::make_unique<BeastScene>()); });
    onTap("patrol_btn", [this] { findOrOpen<PatrolPopup>(); });
    onTap("shop_btn", [this] { scenes().push(*this, std::make_unique<ExploitShop>()); });
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::GuildBattle}); });
    onTap("shuchuBtn", [this] {
        // Opens with a request of its own, so the ranking is fetched when it is wanted and not
        // with the battle data.
        open<RankingPopup>(
            {.title = tr("@BossDamageRanking"),
             .noteBelowTitle = interfaceText(damageHint),
             .request = Request{request::cityDamageRanking},
             .readEntries = [](const Json& reply) { return damageRankingFrom(reply); },
             .minShownPositions = 10,
             .onShowLineUp = [this](const RankingPopup::Entry& entry) { openOtherLineUp(*this, entry.account); }});
    });
    onTap("gongxunBtn", [this] {
        open<RankingPopup>({.title = tr("@GuildBattleExploitRank"),
                            .noteBelowTitle = interfaceText(exploitHint),
                            .request = Request{request::cityExploitsRanking},
                            .readEntries = [](const Json& reply) { return exploitRanking(reply); }});
    });
    onTap("rewardShowBtn", [this] {
        open<PrizesPopup>(bossPrizeOptions(tr("@CityPrizesHint"), "data_gvg_battlejiangli_gvg_battlejiangli", 0));
    });
    // The city's state was fetched before the scene was built, so only the other two are requested
    // here.
    refetchGatesAndBeast();
}

// Leads to the guild's screen whichever screen was open before.
void CityScene::goBack() {
    navigator().goToScreen(ScreenId::GuildScreen);
}

void CityScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const GuildBattle::City& city = battle.city();
    refreshPhaseLabels();
    ui.setText("occupation_name", city.holderName.empty() ? tr("@NotHave") : city.holderName);
    ui.setText("occupation_level", city.holderName.empty() ? "" : levelText(city.holderLevel));
    ui.setText("occupation_point", abbreviateAboveFiveDigits(city.holderPower));
    refreshOwnSideSummary();
    for (int gate = 1; gate <= GuildBattle::gateCount; ++gate) refreshGate(gate);

    const GuildBattle::Beast& beast = battle.beast();
    // With 4500 of 18000 health the share is 0.25 and the label reads "25%". The lower limit of 1
    // avoids dividing by zero before the beast is loaded, and a dead beast counts as 0 whatever
    // health is stored.
    const float share = battle.isBeastDead() ? 0 : float(double(beast.health) / double(std::max(1ll, beast.maxHealth)));
    const std::string healthText = battle.knowsBeast() ? fmt::format("{:.0f}%", share * 100) : "";
    ui.setShare("beastBar", share);
    // Death is shown in words, and the percentage is used for a living beast.
    ui.setText("beastLabel", battle.isBeastDead() ? tr("@GuildBattleBossDeaded") : healthText);
    ui["city_btn"].setGreyscale(battle.isBeastDead());
    ui.setVisible("battle_tip_node", battle.isCityAtWar() && !battle.isBeastDead());
}

// The guild that holds the city sees its defenders; all others see their own guild's power.
void CityScene::refreshOwnSideSummary() {
    // Counts over all gates first and then picks what to show, so the sums are also made for
    // guilds that see their own name and power instead.
    const GuildBattle& battle = guildBattle();
    int standingCount = 0, totalCount = 0;
    long long power = 0;
    for (int gate = 1; gate <= GuildBattle::gateCount; ++gate)
        for (const HoldingGuildMember& defender : battle.defendersAt(gate)) {
            ++totalCount;
            // A standing defender adds 1 and a fallen one 0; likewise only those standing add
            // their power.
            standingCount += battle.isStanding(defender);
            power += battle.isStanding(defender) ? defender.power : 0;
        }
    // Outside war the total is the number of places and not of members. If 4 gates had 5 places
    // each, 7 defenders would read "7/20"; in war, with 2 of the 7 fallen, "5/7".
    if (!battle.isCityAtWar()) totalCount = GuildBattle::gateCount * GuildBattle::maxDefendersPerGate;
    ui.setText("own_side", tr(battle.ownGuildHoldsCity() ? "@CityDefenders" : "@CityOwnGuild"));
    ui.setText("own_name",
               battle.ownGuildHoldsCity() ? fmt::format("{}/{}", standingCount, totalCount) : ownGuild().name());
    ui.setText("own_point", abbreviateAboveFiveDigits(battle.ownGuildHoldsCity() ? power : ownGuild().totalPower()));
}

// During war the label shows the standing defenders and their total; before it, the defenders and the limit.
void CityScene::refreshGate(int gateNumber) {
    const GuildBattle& battle = guildBattle();
    const int totalCount = int(battle.defendersAt(gateNumber).size()),
              standing = battle.standingDefenderCount(gateNumber);
    const int maxCount = battle.isCityAtWar() ? totalCount : GuildBattle::maxDefendersPerGate;
    // Defenders must be known before a gate counts as fallen, or a gate whose data is still on its
    // way would look lost. Weak means that at most half are standing: 2 of 4 is weak, 3 of 5 is
    // not, since 6 is more than 5. An empty gate is weak too, as 0 <= 0.
    const bool hasFallen = battle.isCityAtWar() && battle.knowsDefenders() && standing == 0,
               isWeak = standing * 2 <= totalCount;
    // The order matters. A gate that had no defenders at all is called empty even though it also
    // counts as fallen, and the holding guild sees this outside war as well. Fallen comes before
    // weak, because a gate with nobody standing meets both conditions.
    const char* alarmText = totalCount == 0 && (hasFallen || battle.ownGuildHoldsCity()) ? "@CityGateEmpty"
                            : hasFallen                                                  ? "@CityGateFallen"
                            : battle.isCityAtWar() && totalCount > 0 && isWeak           ? "@CityGateWeak"
                                                                                         : nullptr;
    Ui& gateUi = gateUiByNumber_[std::size_t(gateNumber)];
    gateUi.setText("countLabel", battle.knowsDefenders() ? fmt::format("{}/{}", standing, maxCount) : "");
    // A gate without defenders has a maximum of 0 during war, which must not be divided by.
    gateUi.setShare("standingBar", maxCount > 0 ? float(standing) / float(maxCount) : 0);
    gateUi.setPicture("standingBar", battle.isCityAtWar() && isWeak ? "gauge/red" : "gauge/green");
    gateUi["guild_door_btn"].setGreyscale(hasFallen);
    // A null text hides the alarm, and its label then keeps the old text unseen.
    gateUi.setVisible("alarm", alarmText);
    if (alarmText) gateUi.setText("alarmLabel", tr(alarmText));
}

// Neither function reads a reply. The request loads the city into guildBattle() by its own
// handler, and the new scene draws from there.
void registerGuildBattle(Navigator& navigator) {
    navigator.add(ScreenId::GuildBattleScreen,
                  {.requests =
                       [](const Json&) {
                           guildBattle() = {};  // Old data must not replace data that the server refuses now.
                           return List<Request>{cityStateRequest()};
                       },
                   .build = [](const Json&, const List<Json>&) { return std::make_unique<CityScene>(); }});
}
