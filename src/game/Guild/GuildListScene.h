#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// All guilds, the strongest first. Who has none applies here, or founds his own; members only look around.
class GuildListScene : public GuildScene {
public:
    GuildListScene(bool isMember, const Json& reply);  // of union/enterUnion or union/searcheUnion

protected:
    void goBack() override;

private:
    struct Entry {
        Json record;
        bool hasApplied = false;
    };
    void pollMembership();
    void load(const Json& reply, bool isNextPage);
    void search(const std::string& name, std::size_t firstIndex);
    void fillRow(Ui& row, const Entry& guild) const;
    void toggleApplication(const Entry& guild);

    const bool isMember_;
    List<Entry> guilds_;
    std::string searchText_;
    std::size_t totalCount_ = 0;
    int applicationCount_ = 0;
    RowList<Entry> rows_;
};
