/*
 * Checks the balance of the design tables by letting a scripted player live through a simulated
 * week. Each session sets the clock, then plays stages, and at regular intervals it first claims
 * gifts, uses things, recruits, lines up and grows, in this order, so that later steps can spend
 * what earlier ones brought. Decisions are read back from the account that the requests change,
 * and the counters gathered while fighting are what the test judges. The remaining tests examine
 * the tables and the line-ups of rivals directly.
 */
#include <gtest/gtest.h>

#include <set>

#include "standin/Opponents.h"
#include "tests/ServerTest.h"

using Progression = ServerTest;

namespace {

constexpr double firstDay = 1'400'025'600;  // midnight in UTC

// Returns the levels that open a chapter or a feature.
std::set<int> levelsWithNews() {
    // A set merges levels that occur in both tables and keeps them sorted, which the upper_bound
    // in enter needs.
    std::set<int> news;
    for (const Json& field : designTable("data_field_field").rows()) news.insert(field["level"].toInt());
    for (const Json& feature : designTable("data_open_open").rows())
        for (const Json& level : feature["level"]) news.insert(level.toInt());
    return news;
}

// Plays against the stand-in servers without the client: claims all gifts, fights with the strongest heroes, spends
// everything on them, and plays stages until the stamina is used up. Dungeons, contests and festivals are left out;
// with them, players reach level 38 in the same week.
class SimulatedPlayer {
public:
    explicit SimulatedPlayer(Account& account) : me(account) { ask("usr.reg", {{"name", "行者"}, {"rid", 2}}); }

    // Hours count from the given time: play(firstDay + 86400, 9) sets the clock to nine o'clock
    // UTC on the second day. The limit of 200 rounds ends a session whose stamina does not run
    // out.
    void play(double from, int hours) {
        setMachineDate(from + hours * 3600);
        for (int fights = 0; fights < 200; ++fights) {
            // Round 0 is included, so every session prepares before its first stage and again
            // after five rounds.
            if (fights % 5 == 0) {
                takeGifts();
                useThings();
                recruit();
                lineUp();
                grow();
            }
            ask("usr.playerInfo");
            // One meal at most is eaten per round. If it leaves less than 10, a stage is tried all
            // the same, and the next round eats again.
            if (me["physVal"].toInt() < 10 && !eat()) break;
            if (!fight()) break;
        }
    }

    int level() const { return me["level"].toInt(); }

    Account& me;
    int fought = 0, won = 0, rounds = 0, longest = 0;  // counted for new stages only
    int repeated = 0;                                  // most wins in a row that opened nothing new
    int waited = 0;                                    // most wins in a row before a new stage was open
    // Nothing resets this, so a check on a later day also covers all days before it.
    bool stuck = false;                                // there was stamina left, but no stage to play

private:
    Json ask(const std::string& request, const std::vector<Json::Entry>& values = {}) {
        return handleAsTransaction(me, request, Json::object(values));
    }
    static Json item(const Json& thing) { return designTable("data_item_item").find(thing["itemId"]); }

    // Claims are sent without checking whether they are due, and their replies are mostly dropped,
    // so a refusal does not end the session.
    void takeGifts() {
        // The inner request runs first, because its reply names the day to sign for.
        ask("gift.signGet", {{"day", ask("gift.signCheck")["1"]}});
        ask("gift.onLineGet");
        for (int day = 1; day <= 7; ++day) ask("logingift.getGift", {{"day", day}});
        for (const Json& row : designTable("data_dengji_dengji").rows()) ask("gift.lvGet", {{"lv", row["level"]}});
        for (const Json& task : ask("mission.list")["missions"])
            ask("mission.reward", {{"id", task["missionDefineId"]}});
        for (int chest = 1; chest <= 5; ++chest) ask("mission.dailyReward", {{"id", chest}});
        // The level is tested in the condition of the inner loop, so chapters above the player's
        // level send no request.
        for (const Json& field : designTable("data_field_field").rows())
            for (int chest = 1; chest <= 3 && field["level"].toInt() <= level(); ++chest)
                ask("battle.award", {{"id", field["id"]}, {"t", chest}});
    }

