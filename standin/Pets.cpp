/*
 * Answers the requests about pets and works out what a pet brings its hero and what was spent on
 * it. A pet's level, experience, rank ("cls") and skill levels are the input, and
 * petWithDerivedValues computes base values, unlocked skills and fate state from them and the
 * design row. The handlers that improve a pet look it up, check the request, take the payment and
 * then write the changed fields inside changeLineUp. Feeding and rank raising can also be asked
 * for a preview, which pays and stores nothing.
 */
#include "standin/Pets.h"

#include <algorithm>

#include "data/Price.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/UsableItems.h"

// Pets: feeding, ranks, skills, locking and selling.
namespace {

constexpr BagKind bag = BagKind::Pet;
// One unit of food gives 10000 experience and feedPet charges the same amount of silver, so a full
// helping of five is 50000 experience for 50000 silver.
constexpr int petFoodId = 60, experiencePerFood = 10000, maxFoodsAtOnce = 5, maxSkillLevel = 40;
constexpr int heroEssenceItem = int(Currency::HeroEssence);

Json petRow(const Json& pet) {
    return designTable("data_pet_pet").find(pet["resId"]);
}

Json petWithId(const Account& account, const Json& id) {
    return account.findItem(bag, id);
}

// Passing the same pet twice gives four zeros, which the handlers use when there is no gain to
// show.
std::vector<Json> baseDifference(const Json& after, const Json& before) {
    std::vector<Json> all;
    for (int i = 0; i < 4; ++i) all.push_back(after["base"][i].toDouble() - before["base"][i].toDouble());
    return all;
}

bool isInUse(const Json& pet) {
    return pet["pos"].toInt() > 0 || pet["lock"].toInt() == 1;
}

// The column depends on the star, which is clamped to 3 to 6 so that the index stays inside the
// array. Star 5 gives index 2, "expFive"; a star of 2 would read "expThree".
long long neededExperience(const Json& pet, int level) {
    constexpr const char* columns[] = {"expThree", "expFour", "expFive", "expSix"};
    return designTable("data_petlevel_petlevel")
        .find(level)[columns[std::clamp(pet["star"].toInt(), 3, 6) - 3]]
        .toLong();
}

// The same lock value goes to every listed pet. isInUse regards 1 as locked, and that is what
// keeps a pet from being sold.
Json setLocked(Account& account, const Json& parameters) {
    for (const Json& id : splitIds(parameters["cids"]))
        account.changeItem(bag, id, {{"lock", parameters["lock"].toInt()}});
    return Json::object({{"0", ""}});
}

Json sellPets(Account& account, const Json& parameters) {
    long long silver = 0;
    for (const Json& id : splitIds(parameters["cids"])) {
        const Json pet = petWithId(account, id);
        const long long price = petRow(pet)["price"].toLong();
        // A price of 0 in the design table marks a pet that cannot be sold, just like one that has
        // a position or is locked.
        if (isInUse(pet) || price == 0) throw RequestRefused{ErrorCode::InvalidParameters, "this pet cannot be sold"};
        silver += price;
        account.removeItems(bag, id);
    }
    // The silver is summed in the loop and credited once, so "show" is the gain of the whole sale
    // and "silver" the new balance.
    account["silver"] += silver;
    return Json::object({{"0", ""}, {"show", silver}, {"silver", account["silver"]}});
}

// Feeds a pet, or only previews the result.
Json feedPet(Account& account, const Json& parameters) {
    const Json pet = petWithId(account, parameters["petId"]);
    const int count = parameters["count"].toInt(), before = pet["level"].toInt();
    // A pet can outgrow neither its own maximum nor its player: with a maximum of 100 and a player
    // at level 37, feeding stops at 37.
    const int top = std::min(petRow(pet)["maxLevel"].toInt(), account["level"].toInt());
    const long long gained = (long long)count * experiencePerFood;
    // These limits hold for previews too. A count of 0 passes here, so a preview without food
    // works, while real feeding refuses it below.
    if (count < 0 || count > maxFoodsAtOnce || count > account.itemCount(petFoodId))
        throw RequestRefused{ErrorCode::InvalidParameters, "there is too little food"};
    int level = before;
    long long experience = pet["curExp"].toLong() + gained;
    // Experience counts from the start of the current level, so each step subtracts what that
    // level needed. With needs of 8000 and 9000, 10000 experience raises the pet one level and
    // leaves 2000.
    for (; level < top && experience >= neededExperience(pet, level); ++level)
        experience -= neededExperience(pet, level);
    // Below the top level the loop has already left less than this, so the cap matters at the top,
    // where surplus experience is cut to one full bar.
    experience = std::min(experience, neededExperience(pet, level));
    // Computed on a copy, so `pet` keeps the old values for the comparison in the reply.
    const Json after = petWithDerivedValues(pet.with({{"level", level}, {"curExp", experience}}));
    const bool done = parameters["op"].toInt() != previewOperation;
    if (done) {
        if (count == 0) throw RequestRefused{};
        if (before >= top) throw RequestRefused{ErrorCode::InvalidParameters, "the pet has reached the player's level"};
        account.pay("silver", gained);
        account.takeItems(petFoodId, count);
        changeLineUp(account, [&] { account.changeItem(bag, pet["_id"], {{"level", level}, {"curExp", experience}}); });
    }
    // A preview shows the old values with the gain and the cost beside them. After real feeding
    // the new values are in "base", so gain and cost are zero. The food count is read last and
    // already lacks what was eaten.
    return Json::object({{"0", ""},
                         {"base", done ? after["base"] : pet["base"]},
                         {"add", done ? baseDifference(after, after) : baseDifference(after, pet)},
                         {"cost", done ? 0 : gained},
                         {"curLv", before},
                         {"lv", level},
                         {"curExp", done ? experience : pet["curExp"].toLong()},
                         {"exp", done ? experience : gained},
                         {"star", pet["star"]},
                         {"itemCount", account.itemCount(petFoodId)},
                         {"baseRate", done ? after["baseRate"] : pet["baseRate"]}});
}

// The cost of a skill's next level, in hero essence ("item1") or silver ("item2").
long long skillCost(const Json& skill, const char* kind, long long level) {
    // The first coefficient goes with the square of the level, the second with the level itself.
    // With 2 and 50, the step from level 3 costs 9 * 2 + 3 * 50 = 168.
    return level * level * skill[kind][0].toLong() + level * skill[kind][1].toLong();
}

Json heroEssenceReply(const Account& account) {
    return Json::object({{"0", ""}, {"sklItemId", heroEssenceItem}, {"sklSize", account.itemCount(heroEssenceItem)}});
}

Json teachSkill(Account& account, const Json& parameters) {
    const Json pet = petWithId(account, parameters["id"]),
               skill = designTable("data_petskill_petskill").find(parameters["sklId"]);
    // The two lists run in parallel: the place of a skill in "skills" is the place of its level in
    // "skillLevels".
    const Json known = pet["skills"], learnt = pet["skillLevels"];
    std::vector<Json> levels(learnt.begin(), learnt.end());
    std::size_t place = 0;
    while (place < known.listSize() && known[std::ptrdiff_t(place)].toInt() != parameters["sklId"].toInt()) ++place;
    if (place == known.listSize())
        throw RequestRefused{ErrorCode::InvalidParameters, "the pet does not have this skill"};
    // A reference into `levels`, so raising it below changes the list that is stored. The old
    // level is copied to `now` first, because the costs depend on it.
    Json& level = levels.at(place);
    const long long now = level.toLong();
    const Json gates = skill["levels"];
    // The pet's level needed for this step. Skill levels beyond the end of the list use its last
    // entry: with 10 entries, level 3 reads entry 3 and level 15 reads entry 9.
    const int needed = gates[std::min<std::ptrdiff_t>(now, std::ptrdiff_t(gates.listSize()) - 1)].toInt();
    if (now >= maxSkillLevel || pet["level"].toInt() < needed)
        throw RequestRefused{ErrorCode::InvalidParameters, "the skill or the pet has no higher level"};
    // Essence is checked before the silver is paid, so a lack of it is refused with its own error
    // code while nothing has been taken.
    if (account.itemCount(heroEssenceItem) < skillCost(skill, "item1", now))
        throw RequestRefused{ErrorCode::NotEnoughSkillMaterials};
    account.pay("silver", skillCost(skill, "item2", now));
    account.takeItems(heroEssenceItem, skillCost(skill, "item1", now));
    level = now + 1;
    changeLineUp(account, [&] { account.changeItem(bag, pet["_id"], {{"skillLevels", levels}}); });
    return Json::object({{"0", ""},
                         {"errCode", 0},
                         {"silver", account["silver"]},
                         {"pet", Json::object({{"_id", pet["_id"]}, {"skillLevels", levels}})}});
}

// The materials for the step from a rank to the next, by their place on the page.
std::vector<std::pair<const char*, Json>> rankMaterialsOf(const Json& pet, int rank) {
    const Json row = petRow(pet);
    std::vector<std::pair<const char*, Json>> all;
    // Each column is a list indexed by the present rank. An item number of 0 means that this place
    // stays empty. Place "4" is for other pets that are used up.
    for (const char* which : {"1", "2", "3"})
        if (const int item = row[std::string("item") + which][rank].toInt())
            all.emplace_back(which, itemRecord(item, row[std::string("number") + which][rank].toLong()));
    if (const int kind = row["card"][rank].toInt())
        all.emplace_back("4", itemRecord(ItemKind::Pet, kind, row["number"][rank].toLong()));
    return all;
}

// Pairs each needed material with the number the account has. Pets are counted with the same
// usableItems call that raiseRank later takes them from, so the check and the removal agree.
std::vector<Json::Entry> availableMaterials(const Account& account, const Json& pet) {
    std::vector<Json::Entry> all;
    for (const auto& [place, one] : rankMaterialsOf(pet, pet["cls"].toInt())) {
        const int id = one["id"].toInt();
        const bool isPet = one["t"].toInt() == int(ItemKind::Pet);
        const long long there =
            isPet ? std::ssize(usableItems(account, ItemKind::Pet, id, pet["_id"])) : account.itemCount(id);
        all.push_back(
            {place, Json::object({{"id", id}, {"type", one["t"]}, {"number", one["n"]}, {"currentNumber", there}})});
    }
    return all;
}

Json raiseRank(Account& account, const Json& parameters) {
    const Json pet = petWithId(account, parameters["id"]), row = petRow(pet);
    const int rank = pet["cls"].toInt();
    // "evoLimit" has one entry per step: with 5 entries, ranks 0 to 4 can be raised and rank 5 is
    // the last. Columns are not read at `rank` once this is true.
    const bool last = rank >= int(row["evoLimit"].listSize());
    const Json after = petWithDerivedValues(pet.with({{"cls", rank + 1}}));
    // The preview comes before the checks of level and materials, so the page can show what is
    // still lacking.
    if (parameters["op"].toInt() == previewOperation)
        return Json::object({{"0", ""},
                             {"showType", int(last)},
                             {"add", last ? baseDifference(pet, pet) : baseDifference(after, pet)},
                             {"costSilver", last ? Json(0) : row["silver"][rank]},
                             {"itemAry", last ? Json::object({}) : Json::object(availableMaterials(account, pet))}});
    if (last) throw RequestRefused{ErrorCode::PetAtMaxRank};
    if (pet["level"].toInt() < row["evoLimit"][rank].toInt())
        throw RequestRefused{ErrorCode::InvalidParameters, "the pet's level is too low"};
    std::vector<Json> used;
    const std::vector<Json::Entry> materials = availableMaterials(account, pet);
    // Every material is checked before the first payment, so a shortage of the last one does not
    // cost the others.
    for (const auto& [place, one] : materials)
        if (one["currentNumber"].toLong() < one["number"].toLong())
            throw RequestRefused{ErrorCode::NotEnoughRankMaterials};
    account.pay("silver", row["silver"][rank].toLong());
    for (const auto& [place, one] : materials) {
        if (ItemKind(one["type"].toInt()) != ItemKind::Pet) {
            account.takeItems(one["id"].toInt(), one["number"].toLong());
            continue;
        }
        used = usableItems(account, ItemKind::Pet, one["id"].toInt(), pet["_id"]);
        // Keeps as many pets as the step needs. The check above ensures that the list is long
        // enough; otherwise this would add empty entries.
        used.resize(std::size_t(one["number"].toInt()));
        account.removeItems(bag, used);
    }
    changeLineUp(account, [&] { account.changeItem(bag, pet["_id"], {{"cls", rank + 1}}); });
    // `pet` is still the state before the change, so the pet is looked up again for the reply.
    return Json::object({{"0", ""}, {"curPet", petWithId(account, pet["_id"])}, {"removePetId", used}});
}

}  // namespace

