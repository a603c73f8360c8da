#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// All guilds, the strongest first. Who has none applies here, or founds his own; members only look around.
class GuildList : public GuildScene {
public:
    GuildList(bool member, const Value& reply);  // of union/enterUnion or union/searcheUnion

protected:
    void back() override;

private:
    struct Entry {
        Value told;
        bool applied = false;
    };
    void lookWhetherTaken();
    void load(const Value& reply, bool more);
    void search(const std::string& name, std::size_t from);
    void bind(Ui& row, const Entry& guild) const;
    void apply(const Entry& guild);

    const bool member_;
    List<Entry> guilds_;
    std::string searched_;
    std::size_t all_ = 0;
    int applications_ = 0;
    RowList<Entry> rows_;
};