    // Uses everything except food, and combines complete fragments.
    void useThings() {
        for (const BagKind bag : {BagKind::Prop, BagKind::Gift, BagKind::Soul, BagKind::EquipmentFragment,
                                  BagKind::InnerBookFragment, BagKind::OuterBookFragment})
            for (const Json& thing : me.itemsIn(bag)) {
                const Json row = item(thing), needed = row["para1"];
                const bool whole = bag == BagKind::Prop || bag == BagKind::Gift;
                if (row["level"].toInt() > level() || isFood(thing)) continue;
                // Props and gifts are used up in one go, fragments only in the number that makes
                // one whole. With 45 fragments and 20 needed, num is 20 and the other 25 wait for
                // a later call.
                if (whole || thing["itemCnt"].toLong() >= needed.toLong(1'000'000))
                    ask("packet.use", {{"id", thing["itemId"]}, {"num", whole ? thing["itemCnt"] : needed}});
            }
    }
    // useThings spares these items and eat spends them. Food that is missing here would be used up
    // with the other props at once.
    static bool isFood(const Json& thing) { return isAmong(Json::array({162, 163, 164, 4007}), thing["itemId"]); }
    bool eat() {
        // Only the first food found is tried. An empty "0" in the reply means success; a message
        // there, or a bag without food, returns false and ends the session.
        for (const Json& thing : me.itemsIn(BagKind::Prop))
            if (isFood(thing)) return ask("packet.use", {{"id", thing["itemId"]}, {"num", 1}})["0"].toString().empty();
        return false;
    }

    void recruit() {
        if (level() < 5) return;
        const Json free = ask("shop.stat")["2"];
        // The reply holds the values of kinds 2 and 3 at places 0 and 1, hence kind - 2. Zero is
        // taken to mean that this recruit is free now.
        for (int kind = 2; kind <= 3; ++kind)
            if (free[kind - 2].toLong() == 0) ask("shop.wine", {{"t", kind}, {"n", 1}});
        while (me.itemCount(4001) > 0 && !ask("shop.wine", {{"t", 1}, {"n", 1}}).has("err")) continue;
    }

    // Weighs the base values of the card, so level and equipment do not count. Base values of 100,
    // 20, 10 and 10 give 100 + 120 + 50 + 50 = 320.
    static long long strength(const Json& hero) {
        const Json base = designTable("data_card_card").find(hero["resId"])["base"];
        return base[0].toLong() + 6 * base[1].toLong() + 5 * base[2].toLong() + 5 * base[3].toLong();
    }
    void lineUp() {
        const Json list = me.itemsIn(BagKind::Hero);
        std::vector<Json> heroes(list.begin(), list.end());
        std::erase_if(heroes, isOwnFigure);
        // The stable sort leaves equally strong heroes in the order of the bag, so ties are
        // settled the same way every time.
        std::ranges::stable_sort(heroes, std::greater(), strength);
        // next moves on after every try, place only after a success. If the second hero is
        // refused, the third one gets place 3 instead, and no gap is left.
        for (int place = 2, next = 0; place <= 6 && next < int(heroes.size()); ++next)
            if (!ask("fmt.embattle", {{"subpos", 0}, {"pos", place}, {"id", heroes[std::size_t(next)]["_id"]}})
                     .has("err"))
                ++place;
        // These requests name a place and not a hero, so they must follow the placing of the
        // heroes.
        for (int place = 1; place <= 6; ++place)
            for (int sort = 0; sort <= 1; ++sort) ask("fmt.fastChangeEquip", {{"type", sort}, {"pos", place}});
    }

