/*
 * Shows the recent servers above the list of all servers, in a popup whose height follows the
 * number of entries. The height is worked out before the popup is built, and the panel of recent
 * servers then gets the same height that was counted for it. A tap on a server reports it to the
 * opener and closes the popup.
 */
#include "start/ServerBox.h"

#include "data/Texts.h"
#include "engine/Text.h"
#include "ui/Sections.h"

namespace {

constexpr float rowHeight = 86, border = 12, around = 196;
constexpr std::size_t mostRecent = 2;  // rows; the others are scrolled to

float heightOf(std::size_t rows) {
    // Counts at least one row, which leaves room for the text of an empty list: 0 rows give 98, 3
    // rows give 270.
    return rowHeight * float(std::max<std::size_t>(rows, 1)) + border;
}

float recentHeight(const ServerList& servers) {
    // Two servers share a row, rounded up. 3 servers need 2 rows and a height of 184; 7 would need
    // 4 rows but also get 184.
    return heightOf(std::min(mostRecent, (servers.recent().size() + 1) / 2));
}

Size sizeFor(const ServerList& servers) {
    return popupSize(around + recentHeight(servers) + heightOf((servers.all().size() + 1) / 2));
}

}  // namespace

ServerBox::ServerBox(const Options& options) : Popup({.layout = "start/servers", .size = sizeFor(options.servers)}) {
    ui["lastPanel"].setSize({ui["lastPanel"].size().width, recentHeight(options.servers)});
    const auto bind = [](Ui& row, const GameServer& server) {
        row.text("serverNameLabel", server.name);
        // The name has to be set before its lines can be counted. If it wraps, it is broken at its
        // first space instead.
        if (const auto gap = server.name.find(' ');
            gap != server.name.npos && row.get<Text>("serverNameLabel").lines() > 1)
            row.text("serverNameLabel", server.name.substr(0, gap) + "\n" + server.name.substr(gap + 1));
        row.text("roleNameLabel", server.role);
        row.show("roleNameLabel", !server.role.empty());
        row.picture("serverStat", fmt::format("login_state_{}", server.status));
    };
    // The callback is copied, because a tap comes long after the constructor has finished with its
    // options.
    const auto choose = [this, chosen = options.chosen](const GameServer& server) {
        tell(chosen, server);
        close();
    };
    const auto fill = [&](RowList<GameServer>& list, const char* name, const List<GameServer>& servers,
                          const char* none) {
        list.open(ui[name], {.rows = [&servers] { return servers; },
                             .layout = "start/server",
                             .bind = bind,
                             .tap = choose,
                             .empty = tr(none),
                             .columns = 2});
    };
    fill(recent_, "lastLoginList", options.servers.recent(), "@noRoleYet");
    fill(all_, "serverList", options.servers.all(), "@noServers");
}
