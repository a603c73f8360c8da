#include "game/Dungeon/DungeonTries.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Element.h"
#include "game/Owned/Growth.h"
#include "net/requests/Campaign.h"
#include "ui/MoreTries.h"
#include "ui/Toast.h"

namespace {

using enum CHALLENGE_TYPE;

enum { NoMoreToday = 5, SomeAreLeft };  // messages
constexpr int trueBodies = 7;           // how the server numbers them

Dungeons::Tries triesOf(const DungeonTry& one) {
    return one.page == JINGYING_VIEW  ? dungeons().elite()
           : one.page == HUODONG_VIEW ? dungeons().activity(one.activity).tries
                                      : dungeons().bodies();
}

Words question(const Dungeons::Tries& tries, const std::string& name) {
    const Ink good = palette("good"), gold = palette("gold");
    Words words{tr("@IsCost") + " ",
                Piece::image("coin/gold"),
                {fmt::format(" {} ", tries.cost), gold},
                tr("@BuyOne") + "\n",
                {name, gold},
                " " + tr("@AttackNumber") + "\n",
                tr("@AlreadyBuy") + " ",
                {std::to_string(tries.bought), good},
                " " + tr("@Next")};
    if (tries.limit < 0) return words;
    const Piece more[] = {"\n" + tr("@YouAre") + " ",
                          Piece::image(fmt::format("vip?w=76&h=32&level={}", player().vip())),
                          " " + tr("@UserBuy") + " ",
                          {std::to_string(std::max(tries.limit - tries.bought, 0)), good},
                          " " + tr("@Next")};
    words.pieces.insert(words.pieces.end(), std::begin(more), std::end(more));
    return words;
}

}  // namespace

void sellTry(Scope& asking, const DungeonTry& one) {
    const Dungeons::Tries tries = triesOf(one);
    if (one.page != ZHENSHEN_VIEW && tries.left > 0) return toast(messageText(SomeAreLeft));
    const auto keep = [page = one.page, activity = one.activity](const Value& reply) {
        dungeons().bought(page, activity, reply);
    };
    const Answer answer{.keep = keep, .then = [over = one.over](const Value&) { over(); }, .doubtful = one.over};
    const auto buy = [answer, page = one.page, activity = one.activity](int) {
        if (page == JINGYING_VIEW) return Question{request::buyEliteTries, {}, answer};
        const int kind = page == HUODONG_VIEW ? activity : trueBodies;
        return Question{request::buyActivityTries, {{"aid", kind}}, answer};
    };
    sellTries(asking, {.name = one.name,
                       .text = question(tries, one.name),
                       .price = {.first = tries.cost},
                       .left = tries.limit < 0 ? MoreTries::endless : std::max(tries.limit - tries.bought, 0),
                       .noneLeft = messageText(NoMoreToday),
                       .needs = Needs::nothing(),
                       .buy = buy});
}
