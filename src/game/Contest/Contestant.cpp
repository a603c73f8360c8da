#include "game/Contest/Contestant.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "net/Connection.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"

namespace {

// The servers use different keys for the same value. Returns the first that the reply has.
Json first(const Json& told, std::initializer_list<const char*> names) {
    for (const char* name : names)
        if (told.has(name)) return told[name];
    return {};
}

Item heroOf(const Json& told, const std::string& player) {
    Item hero = Item::hero(first(told, {"resId", "leadId"}).toInt(), told["cls"].toInt());
    hero.costumeId = told["fashionId"].toInt();
    if (hero.isPlayerCharacter()) hero.nameOverride = player;
    return hero;
}

}  // namespace

Contestant::Contestant(const Json& reply)
    : account(first(reply, {"acc", "account"}).toString()),
      name(first(reply, {"name", "roleName"}).toString()),
      guildName(reply["faction"].toString()),
      serverName(reply["serverName"].toString()),
      roleId(first(reply, {"roleId", "role_id"})),
      serverId(reply["serverId"].toInt()),
      level(first(reply, {"level", "grade", "lv"}).toInt(1)),
      position(reply["rank"].toInt()),
      power(first(reply, {"attack", "attrack", "battlePower"}).toLong()),
      score(first(reply, {"score", "point"}).toLong()),
      record(reply) {
    const Json team = first(reply, {"card", "cards", "resTeam"});
    for (const Json& hero : team) lineUp.push_back(heroOf(hero, name));
    if (team.isNull() && !first(reply, {"resId", "leadId"}).isNull()) lineUp.push_back(heroOf(reply, name));
    const bool here = serverId == 0 || serverId == connection().gameServerIndex.toInt();
    isPlayer = here && player().isSelf(account, roleId);
}

List<Contestant> contestantsFrom(const Json& list) {
    return {list.begin(), list.end()};
}

bool showRankFrame(Ui& row, const Contestant& one, bool showsMedal) {
    const bool first = showsMedal && one.position >= 1 && one.position <= 3;
    row.setPicture("frame", first          ? fmt::format("row/place_{}", one.position)
                            : one.isPlayer ? "row/own"
                                           : "row/parchment");
    row.setVisible("medalSprite", first);
    if (first) row.setPicture("medalSprite", fmt::format("medal/place_{}", one.position));
    return first;
}

void show(Ui& row, const Contestant& one, const ContestantRowOptions& options) {
    row.setVisible("rankPart", one.position > 0);
    row.setText("rankLabel", showRankFrame(row, one, options.showsMedal) ? "" : tr("@Ranking", one.position));
    row.setText("nameLabel", one.name);
    row.setText("guildLabel", one.guildName.empty() ? "" : tr("@kfs_mingzifuhao", one.guildName));
    row.setText("levelLabel", levelText(one.level));
    row.setText("powerLabel", countText(one.power));
    row.get<RichText>("factsLabel").setText(options.details);
    row.forEach("icon_", 1, 6, [&](Node& icon, int number) {
        const std::size_t i = std::size_t(number) - 1;
        icon.setVisible(i < std::min(one.lineUp.size(), options.maxHeroes));
        if (icon.isVisible()) static_cast<ItemIcon&>(icon).showItem(one.lineUp[i]);
    });
    row.setVisible("actionBtn", !options.actionTitle.empty());
    if (!options.actionTitle.empty()) row.setText("actionBtn", options.actionTitle);
    stopCountdown(row["noteLabel"]);
    row.setText("noteLabel", options.note);
}
