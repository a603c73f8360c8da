/*
 * Turns the entries of contest replies into Contestant values and fills list rows from them. The
 * constructor evens out the differing keys, so the row functions need only the finished fields.
 * fillContestantRow draws a whole row and leaves frame and medal to showFrameAndMedal, which also
 * serves other layouts.
 */
#include "game/Contest/Contestant.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "net/ConnectionDetails.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"

namespace {

// The servers use different keys for the same value. Returns the first that the reply has.
Json firstValue(const Json& reply, std::initializer_list<const char*> names) {
    // The order of the names is their priority. If none is present, the result is null, and the
    // caller's conversion supplies the default, such as level 1.
    for (const char* name : names)
        if (reply.has(name)) return reply[name];
    return {};
}

Item heroOf(const Json& reply, const std::string& playerName) {
    Item hero = Item::hero(firstValue(reply, {"resId", "leadId"}).toInt(), reply["cls"].toInt());
    hero.costumeId = reply["fashionId"].toInt();
    if (hero.isAnyPlayersCharacter()) hero.nameOverride = playerName;
    return hero;
}

}  // namespace

Contestant::Contestant(const Json& reply)
    : account(firstValue(reply, {"acc", "account"}).toString()),
      name(firstValue(reply, {"name", "roleName"}).toString()),
      guildName(reply["faction"].toString()),
      serverName(reply["serverName"].toString()),
      roleId(firstValue(reply, {"roleId", "role_id"})),
      serverIdIfSent(reply["serverId"].toInt()),
      level(firstValue(reply, {"level", "grade", "lv"}).toInt(1)),
      position(reply["rank"].toInt()),
      power(firstValue(reply, {"attack", "attrack", "battlePower"}).toLong()),
      points(firstValue(reply, {"score", "point"}).toLong()),
      record(reply) {
    const Json heroes = firstValue(reply, {"card", "cards", "resTeam"});
    for (const Json& hero : heroes) shownHeroes.push_back(heroOf(hero, name));
    // Without a list of heroes, the entry itself may describe a single one through its own keys.
    if (heroes.isNull() && !firstValue(reply, {"resId", "leadId"}).isNull()) shownHeroes.push_back(heroOf(reply, name));
    // Account and role are compared only for the player's own server, so an equal pair from
    // another server does not count as the player. A missing server id reads as 0 and means the
    // own server.
    const bool isOwnServer = serverIdIfSent == 0 || serverIdIfSent == connectionDetails().gameServerId.toInt();
    isSelf = isOwnServer && player().isSelf(account, roleId);
}

// The range constructor builds one Contestant from each entry and keeps the order of the reply.
List<Contestant> contestantsFrom(const Json& list) {
    return {list.begin(), list.end()};
}

// The medal goes before the player's own frame: as second, the player gets "row/place_2", as
// fourth "row/own". Position 0 gets no medal.
bool showFrameAndMedal(Ui& row, const Contestant& contestant, bool showsMedal) {
    const bool hasMedal = showsMedal && contestant.position >= 1 && contestant.position <= 3;
    row.setPicture("frame", hasMedal            ? fmt::format("row/place_{}", contestant.position)
                            : contestant.isSelf ? "row/own"
                                                : "row/parchment");
    row.setVisible("medalSprite", hasMedal);
    if (hasMedal) row.setPicture("medalSprite", fmt::format("medal/place_{}", contestant.position));
    return hasMedal;
}

void fillContestantRow(Ui& row, const Contestant& contestant, const ContestantRowOptions& options) {
    row.setVisible("rankPart", contestant.position > 0);
    // The call inside this expression also sets frame and medal, so it has to run for every row,
    // even where the text is not wanted.
    row.setText("rankLabel",
                showFrameAndMedal(row, contestant, options.showsMedal) ? "" : tr("@Ranking", contestant.position));
    row.setText("nameLabel", contestant.name);
    row.setText("guildLabel", contestant.guildName.empty() ? "" : tr("@kfs_mingzifuhao", contestant.guildName));
    row.setText("levelLabel", levelText(contestant.level));
    row.setText("powerLabel", abbreviateAboveFiveDigits(contestant.power));
    row.get<RichText>("factsLabel").setText(options.details);
    // With five heroes and a maximum of 4, icons 1 to 4 are filled and the last two hidden.
    row.forEach("icon_", 1, 6, [&](Node& icon, int number) {
        const std::size_t i = std::size_t(number) - 1;
        icon.setVisible(i < std::min(contestant.shownHeroes.size(), options.maxHeroes));
        if (icon.isVisible()) static_cast<ItemIcon&>(icon).showItem(contestant.shownHeroes[i]);
    });
    row.setVisible("actionBtn", !options.actionTitle.empty());
    if (!options.actionTitle.empty()) row.setText("actionBtn", options.actionTitle);
    // A countdown still running on this label would overwrite the new text.
    stopCountdown(row["noteLabel"]);
    row.setText("noteLabel", options.noteBelowButton);
}
