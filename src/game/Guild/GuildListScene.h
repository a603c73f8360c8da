#pragma once
#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "ui/RowList.h"

// Lists all guilds, the strongest first. Players without a guild can apply to one here, or found their own.
class GuildListScene : public BaseGuildScene {
public:
    // `reply` answers the request for the player's own guild, or `request::findGuilds`.
    explicit GuildListScene(const Json& reply);

protected:
    void goBack() override;

private:
    struct Entry {
        Json record;
        bool hasApplied = false;
    };
    void enterGuildIfAccepted();
    void loadAndShow(const Json& reply, std::size_t firstIndex = 0);
    void search(const std::string& name, std::size_t firstIndex);
    void fillRow(Ui& row, const Entry& guild) const;
    void toggleApplication(const Entry& guild);

    const bool isMember_;
    List<Entry> guilds_;
    std::string searchText_;
    int ownApplicationCount_ = 0;
    RowList<Entry> rows_;
};
