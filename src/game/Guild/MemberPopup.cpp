/*
 * Shows what may be done about one guild member and turns the taps into server requests. The
 * constructor decides by the posts of both sides which buttons appear; the handlers then send,
 * some after a question. A new post or a dismissal notifies the opener and closes the popup, a
 * friend request notifies it and leaves the popup open, and leaving the guild opens the guild
 * screen. A lost reply to a guild request moves the player on just as an answer does, because the
 * server may have carried out the command.
 */
#include "game/Guild/MemberPopup.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Friend/FriendRequestGreetingPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "net/requests/Social.h"
#include "ui/HelpPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum GuildPost;

constexpr int leaveHint = 7;
// Both are looked up with errorText, although the second one reports success.
constexpr int alreadyRequestedError = 2900018, requestSentMessage = 3200115;

}  // namespace

MemberPopup::MemberPopup(Options options) : Popup({.layout = "guild/member"}), options_(std::move(options)) {
    const Json& member = options_.memberRecord;
    const auto memberPost = GuildPost(member["jopType"].toInt()), ownPost = ownGuild().ownPost();
    // isLeader is false for the leader's own entry, so he is not offered a change of his own post
    // or his own dismissal.
    const bool isOwn = isOwnMemberRecord(member), isLeader = ownPost == Leader && !isOwn;
    ui.setText("nameLabel", member["roleName"].toString());
    // Of each pair of buttons the leader sees one, depending on the member's present post. For an
    // elder these are set_assistant_btn and cancel_elder_btn.
    ui.setVisible("set_assistant_btn", isLeader && memberPost != Deputy);
    ui.setVisible("cancel_assistant_btn", isLeader && memberPost == Deputy);
    ui.setVisible("set_elder_btn", isLeader && memberPost != Elder);
    ui.setVisible("cancel_elder_btn", isLeader && memberPost == Elder);
    // A deputy may dismiss plain members, but neither elders nor the leader.
    ui.setVisible("kick_btn", isLeader || (ownPost == Deputy && memberPost == Member && !isOwn));
    friendship_ = Friendship(member["isFriend"].toInt());
    // A pending request leaves the button visible; openFriendRequestPopup then answers the tap
    // with a toast.
    ui.setVisible("addFriend_btn", !isOwn && friendship_ != Friends);
    ui.setVisible("hasAdded_icon", !isOwn && friendship_ == Friends);
    ui.setVisible("battle_btn", !isOwn && player().serverSwitchOrDefault("b_qiecuo"));
    ui.setVisible("chat_btn", !isOwn && player().serverSwitchOrDefault("b_siliao"));
    ui.setVisible("exit_btn", isOwn);
    onTap("set_assistant_btn", [this] { confirmDeputyAppointment(); });
    // Taking a post away is an appointment to Member, so it needs no request of its own.
    onTap("cancel_assistant_btn", [this] { sendAppointmentAndClose(int(Member)); });
    onTap("set_elder_btn", [this] { sendAppointmentAndClose(int(Elder)); });
    onTap("cancel_elder_btn", [this] { sendAppointmentAndClose(int(Member)); });
    onTap("kick_btn", [this] { confirmDismissalAndClose(); });
    onTap("exit_btn", [this] { confirmLeaveGuild(); });
    onTap("addFriend_btn", [this] { openFriendRequestPopup(); });
    for (const char* button : {"battle_btn", "chat_btn"}) onTap(button, [] { showToast(tr("@OpenSoon")); });
}

void MemberPopup::openFriendRequestPopup() {
    if (friendship_ == Requested) return showToast(errorText(alreadyRequestedError));
    const auto then = [this](const Json& reply) {
        enum { Sent = 1, SentBefore };
        const int result = reply["result"].toInt();
        // Any other result leaves friendship_ as it was, so the player can try again. Results 1
        // and 2 both mean that a request is pending and differ in the toast alone.
        if (result != Sent && result != SentBefore) return;
        showToast(errorText(result == Sent ? requestSentMessage : alreadyRequestedError));
        friendship_ = Requested;
        notifyOpener(options_.onChanged, ScrollReset::None);
    };
    // The greeting arrives after this method has returned, so the callback keeps its own copy of
    // `then`.
    open<FriendRequestGreetingPopup>({.onGreetingWritten = [=, this](const std::string& greeting) {
        send(request::requestFriendship,
             {{"content", withBlockedWordsMasked(greeting)}, {"account", options_.memberRecord["roleAcc"]}},
             {.then = then});
    }});
}

// A guild has only one deputy, so the leader must confirm that the present one loses the post.
void MemberPopup::confirmDeputyAppointment() {
    const auto appoint = [this] { sendAppointmentAndClose(int(Deputy)); };
    // Without a present deputy nobody loses the post, and the appointment is sent unasked.
    if (options_.deputyName.empty()) return appoint();
    open<QuestionPopup>(
        {.text = tr("@ReplaceGuildDeputy", options_.deputyName, options_.memberRecord["roleName"].toString()),
         .onConfirmed = appoint});
}

void MemberPopup::sendAppointmentAndClose(int post) {
    const auto onDone = [this] {
        // The callback is read from options_, which belongs to this popup, so closing comes last.
        notifyOpener(options_.onChanged, ScrollReset::ToStart);
        close();
    };
    send(request::appointMember, {{"appRoleId", options_.memberRecord["roleId"]}, {"jopType", post}},
         {.then = [=](const Json&) { onDone(); }, .onLostReply = onDone});
}

void MemberPopup::confirmDismissalAndClose() {
    const auto updateModels = [](const Json&) {
        // Lowers the count by one, say from 30 to 29, once the server has answered. After a lost
        // reply the count stays, as the dismissal is then uncertain.
        ownGuild().applyUpdate({.memberCount = ownGuild().memberCount() - 1});
    };
    const auto onDone = [this] {
        notifyOpener(options_.onChanged, ScrollReset::None);
        close();
    };
    open<QuestionPopup>(
        {.text = tr("@GuildKickout1") + options_.memberRecord["roleName"].toString() + tr("@GuildKickout2"),
         .onConfirmed = [=, this] {
             send(request::dismissMember, {{"appRoleId", options_.memberRecord["roleId"]}},
                  {.updateModels = updateModels, .then = [=](const Json&) { onDone(); }, .onLostReply = onDone});
         }});
}

void MemberPopup::confirmLeaveGuild() {
    const auto openGuild = [] { navigator().openNewScreen(ScreenId::GuildScreen); };
    // With a count of 1 the player is the last member, and the question gets a further line.
    const std::string warning = ownGuild().memberCount() == 1 ? "\n" + tr("@GuildEnds") : "";
    open<QuestionPopup>({.text = interfaceText(leaveHint) + warning, .onConfirmed = [=, this] {
                             send(request::leaveGuild, {{"uid", ownGuild().id()}},
                                  {.then = [=](const Json&) { openGuild(); }, .onLostReply = openGuild});
                         }});
}
