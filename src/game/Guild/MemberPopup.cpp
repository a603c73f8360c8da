#include "game/Guild/MemberPopup.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Friend/FriendRequestPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "net/requests/Social.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum GuildPost;

constexpr int ofLeaving = 7;
constexpr int alreadyAsked = 2900018, requestSent = 3200115;
enum Friendship { Friends, Stranger, Asked };

}  // namespace

MemberPopup::MemberPopup(Options options) : Popup({.layout = "guild/member"}), options_(std::move(options)) {
    const Json& member = options_.member;
    const auto his = GuildPost(member["jopType"].toInt()), own = ownGuild().post();
    const bool self = isSelf(member), leads = own == Leader && !self;
    ui.setText("nameLabel", member["roleName"].toString());
    ui.setVisible("set_assistant_btn", leads && his != Deputy);
    ui.setVisible("cancel_assistant_btn", leads && his == Deputy);
    ui.setVisible("set_elder_btn", leads && his != Elder);
    ui.setVisible("cancel_elder_btn", leads && his == Elder);
    ui.setVisible("kick_btn", leads || (own == Deputy && his == Member && !self));
    friendshipState_ = member["isFriend"].toInt();
    ui.setVisible("addFriend_btn", !self && friendshipState_ != Friends);
    ui.setVisible("hasAdded_icon", !self && friendshipState_ == Friends);
    ui.setVisible("battle_btn", !self && player().serverSwitch("b_qiecuo"));
    ui.setVisible("chat_btn", !self && player().serverSwitch("b_siliao"));
    ui.setVisible("exit_btn", self);
    onTap("set_assistant_btn", [this] { appointDeputy(); });
    onTap("cancel_assistant_btn", [this] { setPost(int(Member)); });
    onTap("set_elder_btn", [this] { setPost(int(Elder)); });
    onTap("cancel_elder_btn", [this] { setPost(int(Member)); });
    onTap("kick_btn", [this] { confirmDismissal(); });
    onTap("exit_btn", [this] { confirmLeaveGuild(); });
    onTap("addFriend_btn", [this] { sendFriendRequest(); });
    for (const char* button : {"battle_btn", "chat_btn"}) onTap(button, [] { showToast(tr("@OpenSoon")); });
}

void MemberPopup::sendFriendRequest() {
    if (friendshipState_ == Asked) return showToast(errorText(alreadyAsked));
    const auto then = [this](const Json& reply) {
        enum { Sent = 1, SentBefore };
        const int result = reply["result"].toInt();
        if (result != Sent && result != SentBefore) return;
        showToast(errorText(result == Sent ? requestSent : alreadyAsked));
        friendshipState_ = Asked;
        notifyOpener(options_.onChanged, ScrollReset::None);
    };
    open<FriendRequestPopup>({.onConfirm = [=, this](const std::string& greeting) {
        send(request::requestFriendship,
             {{"content", withWordsMasked(greeting)}, {"account", options_.member["roleAcc"]}}, {.then = then});
    }});
}

// A guild has only one deputy, so the leader must confirm that the present one loses the post.
void MemberPopup::appointDeputy() {
    const auto appointHim = [this] { setPost(int(Deputy)); };
    if (options_.deputyName.empty()) return appointHim();
    open<QuestionPopup>({.text = tr("@ReplaceGuildDeputy", options_.deputyName, options_.member["roleName"].toString()),
                         .onConfirmed = appointHim});
}

void MemberPopup::setPost(int post) {
    const auto done = [this] {
        notifyOpener(options_.onChanged, ScrollReset::ToStart);
        close();
    };
    send(request::appointMember, {{"appRoleId", options_.member["roleId"]}, {"jopType", post}},
         {.then = [=](const Json&) { done(); }, .onLostReply = done});
}

void MemberPopup::confirmDismissal() {
    const auto keep = [](const Json&) { ownGuild().update({.memberCount = ownGuild().memberCount() - 1}); };
    const auto done = [this] {
        notifyOpener(options_.onChanged, ScrollReset::None);
        close();
    };
    open<QuestionPopup>({.text = tr("@GuildKickout1") + options_.member["roleName"].toString() + tr("@GuildKickout2"),
                         .onConfirmed = [=, this] {
                             send(request::dismissMember, {{"appRoleId", options_.member["roleId"]}},
                                  {.updateModels = keep, .then = [=](const Json&) { done(); }, .onLostReply = done});
                         }});
}

void MemberPopup::confirmLeaveGuild() {
    const auto look = [] { navigator().openNewScreen(ScreenId::GuildScreen); };
    const std::string end = ownGuild().memberCount() == 1 ? "\n" + tr("@GuildEnds") : "";
    open<QuestionPopup>(
        {.text = table("data_ui_ui").find(ofLeaving)["content"].toString() + end, .onConfirmed = [=, this] {
             send(request::leaveGuild, {{"uid", ownGuild().id()}},
                  {.then = [=](const Json&) { look(); }, .onLostReply = look});
         }});
}