    void grow() {
        for (const Json& hero : me.itemsIn(BagKind::Hero)) {
            if (hero["pos"].toInt() == 0) continue;
            ask("card.clsUp", {{"op", 2}, {"id", hero["_id"]}});
            // One request covers the whole difference to the player's level: a hero of level 7
            // with a player of level 12 asks for n = 5.
            if (!isOwnFigure(hero) && hero["level"].toInt() < level())
                ask("card.soulUp", {{"op", 2}, {"id", hero["_id"]}, {"n", level() - hero["level"].toInt()}});
        }
        // Equipment in use is raised in passes, so that no piece takes everything first. The
        // levels are read anew in each pass, and a pass in which every request is refused or
        // nothing is left to raise ends the loop.
        for (bool anything = true; anything;) {
            anything = false;
            for (const Json& piece : me.itemsIn(BagKind::Equipment))
                if (piece["pos"].toInt() > 0 && piece["level"].toInt() < level())
                    anything |= !ask("equip.lvUp", {{"id", piece["_id"]}, {"auto", 1}}).has("err");
        }
        while (!ask("channel.lvUp", {{"t", 1}}).has("err")) continue;
    }

    // Plays the next stage. If that is locked, or was lost and the power has not grown since, plays the newest stage
    // with tries left.
    bool fight() {
        // The first stage without stars is the next one, and the return leaves both loops there.
        // After a defeat with a power of 1000 it is tried again above 1100. Whenever it is not
        // won, again() runs in the same call.
        for (const Json& field : designTable("data_field_field").rows())
            for (const Json& stage : field["arr_battle"])
                if (me["stageStars"][stage.toString()].toInt() == 0)
                    return (field["level"].toInt() <= level() && me["attack"].toLong() > lostWith_ * 1.1 &&
                            enter(stage, 1, true)) ||
                           again();
        return again();
    }
    bool again() {
        const Json fields = designTable("data_field_field").rows();
        // The index is signed so that it can drop below zero and end the loop.
        for (auto i = std::ptrdiff_t(fields.listSize()) - 1; i >= 0; --i)
            for (const Json& stage : fields[i]["arr_battle"]) {
                const int stars = me["stageStars"][stage.toString()].toInt(),
                          most = designTable("data_battle_battle").find(stage)["star"].toInt();
                // Aims one star above the best result, up to the maximum of the stage: 1 star of 3
                // asks for grade 2, 3 stars ask for grade 3 again. A refused or lost stage passes
                // on to the following one.
                if (stars > 0 && enter(stage, std::min(stars + 1, most), false)) return true;
            }
        stuck = true;
        return false;
    }
    bool enter(const Json& stage, int grade, bool isNew) {
        // Stars and level must be read before the request, as the fight may change both.
        const int stars = me["stageStars"][stage.toString()].toInt(), before = level();
        const Json reply = ask("battle.pve", {{"id", stage}, {"type", grade}});
        if (reply.has("err")) return false;
        // The last step of the fight holds its result: win for the victory and n for the number of
        // rounds.
        const Json steps = reply["2"][0]["d"], end = steps[std::ptrdiff_t(steps.listSize()) - 1];
        const bool wins = end["win"].toInt() == 1;
        const auto news = news_.upper_bound(before);
        // The count starts again when a higher grade is tried or when the fight lifts the player
        // to a level with news. Rising from 9 to 11 with news at 10, upper_bound(9) finds 10, and
        // 10 <= 11 resets it. Otherwise a win adds one and a defeat adds nothing.
        same_ = grade > stars || (news != news_.end() && *news <= level()) ? 0 : same_ + wins;
        repeated = std::max(repeated, same_);
        // Unlike same_, this count ignores new levels, so it measures how long old stages had to
        // be repeated.
        old_ = grade > stars ? 0 : old_ + wins;
        waited = std::max(waited, old_);
        if (isNew) {
            ++fought;
            won += wins;
            rounds += end["n"].toInt();
            longest = std::max(longest, end["n"].toInt());
            lostWith_ = wins ? 0 : me["attack"].toDouble();
        }
        return wins;
    }

