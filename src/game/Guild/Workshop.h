#pragma once
#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "engine/List.h"
#include "ui/Popup.h"

// The guild's workshop: one run at a time, at leisure or for gold in a hurry, whose yield is the member's own.
class Workshop : public Popup {
public:
    struct Options {
        Value reply;  // of union/enterWorkShop
    };
    explicit Workshop(const Options& options);

private:
    struct Line {
        int id = 0;
        bool open = false;
        Value told, row;
    };
    void load(const Value& told);
    void loadLines(const Value& lines);
    void renew() override;
    void choose(std::size_t line);
    void refresh();
    void count(const Value& free, const Value& more, const Value& price);
    void begin(GUILD_ZF_WORK_TYPE pace);
    void start(GUILD_ZF_WORK_TYPE pace);
    void finish();
    void ended(const Value& gains);

    List<Line> lines_;
    std::size_t line_ = 0;
    bool works_ = false;
    GUILD_ZF_WORK_TYPE pace_ = GUILD_ZF_WORK_TYPE::normal;
    Moment until_;
    int free_ = 0, more_ = 0, price_ = 0;
};

void visitWorkshop(class Scope& asking);
