#include "game/Friend/FriendScene.h"

#include "data/Reward.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "game/Chat/ChatLayer.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Friend/FriendApplyBox.h"
#include "game/Friend/FriendDuel.h"
#include "game/Friend/FriendManageBox.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/Social.h"
#include "ui/Ask.h"
#include "ui/Badges.h"
#include "ui/Toast.h"

namespace {

using Model = FriendModel;

constexpr double period = 5;  // between looks at who is there and who has written

std::string statusOf(const Friend& one) {
    if (one.online) return tr("@OnTime");
    return one.offlineDays > 0 ? tr("@OffTime") + std::to_string(one.offlineDays) + tr("@OfflineForDays")
                               : tr("@OffTime");
}

}  // namespace

FriendScene::FriendScene(const Value& spot)
    : BaseScene({.subTop = "friend/friend_up_tab", .content = "friend/friend_list_bg"}) {
    const int page = spot[0].toInt();
    const auto first = Model::Group(std::clamp(page, int(Model::Friends), int(Model::Blocked)));
    tabs(
        {"tab1", "tab2", "tab3", "tab4", "tab5"}, [this](int tab) { showGroup(Model::Group(tab + 1)); }, first - 1);
    onTap("receive_all", [this] { takeAllEnergy(*this); });
    onTap("agree_all", [this] { acceptAll(*this); });
    onTap("reject_all", [this] { refuseAll(*this); });
    onTap("search_btn", [this] { search(true); });
    onTap("more_btn", [this] { searches_ ? search(false) : recommend(*this); });
    ui.get<TextField>("ed_box").onDone([this] { search(true); });
    searchedBy_.set({&ui.get<Button>("search_1"), &ui.get<Button>("search_2")}, [this](int way) {
        search_ = {.by = PlayerSearch::By(way)};
        searches_ = false;
        auto& field = ui.get<TextField>("ed_box");
        field.setText("");
        field.setPlaceholder(tr(way == 0 ? "@FriendIdSearch" : "@FriendNickSearch"));
        return true;
    });
    if (const int way = spot[1].toInt()) searchedBy_.choose(way);
    on(FriendModel::UPDATE_FRIEND, [this](const std::any& which) { refresh(Model::Group(std::any_cast<int>(which))); });
    showGroup(first);
    watch();
}

void FriendScene::onEnter() {
    for (int which = Model::Friends; which <= Model::Blocked; ++which) refresh(Model::Group(which));
}

void FriendScene::showGroup(Model::Group which) {
    which_ = which;
    ui.each("node_", Model::Friends, Model::Blocked, [=](Node& part, int page) { part.setVisible(page == which); });
    ui.show("search_node", which == Model::Found);
    const auto act = [this](auto what) { return [=, this](const Friend& one) { what(*this, one.account); }; };
    rows_.open(ui["list_view"], {.rows = [=] { return friendModel().list(which); },
                                 .layout = "friend/friend_cell",
                                 .bind = [this](Ui& row, const Friend& one) { bind(row, one); },
                                 .touch = {{"headIcon", [this](const Friend& one) { touchHead(one); }},
                                           {"send_naili", act(sendEnergy)},
                                           {"apply_btn", act(offerFriendship)},
                                           {"get_naili", [this](const Friend& gift) { takeEnergy(*this, gift); }},
                                           {"agree_btn", act(accept)},
                                           {"reject_btn", act(refuse)},
                                           {"cancelPullBack_btn", [this](const Friend& one) { liftBlock(one); }}},
                                 .empty = tr(fmt::format("@NoFriends{}", int(which)))});
    refresh(which);
    if (which == Model::Found) writeIn(*this, ui.get<TextField>("ed_box"));
}

void FriendScene::refresh(Model::Group which) {
    const Model& all = friendModel();
    setBadge(ui[fmt::format("tab{}", int(which))], all.waiting(which), BadgeLook::Number);
    ui.text("curNum", fmt::format("{}/{}", all.list(Model::Friends).size(), all.mostFriends()));
    ui.text("rest_claim_time", std::to_string(all.giftsLeft()));
    ui.enable("receive_all", all.giftsLeft() > 0);
    if (which == which_) rows_.refresh();
}

