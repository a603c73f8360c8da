#include "game/Gift/GiftList.h"

#include "data/Texts.h"
#include "ui/RewardView.h"

namespace {

void bind(Ui& row, const Gift& gift) {
    row.text("titleLabel", gift.title);
    row.text("noteLabel", gift.note);
    row.text("progressLabel", gift.goal > 0 ? fmt::format("({}/{})", gift.done, gift.goal) : "",
             palette(gift.done >= gift.goal ? "good" : "bad"));
    row.get<RewardView>("rewards").set(gift.things, gift.shines);
    row.show("giftRow", !gift.things.empty());
    const bool leads = gift.state == Gift::Ahead && gift.way.go;
    const bool missed = gift.state == Gift::Ahead && !gift.way.go && gift.missed;
    row.show("rewardBtn", gift.state != Gift::Taken && !leads && !missed);
    row.enable("rewardBtn", gift.state == Gift::Waiting);
    row.show("goBtn", leads);
    if (leads) row.text("goBtn", tr(gift.way.text));
    row.show("missedMark", missed);
    row.show("tag_has_get", gift.state == Gift::Taken);
}

}  // namespace

void GiftList::open(Node& list, Options options) {
    options_ = std::move(options);
    list_ = dynamic_cast<ListView*>(&list);
    const auto waiting = [this] {
        List<int> ids;
        for (const Gift& gift : gifts_)
            if (gift.state == Gift::Waiting && !gift.isChoice) ids.push_back(gift.id);
        return ids;
    };
    const auto claim = [this](int id) {
        const Gift gift = *std::ranges::find(gifts_, id, &Gift::id);  // a copy: the list may be told anew meanwhile
        take(gift);
    };
    series_.open(list, {.waiting = waiting, .claim = claim});
    rows_.open(list, {.rows = [this] { return gifts_; },
                      .layout = "gift/row",
                      .bind = bind,
                      .touch = {{"rewardBtn", [this](const Gift& gift) { take(gift); }},
                                {"goBtn", [](const Gift& gift) { gift.way.go(); }}}});
}

void GiftList::set(List<Gift> gifts) {
    gifts_ = std::move(gifts);
    rows_.refresh();
    if (list_) list_->setEmptyText(tr("@NoGifts"));  // before the servers have answered nobody knows
}

void GiftList::take(const Gift& gift) {
    const auto show = [this, id = gift.id](const Value&) {
        for (Gift& one : gifts_)
            if (one.id == id) one.state = Gift::Taken;
        rows_.refresh();
    };
    Claim how{.things = gift.things, .show = show, .doubtful = options_.renew};
    if (!gift.isChoice) series_.join(how, gift.id);
    options_.take(gift, std::move(how));
}

void GiftList::begin(int first) {
    if (!gifts_.empty()) rows_.show(int(gifts_.size()) - 1, false);
    rows_.show(first, false);
}

int GiftList::firstWaiting() const {
    const auto first = std::ranges::find(gifts_, Gift::Waiting, &Gift::state);
    return first == gifts_.end() ? 0 : int(first - gifts_.begin());
}

int GiftList::waiting() const {
    return int(std::ranges::count(gifts_, Gift::Waiting, &Gift::state));
}

bool isTopGrade(const Reward& one) {
    constexpr int top = 5;
    return (one.kind == ITEM_TYPE::xiake || one.kind == ITEM_TYPE::wuxue || one.kind == ITEM_TYPE::chongwu) &&
           one.quality() >= top;
}
