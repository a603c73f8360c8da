/*
 * Gathers what adds to a hero's properties, as lists of property and value pairs taken from the
 * design tables and the account. sourcesOf builds one named list for each origin: the hero's own
 * talents and fates, the bonuses of the account, and the things whose "pos" equals the place of
 * the hero. The constructor of Worth adds these lists up, so a new kind of bonus has to enter
 * through sourcesOf to be counted there. skillsTaught goes over the worn costumes and manuals by
 * itself, since skill numbers replace each other and cannot be summed.
 */
#include "standin/Worth.h"

#include "standin/Account.h"
#include "standin/Books.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/Favours.h"
#include "standin/LineUp.h"
#include "standin/Manuals.h"
#include "standin/Meridians.h"
#include "standin/Pets.h"
#include "standin/Supporters.h"

namespace {

// Costumes lie in the same bag as ordinary equipment, so the type in their row is what tells them
// apart.
bool isCostume(const Value& thing) {
    return thing["type"].toInt() == int(ITEM_TYPE::shizhuang);
}

// The lists run in parallel: the property at index i gets the value at index i, and the first list
// decides the length.
Gifts listed(const Value& properties, const Value& values) {
    Gifts all;
    for (int i = 0; i < int(properties.size()); ++i) all.emplace_back(properties[i].toInt(), values[i].toDouble());
    return all;
}

// A talent as its text promises it. Most are a matter of the fight; some are properties like others.
Gifts talent(int line, int level) {
    // Pairs of a talent line and a property that it raises. A line may stand here more than once:
    // 1002 raises both 31 and 74.
    static constexpr std::pair<int, int> plain[] = {{1001, 32}, {1002, 31}, {1002, 74}, {1009, 63},
                                                    {1010, 55}, {1011, 56}, {1015, 72}, {1026, 62}};
    const Value levels = design("data_shentong_shentong").find(line)["arr_talent"];
    // Levels count from 1. The check for an empty list also keeps the index below from becoming
    // -1.
    if (level < 1 || levels.size() == 0) return {};
    // A level beyond the last row uses the last row: with 5 rows, level 7 reads index 4.
    const Value row = design("data_talent_talent").find(levels[std::min(level, int(levels.size())) - 1]);
    const int percent = percentIn(row["type"].toString());
    Gifts all;
    for (const auto& [which, property] : plain)
        if (which == line) all.emplace_back(property, percent * 100);
    return all.empty() ? Gifts{{line, percent}} : all;
}

// The stored talent id serves just to find its line. Which row counts then follows from the line
// and the level at the same index of shenLvAry.
Gifts talentsGive(const Value& hero) {
    Gifts all;
    for (int i = 0; i < int(hero["shenIDAry"].size()); ++i) {
        const Value line = design("data_talent_talent").find(hero["shenIDAry"][i])["shentong"];
        for (const auto& gift : talent(line.toInt(), hero["shenLvAry"][i].toInt())) all.push_back(gift);
    }
    return all;
}

// Each fate row has three numbered pairs of columns: nature1 goes with value1, and so on.
Gifts fatesGive(const Account& account, const Value& hero) {
    Gifts all;
    for (const Value& id : fatesOf(account, hero)) {
        const Value fate = design("data_jiban_jiban").find(id);
        for (const char* each : {"1", "2", "3"})
            all.emplace_back(fate[std::string("nature") + each].toInt(), fate[std::string("value") + each].toDouble());
    }
    return all;
}

// For two, three and four pieces of a suit.
Gifts suitsGive(const Account& account, int place) {
    // Counts the pieces worn at this place by the number of their suit.
    std::map<int, int> worn;
    for (const Value& piece : account.list(BAG_TYPE::zhuangbei))
        if (piece["pos"].toInt() == place) ++worn[itemOf(piece)["Suit"].toInt()];
    Gifts all;
    // The steps add up: two pieces give step 1, four pieces give steps 1, 2 and 3 together, and a
    // single piece gives nothing.
    for (const auto& [number, pieces] : worn)
        for (int step = 1; step < pieces; ++step) {
            const Value suit = design("data_taozhuang_taozhuang").find(number);
            for (const auto& gift : listed(suit[fmt::format("nature{}", step)], suit[fmt::format("num{}", step)]))
                all.push_back(gift);
        }
    return all;
}

// What its row in the table of items says, at its level.
Gifts ownOf(const Value& thing) {
    const Value row = itemOf(thing);
    Gifts all = listed(row["arr_nature"], row["arr_value"]);
    // `listed` keeps the order of the row, so index i fits arr_addition too. A value of 100 with
    // an addition of 12 becomes 160 at level 5.
    for (int i = 0; i < int(all.size()); ++i)
        all[std::size_t(i)].second += row["arr_addition"][i].toDouble() * thing["level"].toInt();
    return all;
}

// The default stands for the manuals. A bag that is added to `wardrobe` needs its own case here,
// or its things are listed as manuals.
const char* nameOf(BAG_TYPE bag, const Value& thing) {
    switch (bag) {
        case BAG_TYPE::zhuangbei:
            return isCostume(thing) ? "costume" : "equipment";
        case BAG_TYPE::wuxue:
            return "books";
        case BAG_TYPE::zhenqi:
            return "spirits";
        case BAG_TYPE::chongwu:
            return "pets";
        default:
            return "manuals";
    }
}

}  // namespace

