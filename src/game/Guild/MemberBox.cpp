/*
 * Shows what the player can do with a guild member and carries it out. The constructor compares
 * both posts to decide which buttons appear; each button then leads to a method that sends a
 * request, some after a question. Changes reach the opener through `options_.changed`, with a hint
 * whether its list keeps its place or goes to the top. Appointing, dismissing and leaving treat a
 * lost answer like a success as far as the screen goes, since the change may have been made.
 */
#include "game/Guild/MemberBox.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "game/Core/Navigator.h"
#include "game/Friend/FriendApplyBox.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "net/requests/Social.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

using enum GUILD_JOB_TYPE;

constexpr int ofLeaving = 7;  // in the table of help lines
constexpr int alreadyAsked = 2900018, requestSent = 3200115;
enum Friendship { Friends, Stranger, Asked };

}  // namespace

MemberBox::MemberBox(Options options) : Popup({.layout = "guild/member"}), options_(std::move(options)) {
    const Value& member = options_.member;
    const auto his = GUILD_JOB_TYPE(member["jopType"].toInt()), own = ownGuild().job();
    // The leader's buttons don't appear on the leader's own entry. For an elder, the leader sees
    // the buttons to make him assistant, to end his post and to dismiss him.
    const bool self = isSelf(member), leads = own == leader && !self;
    ui.text("nameLabel", member["roleName"].toString());
    ui.show("set_assistant_btn", leads && his != assistant);
    ui.show("cancel_assistant_btn", leads && his == assistant);
    ui.show("set_elder_btn", leads && his != elder);
    ui.show("cancel_elder_btn", leads && his == elder);
    // An assistant can dismiss members without a post, but neither elders nor himself.
    ui.show("kick_btn", leads || (own == assistant && his == normal && !self));
    friendship_ = member["isFriend"].toInt();
    // Somebody already asked still has this button; `befriend` then answers with a message instead
    // of a second request.
    ui.show("addFriend_btn", !self && friendship_ != Friends);
    ui.show("hasAdded_icon", !self && friendship_ == Friends);
    ui.show("battle_btn", !self && player().feature("b_qiecuo"));
    ui.show("chat_btn", !self && player().feature("b_siliao"));
    ui.show("exit_btn", self);
    onTap("set_assistant_btn", [this] { appointDeputy(); });
    onTap("cancel_assistant_btn", [this] { appoint(int(normal)); });
    onTap("set_elder_btn", [this] { appoint(int(elder)); });
    onTap("cancel_elder_btn", [this] { appoint(int(normal)); });
    onTap("kick_btn", [this] { dismiss(); });
    onTap("exit_btn", [this] { leaveGuild(); });
    onTap("addFriend_btn", [this] { befriend(); });
    for (const char* button : {"battle_btn", "chat_btn"}) onTap(button, [] { toast(tr("@OpenSoon")); });
}

// With a greeting, and only once.
void MemberBox::befriend() {
    if (friendship_ == Asked) return toast(errorText(alreadyAsked));
    const auto then = [this](const Value& reply) {
        enum { Sent = 1, SentBefore };
        const int result = reply["result"].toInt();
        // Other results leave the state as it is, so the player can ask again.
        if (result != Sent && result != SentBefore) return;
        toast(errorText(result == Sent ? requestSent : alreadyAsked));
        friendship_ = Asked;
        tell(options_.changed, Keep::Place);
    };
    // The request goes out once the greeting is finished, with forbidden words masked.
    open<FriendApplyBox>({.done = [=, this](const std::string& greeting) {
        send(request::askFriend, {{"content", masked(greeting)}, {"account", options_.member["roleAcc"]}},
             {.then = then});
    }});
}

// A guild has one deputy, so the leader is asked before somebody else loses that post.
void MemberBox::appointDeputy() {
    const auto appointHim = [this] { appoint(int(assistant)); };
    // With no deputy nobody loses the post, so the question is skipped.
    if (options_.deputyName.empty()) return appointHim();
    open<Ask>({.text = tr("@ReplaceGuildDeputy", options_.deputyName, options_.member["roleName"].toString()),
               .yes = appointHim});
}

void MemberBox::appoint(int job) {
    // Runs after a reply and in doubt alike. It tells the opener before the box closes, so that
    // the list can show what the server has.
    const auto done = [this] {
        tell(options_.changed, Keep::Top);
        close();
    };
    send(request::appointMember, {{"appRoleId", options_.member["roleId"]}, {"jopType", job}},
         {.then = [=](const Value&) { done(); }, .doubtful = done});
}

void MemberBox::dismiss() {
    // The count goes down by one, say from 12 to 11, only with a real reply; in doubt it is left
    // alone.
    const auto keep = [](const Value&) { ownGuild().set({.members = ownGuild().members() - 1}); };
    const auto done = [this] {
        tell(options_.changed, Keep::Place);
        close();
    };
    open<Ask>({.text = tr("@GuildKickout1") + options_.member["roleName"].toString() + tr("@GuildKickout2"),
               .yes = [=, this] {
                   send(request::dismissMember, {{"appRoleId", options_.member["roleId"]}},
                        {.keep = keep, .then = [=](const Value&) { done(); }, .doubtful = done});
               }});
}

void MemberBox::leaveGuild() {
    // Uses nothing of the box and goes to the guild's state whether the reply came or not; what is
    // shown there depends on that state.
    const auto look = [] { navigator().setState(GAME_STATE::STATE_GUILD); };
    // The last member gets an extra line, because the guild ends with him.
    const std::string end = ownGuild().members() == 1 ? "\n" + tr("@GuildEnds") : "";
    open<Ask>({.text = table("data_ui_ui").find(ofLeaving)["content"].toString() + end, .yes = [=, this] {
                   send(request::leaveGuild, {{"uid", ownGuild().id()}},
                        {.then = [=](const Value&) { look(); }, .doubtful = look});
               }});
}
