#include "start/ServerBox.h"

#include "data/Texts.h"
#include "ui/Sections.h"

namespace {

constexpr float rowHeight = 86, around = 376, least = 720;

Size sizeFor(std::size_t servers) {
    return popupSize(std::max(least, around + rowHeight * float((servers + 1) / 2)));
}

}  // namespace

ServerBox::ServerBox(const Options& options)
    : Popup({.layout = "start/servers", .size = sizeFor(options.servers.all().size()), .closesOnShade = true}) {
    const auto bind = [](Ui& row, const GameServer& server) {
        row.text("serverNameLabel", server.name);
        row.text("roleNameLabel", server.role);
        row.show("roleNameLabel", !server.role.empty());
        row.picture("serverStat", fmt::format("login_state_{}", server.status));
    };
    const auto choose = [this, chosen = options.chosen](const GameServer& server) {
        tell(chosen, server);
        close();
    };
    const auto fill = [&](RowList<GameServer>& list, const char* name, const std::vector<GameServer>& servers) {
        list.open(ui[name], {.rows = [&servers] { return servers; },
                             .layout = "start/server",
                             .bind = bind,
                             .tap = choose,
                             .empty = tr("@noRoleYet"),
                             .columns = 2});
    };
    fill(recent_, "lastLoginList", options.servers.recent());
    fill(all_, "serverList", options.servers.all());
}
