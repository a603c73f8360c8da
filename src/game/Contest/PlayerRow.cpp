/*
 * Turns differently worded server replies into one player record and draws that record into a list
 * row. The constructor settles which key holds each value, so the drawing code reads only the
 * record. Frame and medal are drawn by a function of their own, which other layouts can call too.
 */
#include "game/Contest/PlayerRow.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Texts.h"
#include "net/Connection.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"

namespace {

// The replies do not agree on what things are called.
Value first(const Value& told, std::initializer_list<const char*> names) {
    // The order of the names is the order of preference: the first key present wins.
    for (const char* name : names)
        if (told.has(name)) return told[name];
    return {};
}

Thing heroOf(const Value& told, const std::string& player) {
    Thing hero = Thing::hero(first(told, {"resId", "leadId"}).toInt(), told["cls"].toInt());
    hero.costume = told["fashionId"].toInt();
    // A hero with the player's own figure bears the player's name instead of one of his own.
    if (hero.isOwnFigure()) hero.called = player;
    return hero;
}

}  // namespace

PlayerRow::PlayerRow(const Value& reply)
    : account(first(reply, {"acc", "account"}).toString()),
      name(first(reply, {"name", "roleName"}).toString()),
      guild(reply["faction"].toString()),
      server(reply["serverName"].toString()),
      id(first(reply, {"roleId", "role_id"})),
      serverId(reply["serverId"].toInt()),
      level(first(reply, {"level", "grade", "lv"}).toInt(1)),
      rank(reply["rank"].toInt()),
      power(first(reply, {"attack", "attrack", "battlePower"}).toLong()),
      score(first(reply, {"score", "point"}).toLong()),
      told(reply) {
    const Value team = first(reply, {"card", "cards", "resTeam"});
    for (const Value& hero : team) heroes.push_back(heroOf(hero, name));
    // Without a team list, the reply itself may describe a single hero, so it is read as one.
    if (team.isNull() && !first(reply, {"resId", "leadId"}).isNull()) heroes.push_back(heroOf(reply, name));
    // Someone from another server is not taken for the player, even if account and id match.
    const bool here = serverId == 0 || serverId == connection().server.toInt();
    self = here && player().isSelf(account, id);
}

List<PlayerRow> playersFrom(const Value& list) {
    return {list.begin(), list.end()};
}

bool showFrame(Ui& row, const PlayerRow& one, bool medals) {
    // A medal place goes before the player's own colours: at rank 2 he gets the frame
    // "row/place_2", or "row/own" if medals are off.
    const bool first = medals && one.rank >= 1 && one.rank <= 3;
    row.picture("frame", first ? fmt::format("row/place_{}", one.rank) : one.self ? "row/own" : "row/parchment");
    row.show("medalSprite", first);
    if (first) row.picture("medalSprite", fmt::format("medal/place_{}", one.rank));
    return first;
}

void show(Ui& row, const PlayerRow& one, const PlayerLook& look) {
    row.show("rankPart", one.rank > 0);
    // The call also draws the frame; the rank text stays empty where a medal already tells the
    // place.
    row.text("rankLabel", showFrame(row, one, look.medal) ? "" : tr("@Ranking", one.rank));
    row.text("nameLabel", one.name);
    row.text("guildLabel", one.guild.empty() ? "" : tr("@kfs_mingzifuhao", one.guild));
    row.text("levelLabel", levelText(one.level));
    row.text("powerLabel", countText(one.power));
    row.get<RichText>("factsLabel").setWords(look.facts);
    row.each("icon_", 1, 6, [&](Node& icon, int number) {
        const std::size_t i = std::size_t(number) - 1;
        // Icons count from 1, heroes from 0. With 5 heroes and a limit of 4, icons 1 to 4 show
        // heroes 0 to 3, and the rest are hidden without reading the list.
        icon.setVisible(i < std::min(one.heroes.size(), look.heroes));
        if (icon.visible()) static_cast<ItemIcon&>(icon).show(one.heroes[i]);
    });
    row.show("actionBtn", !look.action.empty());
    if (!look.action.empty()) row.text("actionBtn", look.action);
    // A countdown still running on this label would write over the note.
    stopCountdown(row["noteLabel"]);
    row.text("noteLabel", look.note);
}