Json petWithDerivedValues(const Json& pet) {
    const Json row = petRow(pet);
    const int rank = pet["cls"].toInt(), level = pet["level"].toInt(1);
    std::vector<Json> rate, added, sums, skills, levels;
    for (int i = 0; i < 4; ++i) {
        // Growth counts from level 1. A base of 100 with 5 per level is 150 at level 11, and 20
        // per rank at rank 2 makes the sum 190.
        rate.push_back(row["base"][i].toDouble() + row["levelAdd"][i].toDouble() * (level - 1));
        added.push_back(row["evoluteAdd"][i].toDouble() * rank);
        sums.push_back(rate.back().toDouble() + added.back().toDouble());
    }
    for (int i = 0; i < int(row["skills"].listSize()); ++i) {
        // Skips empty places and skills whose rank has not been reached.
        if (row["skills"][i].toInt() == 0 || rank < row["skillAdd"][i].toInt()) continue;
        // The index is the number of skills unlocked so far, not `i`, so the level has to be
        // pushed before the skill. If places 0 and 2 are unlocked, their levels are entries 0 and
        // 1. A newly unlocked skill starts at 1.
        levels.push_back(std::max(pet["skillLevels"][std::ptrdiff_t(skills.size())].toInt(), 1));
        skills.push_back(row["skills"][i]);
    }
    return pet.with({{"baseRate", rate},
                     {"addBaseRate", added},
                     {"base", sums},
                     {"skills", skills},
                     {"skillLevels", levels},
                     {"fateState", int(pet["cid"].toInt() > 0 && isAmong(row["fatePerson"], pet["cid"]))}});
}

