#pragma once
#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "ui/RowList.h"

class Navigator;

// Lists the members of the guild and, for members with a post, the applicants.
class GuildMembersScene : public BaseGuildScene {
public:
    enum Page { Members = 1, Applicants };
    GuildMembersScene(Page page, const Json& reply);

private:
    void fetchThenShowPage(Page page, ScrollReset scrollReset = ScrollReset::ToStart);
    void showPage(Page page, const Json& reply, ScrollReset scrollReset = ScrollReset::ToStart);
    void fillMemberRow(Ui& row, const Json& member) const;
    void fillApplicantRow(Ui& row, const Json& applicant) const;
    // The server uses these numbers.
    enum Answer { Accept, Decline };
    void answerApplication(const Json& applicant, Answer answer);
    void declineAllApplications();
    void refresh(ScrollReset scrollReset = ScrollReset::None);
    enum class ApplicantOrder { AsReceived, NewestFirst };
    void sortApplicants(ApplicantOrder order);

    Page page_ = Members;
    // `applicants_` keeps the server's order.
    List<Json> shownRecords_, applicants_;
    // The Unix time on the server when it sent the list.
    double listSentAtUnixSeconds_ = 0;
    RowList<Json> memberOrApplicantRows_;
};

// Returns the name of the guild's deputy leader, or an empty text if there is none.
std::string deputyLeaderName(const List<Json>& members);

void registerGuildMembers(Navigator& navigator);
