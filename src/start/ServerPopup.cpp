/*
 * Offers the game servers in two lists of two columns and hands the tapped one to the opener. The
 * popup's height is computed from the number of servers before the base class is built, and the
 * upper panel is then set to the share that was counted for it. Both lists fill their rows and
 * handle taps in the same way.
 */
#include "start/ServerPopup.h"

#include "data/Texts.h"
#include "engine/Text.h"
#include "ui/PopupSize.h"

namespace {

constexpr float rowHeight = 86, border = 12, otherHeight = 196;
constexpr std::size_t maxRecentRows = 2;  // The player has to scroll to the others.

float heightOf(std::size_t rows) {
    // An empty list still takes the height of one row, where its "none" text can stand.
    return rowHeight * float(std::max<std::size_t>(rows, 1)) + border;
}

float recentHeight(const ServerList& servers) {
    // Adding 1 before halving rounds up: 1 server takes 1 row (98), 3 take 2 rows (184), and more
    // than 4 stay at 184.
    return heightOf(std::min(maxRecentRows, (servers.recentlyPlayed().size() + 1) / 2));
}

Size sizeFor(const ServerList& servers) {
    // With 3 recent servers and 5 in all, this asks for 196 + 184 + 270 = 650.
    return popupSizeForHeight(otherHeight + recentHeight(servers) + heightOf((servers.all().size() + 1) / 2));
}

}  // namespace

ServerPopup::ServerPopup(const Options& options)
    : Popup({.layout = "start/servers", .panelSize = sizeFor(options.serverList)}) {
    ui["lastPanel"].setSize({ui["lastPanel"].size().width, recentHeight(options.serverList)});
    const auto fillRow = [](Ui& row, const GameServer& server) {
        row.setText("serverNameLabel", server.name);
        // Breaks a name at its first space when it doesn't fit on one line. The line count depends
        // on the text set just before.
        if (const auto gap = server.name.find(' ');
            gap != server.name.npos && row.get<Text>("serverNameLabel").lineCount() > 1)
            row.setText("serverNameLabel", server.name.substr(0, gap) + "\n" + server.name.substr(gap + 1));
        row.setText("roleNameLabel", server.knownRoleName);
        row.setVisible("roleNameLabel", !server.knownRoleName.empty());
        row.setPicture("serverStat", fmt::format("login_state_{}", server.status));
    };
    const auto choose = [this, chosen = options.onChosen](const GameServer& server) {
        notifyOpener(chosen, server);
        close();
    };
    const auto fill = [&](RowList<GameServer>& list, const char* name, const List<GameServer>& servers,
                          const char* none) {
        // The record source refers to the list inside ServerList and doesn't hold a copy, which is
        // why that object must outlive the popup.
        list.attachTo(ui[name], {.records = [&servers] { return servers; },
                                 .layout = "start/server",
                                 .fillRow = fillRow,
                                 .onRowTap = choose,
                                 .emptyText = tr(none),
                                 .columnCount = 2});
    };
    fill(recentRows_, "lastLoginList", options.serverList.recentlyPlayed(), "@noRoleYet");
    fill(allRows_, "serverList", options.serverList.all(), "@noServers");
}
