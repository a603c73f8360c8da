#include "game/Guild/MemberBox.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/FriendActions.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"

namespace {

using enum GUILD_JOB_TYPE;

constexpr int ofLeaving = 7;  // in the table of help lines
enum Friendship { Friends, Stranger, Asked };

}  // namespace

MemberBox::MemberBox(Options options) : Popup({.layout = "guild/member"}), options_(std::move(options)) {
    const Value& member = options_.member;
    const auto his = GUILD_JOB_TYPE(member["jopType"].toInt()), own = ownGuild().job();
    const bool self = player().isSelf(member["roleAcc"]), leads = own == leader && !self;
    ui.text("titleLabel", member["roleName"].toString());
    ui.show("set_assistant_btn", leads && his != assistant);
    ui.show("cancel_assistant_btn", leads && his == assistant);
    ui.show("set_elder_btn", leads && his != elder);
    ui.show("cancel_elder_btn", leads && his == elder);
    ui.show("kick_btn", leads || (own == assistant && his == normal && !self));
    ui.show("addFriend_btn", !self && member["isFriend"].toInt() != Friends);
    ui.show("exit_btn", self);
    onTap("set_assistant_btn", [this] { appoint(int(assistant)); });
    onTap("cancel_assistant_btn", [this] { appoint(int(normal)); });
    onTap("set_elder_btn", [this] { appoint(int(elder)); });
    onTap("cancel_elder_btn", [this] { appoint(int(normal)); });
    onTap("kick_btn", [this] { dismiss(); });
    onTap("exit_btn", [this] { leaveGuild(); });
    onTap("addFriend_btn", [this] { askForFriendship(*this, options_.member["roleAcc"].toString(), ""); });
}

void MemberBox::appoint(int job) {
    const auto then = [this](const Value&) {
        tell(options_.changed);
        close();
    };
    send(request::appointMember, {{"appRoleId", options_.member["roleId"]}, {"jopType", job}}, {.then = then});
}

void MemberBox::dismiss() {
    const auto keep = [](const Value&) { ownGuild().set({.members = ownGuild().members() - 1}); };
    const auto then = [this](const Value&) {
        tell(options_.changed);
        close();
    };
    open<Ask>(
        {.text = tr("@GuildKickout1") + options_.member["roleName"].toString() + tr("@GuildKickout2"),
         .yes = [=, this] {
             send(request::dismissMember, {{"appRoleId", options_.member["roleId"]}}, {.keep = keep, .then = then});
         }});
}

void MemberBox::leaveGuild() {
    open<Ask>({.text = table("data_ui_ui").find(ofLeaving)["content"].toString(), .yes = [this] {
                   send(request::leaveGuild, {{"uid", ownGuild().id()}},
                        {.then = [](const Value&) { navigator().setState(GAME_STATE::STATE_GUILD); }});
               }});
}