// Pets, manuals and ordinary equipment have rules of their own and return early. The lines after
// that serve costumes, books and spirits.
Gifts thingGives(Account& account, BAG_TYPE bag, const Value& thing, bool mayLearn) {
    // The talents of a costume have no level of their own, so they are asked for at this one;
    // `talent` lowers it if the line has fewer rows.
    constexpr int best = 5;
    Gifts all;
    const auto add = [&all](const Gifts& more) { all.insert(all.end(), more.begin(), more.end()); };
    if (bag == BAG_TYPE::chongwu) return petGives(thing);
    if (bag == BAG_TYPE::cheats) {
        const Value row = design("data_miji_miji").find(thing["resId"]);
        for (const Value& one : givenBy(thing)) all.emplace_back(one["idx"].toInt(), one["val"].toDouble());
        // Manuals of type 1 teach a talent; the others teach a battle skill, which skillsTaught
        // handles. Floor 0 counts as 1, because `talent` gives nothing below level 1.
        if (row["type"].toInt() == 1 && mayLearn)
            add(talent(row["skill"][0].toInt(), std::max(thing["floor"].toInt(), 1)));
        return all;
    }
    if (bag == BAG_TYPE::zhuangbei && !isCostume(thing)) return wornGives(account, thing);
    add(ownOf(thing));
    if (bag == BAG_TYPE::wuxue) add(extrasOf(thing));
    const Value row = itemOf(thing);
    for (int i = 0; isCostume(thing) && i < int(row["talent"].size()); ++i)
        if (row["unlocktalent"][i].toInt() <= thing["level"].toInt()) add(talent(row["talent"][i].toInt(), best));
    return all;
}

std::vector<Source> sourcesOf(Account& account, const Value& hero) {
    const int place = hero["pos"].toInt();
    std::vector<Source> all = {{"talents", talentsGive(hero)},
                               {"fates", fatesGive(account, hero)},
                               {"favour", favourGives(account, hero["resId"].toInt())},
                               {"meridians", meridiansGive(account)}};
    // Place 0 is no place in the line-up. Without this return, things whose own "pos" is 0 would
    // count as worn by this hero.
    if (place == 0) return all;
    all.push_back({"supporters", supportersGive(account)});
    all.push_back({"suits", suitsGive(account, place)});
    all.push_back({"masters", mastersGive(account, place)});
    for (const BAG_TYPE bag : wardrobe)
        for (const Value& thing : account.list(bag))
            if (thing["pos"].toInt() == place)
                all.push_back({nameOf(bag, thing), thingGives(account, bag, thing, hero["cls"].toInt() > 0)});
    return all;
}

Worth::Worth(Account& account, const Value& hero) {
    for (const Source& source : sourcesOf(account, hero)) add(source.gifts);
}

// Returns the ordinary skill first and the rage skill second. Both start at 0, and a later find
// replaces an earlier one of the same kind, so manuals win over costumes.
std::pair<int, int> skillsTaught(Account& account, const Value& hero) {
    std::pair<int, int> taught;
    const auto learn = [&](int skill) {  // those of a rage are called out
        // The row of the skill decides its kind, not the column that named it.
        const bool rages = design("data_battleskill_battleskill").find(skill).has("rageSpriteName");
        (rages ? taught.second : taught.first) = skill;
    };
    if (hero["pos"].toInt() == 0) return taught;
    for (const Value& costume : account.list(BAG_TYPE::zhuangbei)) {
        if (costume["pos"].toInt() != hero["pos"].toInt() || !isCostume(costume)) continue;
        const Value row = itemOf(costume);
        for (const auto& [skill, opens] : {std::pair("skill", "unlockskill"), {"angerSkill", "unlockanger"}})
            if (row[skill].toInt() > 0 && row[opens].toInt() <= costume["level"].toInt()) learn(row[skill].toInt());
    }
    for (const Value& manual : account.list(BAG_TYPE::cheats)) {
        const Value row = design("data_miji_miji").find(manual["resId"]);
        // Each floor has its own skill: floors 0 and 1 read index 0, floor 3 reads index 2.
        if (manual["pos"].toInt() == hero["pos"].toInt() && row["type"].toInt() != 1)
            learn(row["skill"][std::max(manual["floor"].toInt(), 1) - 1].toInt());
    }
    return taught;
}