void FriendScene::bind(Ui& row, const Friend& one) {
    row.icon("headIcon", one.head());
    row.text("heroName", one.name);
    row.text("level", levelText(one.level));
    row.text("zhanli_num", countText(one.power));
    row.text("charm_num", countText(one.charm));

    const bool friends = which_ == Model::Friends, found = which_ == Model::Found, gifts = which_ == Model::Gifts;
    row.text("name_status",
             friends                    ? statusOf(one)
             : gifts && one.daysAgo > 0 ? tr("@XDay", one.daysAgo)
             : gifts                    ? tr("@JinDay")
                                        : "",
             palette(gifts || one.online ? "good" : "grey"));
    row.text("desc_ttf", which_ == Model::Requests ? one.greeting : "");
    row.show("send_naili", friends && !one.hasEnergy);
    row.show("send_ttf", friends && one.hasEnergy);
    row.show("apply_btn", found && !one.asked && !one.isFriend);
    row.show("apply_ttf", found && one.asked);
    row.show("add_ttf", found && !one.asked && one.isFriend);
    row.show("get_naili", gifts);
    row.show("agree_btn", which_ == Model::Requests);
    row.show("reject_btn", which_ == Model::Requests);
    row.show("cancelPullBack_btn", which_ == Model::Blocked);

    Node& bubble = row["bubble_node"];
    stop(bubble);
    bubble.setVisible(friends && one.writes);
    if (bubble.visible()) run(bubble, forever(sequence(fadeTo(period / 4, 0), fadeTo(period / 4, 255))));
}

// Whoever has written gets an answer; with others one can do several things.
void FriendScene::touchHead(const Friend& one) {
    if (which_ != Model::Friends) return;
    if (one.writes) return talk(one);
    open<FriendManageBox>({.who = one, .chosen = [=, this](FriendManageBox::Choice what) { choose(what, one); }});
}

void FriendScene::choose(FriendManageBox::Choice what, const Friend& one) {
    const Piece name(one.name, palette("gold"));
    switch (what) {
        case FriendManageBox::Talk:
            return talk(one);
        case FriendManageBox::Look:
            return showLineUp(*this, one.account);
        case FriendManageBox::Fight:
            return fightFriend(*this, one);
        case FriendManageBox::End:
            open<Ask>({.text = {tr("@DeleteFriends"), name, tr("@Ma")},
                       .yes = [=, this] { endFriendship(*this, one.account); }});
            return;
        case FriendManageBox::Block:
            open<Ask>({.text = {tr("@TheHitList"), "\n", tr("@QDBlacklist"), name, tr("@Ma")},
                       .yes = [=, this] { block(*this, one.account); }});
            return;
    }
}

void FriendScene::talk(const Friend& one) {
    friendModel().change(one.account, [](Friend& known) { known.writes = false; });
    open<ChatLayer>({{CHAT_TYPE::friend_, one.account}});
}

void FriendScene::liftBlock(const Friend& one) {
    open<Ask>({.text = {tr("@NotBlacklist"), "\n", tr("@OKBlacklist"), {one.name, palette("gold")}, tr("@Ma")},
               .yes = [=, this] { unblock(*this, one.account); }});
}

// The first page is asked for by the words that stand there, the next ones by those that found it.
void FriendScene::search(bool anew) {
    if (anew) search_ = {.by = search_.by, .text = ui.get<TextField>("ed_box").text()};
    if (!search_.fits()) return;
    searches_ = true;
    ::search(*this, search_, [this](const Value& next) { search_.page = next; });
}

// Who is there and who has written; or all of it, if somebody has accepted or an answer was lost.
void FriendScene::watch() {
    const auto next = [this](const auto&) { after(period, [this] { watch(); }, {.real = true}); };
    const bool anew = friendModel().outdated();
    const auto keep = [=](const Value& reply) {
        anew ? friendModel().load(reply, false) : friendModel().loadStates(reply);
    };
    send(anew ? request::friends : request::friendChats, {},
         {.keep = keep, .then = next, .failed = next, .quiet = true});
}

void addFriendScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        const auto keep = [](const Value& reply) { friendModel().load(reply); };
        return List<Question>{{request::friends, {}, {.keep = keep}}};
    };
    const auto build = [](const Value& spot, const List<Value>&) { return std::make_unique<FriendScene>(spot); };
    navigator.add(GAME_STATE::STATE_FRIENDS, {.fetch = fetch, .build = build});
    navigator.add(GAME_STATE::STATE_FRIEND_PK,
                  {.build = [](const Value& duel, const List<Value>&) { return friendDuel(duel); }});
}
