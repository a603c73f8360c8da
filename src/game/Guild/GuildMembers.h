#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

class Navigator;

// Who belongs to the guild, and, for those with a post, who would like to.
class GuildMembers : public GuildScene {
public:
    enum Page { Members = 1, Applicants };
    GuildMembers(Page page, const Value& reply);

private:
    void ask(Page page, Keep place = Keep::Top);
    void showMembers(Page page, const Value& reply, Keep place = Keep::Top);
    void bindMember(Ui& row, const Value& member) const;
    void bindApplicant(Ui& row, const Value& applicant) const;
    void answer(const Value& applicant, bool accept);
    void refuseAll();
    void refresh(Keep place = Keep::Place);
    void sort(bool byTime);

    Page page_ = Members;
    List<Value> people_, applicants_;  // as they are shown; as they came
    double now_ = 0;                   // by the server's clock, in seconds
    RowList<Value> rows_;
};

// The guild's deputy leader among these members; empty if nobody holds that post.
std::string nameOfDeputy(const List<Value>& members);

void addGuildMembers(Navigator& navigator);
