/*
 * Turns server replies into lists of game servers and keeps track of the chosen one. Loading drops
 * the choice, so the caller has to make it again with switchTo(), which copies the server's
 * details into the shared connection and login data. It also saves the position and the size of
 * the list, from which rememberedOrFirstIndex() finds the same server in a longer list.
 */
#include "start/ServerList.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "net/ConnectionDetails.h"
#include "net/Wire.h"

namespace {

// "ip" is a host, a host with a port, or a complete address.
std::string addressOf(const Json& entry) {
    const std::string host = entry["ip"].toString();
    // A colon means that the port or the scheme is already there, and a "usePort" of 0 also keeps
    // the port from being added.
    const bool complete = host.find(':') != host.npos || entry["usePort"].toInt(1) == 0;
    return complete ? withHttpScheme(host) : fmt::format("http://{}:{}/", host, entry["port"].toString());
}

}  // namespace

GameServer::GameServer(const Json& record)
    : id(record["idx"]),
      name(record["name"].toString()),
      accountSuffix(record["accountAdd"].toString()),
      address(addressOf(record)),
      closedMessage(record["msg"].toString(tr("@serverClosed"))),
      chatZoneId(record["zoneId"].toInt(1)),
      status(std::clamp(record["status"].toInt(1), 1, closedStatus)) {}

void ServerList::load(const Json& reply) {
    all_.clear();
    for (const Json entry : reply["servers"]) all_.emplace_back(entry);
    // A reply without this key leaves the recent servers as they were.
    if (reply.has("serverList")) {
        recentlyPlayed_.clear();
        for (const Json entry : reply["serverList"]) {
            const auto server = std::ranges::find(all_, entry["idx"].toString(),
                                                  [](const GameServer& one) { return one.id.toString(); });
            if (server == all_.end()) continue;  // The server is gone, or was merged into another one.
            // This is a copy, so the role name set next appears in the recent list but not in
            // all().
            recentlyPlayed_.push_back(*server);
            recentlyPlayed_.back().knownRoleName = entry["roleName"].toString();
        }
    }
    chosenIndex_ = -1;
}

int ServerList::rememberedOrFirstIndex() const {
    const int count = int(all_.size()), before = settings()["serlen"].toInt();
    int number = std::max(1, settings()["dfs"].toInt(1));
    // Saved numbers start at 1. With number 3 of 10 servers saved and 12 now, the number becomes 5
    // and the index 4.
    if (before > 0 && before < count) number += count - before;
    return number <= count ? number - 1 : count > 0 ? 0 : -1;
}

void ServerList::switchTo(int serverIndex) {
    // An index outside the list, such as -1, leaves the present choice and the settings unchanged.
    if (serverIndex < 0 || serverIndex >= int(all_.size())) return;
    chosenIndex_ = serverIndex;
    const GameServer& server = all_[std::size_t(serverIndex)];
    connectionDetails().gameServerId = server.id;
    player().loginDetails.gameServerAccountSuffix = server.accountSuffix;
    connectionDetails().gameServerAddress = server.address;
    player().loginDetails.chatZoneId = server.chatZoneId;
    player().loginDetails.serverName = server.name;
    settings().set("dfs", serverIndex + 1);
    settings().set("serlen", all_.size());
}

void ServerList::switchTo(const GameServer& server) {
    // Compares ids, because the given server may be a copy from recentlyPlayed().
    const auto found =
        std::ranges::find(all_, server.id.toString(), [](const GameServer& one) { return one.id.toString(); });
    switchTo(found == all_.end() ? -1 : int(found - all_.begin()));
}