// The tables of pets have shares in percent, bonuses in ten thousandths.
Bonuses petBonuses(const Json& pet) {
    const Json row = petRow(pet), grown = petWithDerivedValues(pet);
    Bonuses all;
    const auto add = [&all](const Json& property, double value) {
        // Type 2 marks a share: 12.5 percent becomes 1250, other values stay as they are.
        const bool isShare = designTable("data_item_nature").find(property)["type"].toInt() == 2;
        all.emplace_back(property.toInt(), isShare ? value * 100 : value);
    };
    // The four base values are the properties 21 to 24, in this order.
    for (int i = 0; i < 4; ++i) add(21 + i, grown["base"][i].toDouble());
    for (int i = 0; i < int(grown["skills"].listSize()); ++i) {
        const Json skill = designTable("data_petskill_petskill").find(grown["skills"][i]);
        add(skill["type"], skill["base"].toDouble() + (grown["skillLevels"][i].toInt() - 1) * skill["add"].toDouble());
    }
    const int rank = pet["cls"].toInt();
    if (grown["fateState"].toInt() == 1)
        for (const Json& property : row["fateType"])
            add(property, row["fateBase"].toDouble() + (rank > 0 ? row["fateAdd"][rank - 1].toDouble() : 0));
    return all;
}

std::vector<Json> petTrainingCosts(const Json& pet) {
    constexpr const char* columns[] = {"expThreeGather", "expFourGather", "expFiveGather", "expSixGather"};
    const Json row = petRow(pet), grown = petWithDerivedValues(pet);
    // The table's total for the level plus the experience within it. 240000 and 15000 make 255000
    // silver and, as the division rounds down, 25 units of food.
    const long long eaten =
        pet["curExp"].toLong() + designTable("data_petlevel_petlevel")
                                     .find(pet["level"])[columns[std::clamp(row["star"].toInt(), 3, 6) - 3]]
                                     .toLong();
    std::vector<Json> all = {itemRecord(Currency::Silver, eaten), itemRecord(petFoodId, eaten / experiencePerFood)};
    for (int rank = 0; rank < pet["cls"].toInt(); ++rank) {
        all.push_back(itemRecord(Currency::Silver, row["silver"][rank].toLong()));
        for (const auto& [place, one] : rankMaterialsOf(pet, rank)) all.push_back(one);
    }
    for (int i = 0; i < int(grown["skills"].listSize()); ++i) {
        const Json skill = designTable("data_petskill_petskill").find(grown["skills"][i]);
        // Counts the steps already taken: a skill at level 4 has cost the steps from 1, 2 and 3,
        // and one at level 1 nothing.
        for (int level = 1; level < grown["skillLevels"][i].toInt(); ++level) {
            all.push_back(itemRecord(Currency::Silver, skillCost(skill, "item2", level)));
            all.push_back(itemRecord(Currency::HeroEssence, skillCost(skill, "item1", level)));
        }
    }
    return all;
}

// "pet.clsItemInfo" reports the essence for skills; the materials for a rank come from the preview
// of "pet.clsUp".
const HandlerRegistration petsHandlers = {{"pet.lock", setLocked},      {"pet.sell", sellPets},
                                          {"pet.lvUp", feedPet},        {"pet.clsItemInfo", heroEssenceReply},
                                          {"pet.upPetSkl", teachSkill}, {"pet.clsUp", raiseRank}};
