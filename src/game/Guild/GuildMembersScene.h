#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

class Navigator;

// Who belongs to the guild, and, for those with a post, who would like to.
class GuildMembersScene : public GuildScene {
public:
    enum Page { Members = 1, Applicants };
    GuildMembersScene(Page page, const Json& reply);

private:
    void fetchPage(Page page, ScrollReset scrollTo = ScrollReset::ToStart);
    void showMembers(Page page, const Json& reply, ScrollReset scrollTo = ScrollReset::ToStart);
    void fillMemberRow(Ui& row, const Json& member) const;
    void fillApplicantRow(Ui& row, const Json& applicant) const;
    void answerApplication(const Json& applicant, bool isAccepted);
    void declineAllApplications();
    void refresh(ScrollReset scrollTo = ScrollReset::None);
    void sortApplicants(bool byTime);

    Page page_ = Members;
    List<Json> shownRecords_, applicants_;  // as they are shown; as they came
    double serverSeconds_ = 0;              // by the server's clock, in seconds
    RowList<Json> rows_;
};

// The guild's deputy leader among these members; empty if nobody holds that post.
std::string deputyLeaderName(const List<Json>& members);

void registerGuildMembers(Navigator& navigator);
