/*
 * Lists what the server has set aside and lets the player take one entry or everything. load turns
 * a reply into the entries of all_, with titles and messages from a table that is searched by
 * type. Both buttons lead to take, which closes the popup on success and calls renew when the
 * outcome is in doubt. Types that the table lacks are collected and reported when the popup
 * enters.
 */
#include "game/Gift/RewardCentre.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/Ask.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"

namespace {

// The message of its kind, with what the server says in its holes.
std::string messageOf(const Value& kind, const Value& said) {
    constexpr std::string_view hole = "%s";
    std::string text = kind["describe"].toString();
    std::size_t at = 0;
    // The search goes on behind the inserted text, so a "%s" in a server value is not filled
    // again. "Rank %s in %s" with the values 3 and Arena becomes "Rank 3 in Arena".
    for (int i = 0; (at = text.find(hole, at)) != text.npos; ++i) {
        const std::string told = said[i].toString();
        text.replace(at, hole.size(), told);
        at += told.size();
    }
    return text;
}

List<Reward> together(const List<SetAside>& all) {
    List<Reward> things;
    for (const SetAside& one : all) things.insert(things.end(), one.things.begin(), one.things.end());
    return summed(things);
}

void bind(Ui& row, const SetAside& one) {
    row.text("reward_title", one.title);
    row.text("reward_msg", one.message);
    row.text("reward_time", one.time);
    row.get<RewardView>("rewards").set(one.things);
}

}  // namespace

RewardCentre::RewardCentre(Options options)
    : Popup({.layout = "gift/centre", .size = tallPopup(), .closers = {"tag_close"}}) {
    // This runs before the list is opened, which is why load does not refresh the list itself and
    // renew has to do it.
    load(options.reply);
    const auto takeOne = [this](const SetAside& one) {
        // The last argument becomes the badge count: taking one of five entries leaves 4, and
        // taking all leaves 0.
        take(request::takeReward, {{"objId", one.id}}, one.things, int(all_.size()) - 1);
    };
    list_.open(ui["listView"], {.rows = [this] { return all_; },
                                .layout = "gift/centre_row",
                                .bind = bind,
                                .touch = {{"rewardBtn", takeOne}},
                                .empty = tr("@NothingSetAside")});
    onTap("collect_all_btn", [this] { take(request::takeAllRewards, {}, together(all_), 0); });
}

void RewardCentre::renew() {
    fetch(*this, request::rewardCentre, {}, [this](const Value& reply) {
        load(reply);
        list_.refresh();
    });
}

void RewardCentre::load(const Value& reply) {
    all_.clear();
    fullBags_.load({}, reply["2"]);
    for (const Value& entry : reply["1"]) {
        const int type = entry["type"].toInt();
        const Value kind =
            table("data_lingjiang_lingjiang").first([type](const Value& row) { return row["type"].toInt() == type; });
        // The entry is still listed and can be taken although its kind is unknown.
        if (kind.isNull()) unknown_.push_back(type);
        all_.push_back({.id = entry["_id"],
                        .title = kind["name"].toString(),
                        .message = messageOf(kind, entry["otherData"]),
                        .time = entry["time"].toString(),
                        .things = summed(rewardsFrom(entry["item"]))});
    }
    ui.text("reward_count_label", tr("@SetAsideCount", all_.size()));
    ui.enable("collect_all_btn", !all_.empty());
}

void RewardCentre::onEnter() {
    Popup::onEnter();
    // load already runs in the constructor, so its findings wait until the popup enters. The
    // exchange empties the list first, so entering again does not repeat the messages.
    for (const int type : std::exchange(unknown_, {}))
        open<Ask>({.text = tr("@SetAsideUnknown"), .title = std::to_string(type)});
}

// The callbacks hold their own copy of the things, because the caller may pass a temporary list
// that is gone before the reply arrives.
void RewardCentre::take(const Request& request, List<Value::Entry> values, const List<Reward>& things, int left) {
    // More may have been set aside since it was shown: the answer tells what was taken, if it can.
    claim(*this, request, std::move(values),
          {.things = things,
           .told = [things](const Value& reply) { return reply.has("2") ? summed(rewardsFrom(reply["2"])) : things; },
           .taken = [left](const Value&) { player().setBadge(Badge::RewardCentre, left); },
           .show = [this](const Value&) { close(); },
           .doubtful = [this] { renew(); },
           .title = tr("@SetAsideTaken"),
           .insists = true,
           .full = fullBags_});
}

void addRewardCentre(Navigator& navigator) {
    navigator.add(RewardLayerMgrType::rewardCenter, {.build = [](const Value&, const List<Value>& replies) {
                      return std::make_unique<RewardCentre>(RewardCentre::Options{replies[0]});
                  }});
}