    const std::set<int> news_ = levelsWithNews();
    int same_ = 0, old_ = 0;
    double lostWith_ = 0;  // the power at the last defeat in a new stage
};

}  // namespace

// If this fails after a change of prices, gains or strengths, players now progress too slowly or too fast.
TEST_F(Progression, PlayersReachTheIntendedLevelsInTheirFirstWeek) {
    SimulatedPlayer traveller(players.account("xingzhe"));
    const struct { int day, least, most; } goals[] = {{1, 14, 20}, {2, 17, 22}, {3, 19, 25}, {5, 22, 29}, {7, 25, 33}};
    traveller.play(firstDay, 0);
    EXPECT_GE(traveller.level(), 11) << "the level after the first half hour is too low";
    EXPECT_LE(traveller.level(), 15);
    // The day runs on across the goals, so each goal plays just the days since the last one. The
    // goal for day 5 plays days 4 and 5.
    int day = 1;
    for (const auto& goal : goals) {
        for (; day <= goal.day; ++day)
            for (const int hour : {3, 9, 15, 21}) traveller.play(firstDay + (day - 1) * 86400, hour);
        EXPECT_GE(traveller.level(), goal.least)
            << "progress is too slow; lower prices or raise gains before day " << goal.day;
        EXPECT_LE(traveller.level(), goal.most)
            << "progress is too fast; raise prices or lower gains before day " << goal.day;
        EXPECT_FALSE(traveller.stuck) << "there was stamina left but no stage to play on day " << goal.day;
        // Setting the maximum back to zero lets each goal judge its own days, while the running
        // count in same_ carries on across them.
        EXPECT_LE(std::exchange(traveller.repeated, 0), 30)
            << "too many wins in a row opened nothing new until day " << goal.day;
        if (goal.day <= 2) {
            EXPECT_LE(traveller.waited, 30) << "too many old stages must be repeated on the first days";
        }
        // The demand grows by two pieces a day: 14 by day 3 and 22 by day 7.
        EXPECT_GE(int(players.account("xingzhe").itemsIn(BagKind::Equipment).listSize()), 8 + 2 * goal.day)
            << "there is too little equipment to spend silver on by day " << goal.day;
    }
    // The conversion before the division keeps the fraction: 7 rounds in 2 fights are 3.5 and not
    // 3.
    const double rounds = double(traveller.rounds) / traveller.fought;
    EXPECT_GE(rounds, 2) << "fights are too short to watch";
    EXPECT_LE(rounds, 4.5);
    EXPECT_LE(traveller.longest, 12);
    EXPECT_GE(double(traveller.won) / traveller.fought, 0.8) << "too many new stages are lost";
}

// From level 50 on, a level takes two days. Level 60 brings so much that level 59 may bring nothing.
TEST_F(Progression, SomethingNewOpensAtLeastEverySecondLevel) {
    const std::set<int> news = levelsWithNews();
    for (const Json& feature : designTable("data_open_open").rows())
        for (const Json& told : feature["arr_needLevel"])
            EXPECT_TRUE(isAmong(feature["level"], told))
                << feature["id"] << " is announced at a level at which it does not open: " << told;
    // Below level 50, a level without news passes if the next one has some. Levels 50 to 58 need
    // news of their own, and 59 may rely on 60.
    for (int level = 1; level < 60; ++level)
        EXPECT_TRUE(news.contains(level) || ((level < 50 || level == 59) && news.contains(level + 1))) << level;
}

// Heroes at position 0 are outside the line-up and may occur repeatedly; the short-circuit keeps
// them out of the set. For the others, insert reports a number that was already seen.
TEST_F(Progression, LineUpsOfRivalsContainNoHeroTwice) {
    for (const std::string& name : accountsByPower(player)) {
        std::set<int> seen;
        for (const Json& hero : players.account(name).itemsIn(BagKind::Hero))
            EXPECT_TRUE(hero["pos"].toInt() == 0 || seen.insert(hero["resId"].toInt()).second) << name;
    }
}
