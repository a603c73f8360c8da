#include "start/ServerList.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "net/Connection.h"
#include "net/Wire.h"

namespace {

// "ip" is a host, one with its port, or a complete address, as https needs it.
std::string addressOf(const Value& entry) {
    const std::string host = entry["ip"].toString();
    const bool complete = host.find(':') != host.npos || entry["usePort"].toInt(1) == 0;
    return complete ? withScheme(host) : fmt::format("http://{}:{}/", host, entry["port"].toString());
}

}  // namespace

GameServer::GameServer(const Value& entry)
    : id(entry["idx"]),
      name(entry["name"].toString()),
      accountEnd(entry["accountAdd"].toString()),
      address(addressOf(entry)),
      message(entry["msg"].toString(tr("@serverClosed"))),
      zone(entry["zoneId"].toInt(1)),
      status(std::clamp(entry["status"].toInt(1), 1, closed)) {}

void ServerList::load(const Value& reply) {
    all_.clear();
    for (const Value entry : reply["servers"]) all_.emplace_back(entry);
    if (reply.has("serverList")) {
        recent_.clear();
        for (const Value entry : reply["serverList"]) {
            const auto server = std::ranges::find(all_, entry["idx"].toString(),
                                                  [](const GameServer& one) { return one.id.toString(); });
            if (server == all_.end()) continue;  // it was closed for good, or merged into another
            recent_.push_back(*server);
            recent_.back().role = entry["roleName"].toString();
        }
    }
    chosen_ = -1;
}

int ServerList::remembered() const {
    const int count = int(all_.size()), before = settings()["serlen"].toInt();
    int number = std::max(1, settings()["dfs"].toInt(1));
    if (before > 0 && before < count) number += count - before;
    return number <= count ? number - 1 : count > 0 ? 0 : -1;
}

void ServerList::choose(int place) {
    if (place < 0 || place >= int(all_.size())) return;
    chosen_ = place;
    const GameServer& server = all_[std::size_t(place)];
    connection().server = server.id;
    player().session.accountEnd = server.accountEnd;
    connection().gameServer = server.address;
    player().session.zone = server.zone;
    player().session.serverName = server.name;
    settings().set("dfs", place + 1);
    settings().set("serlen", all_.size());
}

void ServerList::choose(const GameServer& server) {
    const auto found =
        std::ranges::find(all_, server.id.toString(), [](const GameServer& one) { return one.id.toString(); });
    choose(found == all_.end() ? -1 : int(found - all_.begin()));
}
