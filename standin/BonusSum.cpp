/*
 * Turns a hero's stored record into bonuses, and finds the skills that costumes and manuals teach.
 * bonusSources gathers one named list for each source, and the constructor of BonusSum only adds
 * these lists up, so the breakdown and the total cannot differ. itemBonuses chooses by bag how an
 * item counts, and the helpers above it read the design tables. Worn things are matched to the
 * hero by the same `pos`, and a hero with `pos` 0 gets none of them. Nothing here changes the
 * account.
 */
#include "standin/BonusSum.h"

#include "standin/Account.h"
#include "standin/Books.h"
#include "standin/DesignTables.h"
#include "standin/Equipment.h"
#include "standin/Favours.h"
#include "standin/LineUp.h"
#include "standin/Manuals.h"
#include "standin/Meridians.h"
#include "standin/Pets.h"
#include "standin/Supporters.h"

namespace {

// Costumes lie in the same bag as other equipment, so the bag alone does not tell them apart.
bool isCostume(const Json& item) {
    return item["type"].toInt() == int(ItemKind::Costume);
}

// Pairs two parallel lists by index; the length of `properties` decides how many pairs come out.
Bonuses bonusesFrom(const Json& properties, const Json& values) {
    Bonuses all;
    for (int i = 0; i < int(properties.listSize()); ++i) all.emplace_back(properties[i].toInt(), values[i].toDouble());
    return all;
}

// The bonuses of a talent, read from its description. Most talents work only in battles; the others are ordinary
// properties.
Bonuses talentBonuses(int line, int level) {
    static constexpr std::pair<int, int> plain[] = {{1001, 32}, {1002, 31}, {1002, 74}, {1009, 63},
                                                    {1010, 55}, {1011, 56}, {1015, 72}, {1026, 62}};
    const Json levels = designTable("data_shentong_shentong").find(line)["arr_talent"];
    if (level < 1 || levels.listSize() == 0) return {};
    // A level above the last one counts as the last: with 5 entries, level 7 reads index 4.
    const Json row = designTable("data_talent_talent").find(levels[std::min(level, int(levels.listSize())) - 1]);
    const int percent = percentFromText(row["type"].toString());
    Bonuses all;
    for (const auto& [which, property] : plain)
        if (which == line) all.emplace_back(property, percent * 100);
    // Plain properties need ten thousandths, so 12 percent became 1200 above. A line that is not
    // in the list keeps its own number as key, with the value still 12.
    return all.empty() ? Bonuses{{line, percent}} : all;
}

Bonuses ownTalentBonuses(const Json& hero) {
    Bonuses all;
    for (int i = 0; i < int(hero["shenIDAry"].listSize()); ++i) {
        // The hero stores ids of talent rows; the row names the line, and the level comes from the
        // same index of `shenLvAry`.
        const Json line = designTable("data_talent_talent").find(hero["shenIDAry"][i])["shentong"];
        for (const auto& bonus : talentBonuses(line.toInt(), hero["shenLvAry"][i].toInt())) all.push_back(bonus);
    }
    return all;
}

Bonuses fateBonuses(const Account& account, const Json& hero) {
    Bonuses all;
    for (const Json& id : activeFates(account, hero)) {
        const Json fate = designTable("data_jiban_jiban").find(id);
        for (const char* each : {"1", "2", "3"})
            all.emplace_back(fate[std::string("nature") + each].toInt(), fate[std::string("value") + each].toDouble());
    }
    return all;
}

// Suits give a bonus for two, three and four worn pieces.
Bonuses suitBonuses(const Account& account, int place) {
    // Counts the pieces worn at this place by the number of their suit.
    std::map<int, int> worn;
    for (const Json& piece : account.itemsIn(BagKind::Equipment))
        if (piece["pos"].toInt() == place) ++worn[itemRow(piece)["Suit"].toInt()];
    Bonuses all;
    // Each piece after the first opens one more step, and the steps add up: three pieces give
    // `nature1` and `nature2`, a single piece gives nothing.
    for (const auto& [number, pieces] : worn)
        for (int step = 1; step < pieces; ++step) {
            const Json suit = designTable("data_taozhuang_taozhuang").find(number);
            for (const auto& bonus : bonusesFrom(suit[fmt::format("nature{}", step)], suit[fmt::format("num{}", step)]))
                all.push_back(bonus);
        }
    return all;
}

// The bonuses in the item's table row, at its level.
Bonuses tableBonuses(const Json& item) {
    const Json row = itemRow(item);
    // The value grows linearly with the level: 100 with an addition of 20 gives 160 at level 3.
    Bonuses all = bonusesFrom(row["arr_nature"], row["arr_value"]);
    for (int i = 0; i < int(all.size()); ++i)
        all[std::size_t(i)].second += row["arr_addition"][i].toDouble() * item["level"].toInt();
    return all;
}

// Returns string literals, because BonusSource keeps only the pointer.
const char* sourceName(BagKind bag, const Json& item) {
    switch (bag) {
        case BagKind::Equipment:
            return isCostume(item) ? "costume" : "equipment";
        case BagKind::Book:
            return "books";
        case BagKind::Spirit:
            return "spirits";
        case BagKind::Pet:
            return "pets";
        default:
            return "manuals";
    }
}

}  // namespace

// Pets, manuals and equipment other than costumes have their own rules and return early. Books,
// spirits and costumes start from their table row; books and costumes then add more.
Bonuses itemBonuses(const Account& account, BagKind bag, const Json& item, bool canLearnTalents) {
    constexpr int best = 5;
    Bonuses all;
    const auto add = [&all](const Bonuses& more) { all.insert(all.end(), more.begin(), more.end()); };
    if (bag == BagKind::Pet) return petBonuses(item);
    if (bag == BagKind::Manual) {
        const Json row = designTable("data_miji_miji").find(item["resId"]);
        for (const Json& one : manualBonuses(item)) all.emplace_back(one["idx"].toInt(), one["val"].toDouble());
        // Manuals of type 1 teach a talent, whose level is the floor, but at least 1. The other
        // types teach a skill, which taughtSkills handles.
        if (row["type"].toInt() == 1 && canLearnTalents)
            add(talentBonuses(row["skill"][0].toInt(), std::max(item["floor"].toInt(), 1)));
        return all;
    }
    if (bag == BagKind::Equipment && !isCostume(item)) return wornPieceBonuses(account, item);
    add(tableBonuses(item));
    if (bag == BagKind::Book) add(bookBonuses(item));
    const Json row = itemRow(item);
    // A costume's talents open one by one with its level, but an open talent counts at once with
    // level `best`. For items that are no costume the loop does not run.
    for (int i = 0; isCostume(item) && i < int(row["talent"].listSize()); ++i)
        if (row["unlocktalent"][i].toInt() <= item["level"].toInt()) add(talentBonuses(row["talent"][i].toInt(), best));
    return all;
}

std::vector<BonusSource> bonusSources(const Account& account, const Json& hero) {
    const int place = hero["pos"].toInt();
    std::vector<BonusSource> all = {{"talents", ownTalentBonuses(hero)},
                                    {"fates", fateBonuses(account, hero)},
                                    {"favour", favourBonuses(account, hero["resId"].toInt())},
                                    {"meridians", meridianBonuses(account)}};
    // This must come before the loop over the bags: with place 0, each item whose `pos` is 0 would
    // count as worn.
    if (place == 0) return all;
    all.push_back({"supporters", supportBonuses(account)});
    all.push_back({"suits", suitBonuses(account, place)});
    all.push_back({"masteries", masteryBonuses(account, place)});
    for (const BagKind bag : wornItemBags)
        for (const Json& item : account.itemsIn(bag))
            if (item["pos"].toInt() == place)
                all.push_back({sourceName(bag, item), itemBonuses(account, bag, item, hero["cls"].toInt() > 0)});
    return all;
}

BonusSum::BonusSum(const Account& account, const Json& hero) {
    for (const BonusSource& source : bonusSources(account, hero)) add(source.bonuses);
}

// Both numbers start as 0. Later finds overwrite earlier ones, and manuals come after costumes, so
// a manual's skill replaces a costume's skill of the same kind.
std::pair<int, int> taughtSkills(const Account& account, const Json& hero) {
    std::pair<int, int> taught;
    const auto learn = [&](int skill) {  // Only rage skills have a name that is shown.
        const bool rages = designTable("data_battleskill_battleskill").find(skill).has("rageSpriteName");
        (rages ? taught.second : taught.first) = skill;
    };
    if (hero["pos"].toInt() == 0) return taught;
    for (const Json& costume : account.itemsIn(BagKind::Equipment)) {
        if (costume["pos"].toInt() != hero["pos"].toInt() || !isCostume(costume)) continue;
        const Json row = itemRow(costume);
        // The costume's two skills have separate unlock levels. Which of the results is set
        // depends on the skill's own row in learn(), not on the column it came from.
        for (const auto& [skill, opens] : {std::pair("skill", "unlockskill"), {"angerSkill", "unlockanger"}})
            if (row[skill].toInt() > 0 && row[opens].toInt() <= costume["level"].toInt()) learn(row[skill].toInt());
    }
    for (const Json& manual : account.itemsIn(BagKind::Manual)) {
        const Json row = designTable("data_miji_miji").find(manual["resId"]);
        // The floor chooses the skill: floor 3 reads index 2, and floor 0 reads the first entry
        // like floor 1.
        if (manual["pos"].toInt() == hero["pos"].toInt() && row["type"].toInt() != 1)
            learn(row["skill"][std::max(manual["floor"].toInt(), 1) - 1].toInt());
    }
    return taught;
}
