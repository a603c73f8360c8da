/*
 * Answers requests for listing, extending, using and selling what lies in a player's bags. Each
 * handler registered at the end gets the account and the request's parameters and returns an
 * object with numbered fields. Using an item takes the longest path: checks come first, then the
 * gains are worked out from a file's reply, the design tables or weighted draws, and after that
 * the item is taken and the gains are added. Kinds, prices and contents come from the tables,
 * while counts, levels and stars come from the account.
 */
#include "data/BagItem.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/Draws.h"
#include "standin/Equipment.h"
#include "standin/LineUp.h"
#include "standin/Meridians.h"
#include "standin/Opponents.h"
#include "standin/RandomDraw.h"
#include "standin/Rewards.h"
#include "standin/Tokens.h"

// The bags: listing, using and selling items, and extending bags.
namespace {

constexpr const char* items = "data_item_item";
// Values of the column `effecttype`.
constexpr int renameEffect = 8, choiceEffect = 9, preciousChoiceEffect = 10;
constexpr int starsPerPill = 10;

// An item whose use yields no items but has an effect.
struct Token {
    int item;
    // Gets the whole number used at once, so the function itself must multiply: three of item 57
    // give 10 * 3 = 30 stars.
    void (*use)(Account& account, long long number);
    // Whether using several at once would have no more effect than using one.
    bool isUsedSingly = false;
    // Whether it would have an effect now; null if it always has.
    bool (*isNeeded)(const Account& account) = nullptr;
};
constexpr Token tokens[] = {
    {57, [](Account& account, long long number) { addMeridianStars(account, starsPerPill * number); }},
    {58, [](Account& account, long long) { resetMeridians(account); }, true, hasOpenMeridians},
    {184, addEliteTries},
    {186, addTowerRestarts},
    {192, startDoubleExperience},
    {4016, restoreStageTries, false, hasUsedStageTries}};

bool hasNoEffectNow(const Account& account, const Json& item) {
    // The search compares the member `item` alone. An item outside the table, or one without
    // `isNeeded`, counts as having an effect and is not marked idle.
    const auto token = std::ranges::find(tokens, item["itemId"].toInt(), &Token::item);
    return token != std::end(tokens) && token->isNeeded && !token->isNeeded(account);
}

// Adds the values that follow from tables and from the item's growth.
Json itemForReply(const Account& account, BagKind bag, const Json& item) {
    if (bag == BagKind::Hero)
        return item.with({{"base", heroPageValues(account, item)}, {"relation", activeFates(account, item)}});
    if (bag == BagKind::Prop && hasNoEffectNow(account, item)) return item.with({{"idle", 1}});
    return bag == BagKind::Equipment ? item.with({{"base", pieceValues(item)}}) : item;
}

std::vector<Json> itemsForReply(const Account& account, BagKind bag) {
    std::vector<Json> things;
    for (const Json& item : account.itemsIn(bag)) things.push_back(itemForReply(account, bag, item));
    // The stable form keeps the account's order within both groups.
    if (bag == BagKind::Prop)  // Usable items come before those that are needed elsewhere.
        std::ranges::stable_partition(things, [](const Json& item) {
            return designTable(items).find(item["itemId"])["type"].toInt() == int(ItemKind::Prop);
        });
    return things;
}

Json listItems(const Account& account, const Json& parameters) {
    const auto bag = BagKind(parameters["t"].toInt());
    const Json room = account.capacityReply(bag);
    const std::vector<Json> things = itemsForReply(account, bag);
    return Json::object({{"0", ""},
                         {"1", things},
                         {"2", things.size()},
                         {"3", room["places"]},
                         {"4", room["cost"]},
                         {"5", room["more"]},
                         {"7", bag == BagKind::Spirit ? account["spareSpirits"].toLong() : 0}});
}

Json buyCapacity(Account& account, const Json& parameters) {
    const auto bag = BagKind(parameters["type"].toInt());
    // Price and size of this extension are read before the bag grows. The reply reads them again
    // afterwards, so it shows what the next extension costs.
    account.pay("gold", account.capacityReply(bag)["cost"].toLong());
    account.extendBag(bag, account.capacityReply(bag)["more"].toInt(), 10);
    const Json next = account.capacityReply(bag);
    return Json::object(
        {{"0", ""}, {"1", next["places"]}, {"3", account["gold"]}, {"4", next["cost"]}, {"5", next["more"]}});
}

std::vector<Json> multiplied(const Json& rewards, long long number) {
    std::vector<Json> all;
    // A reward without a number counts as one: used five times, it becomes 5, and a reward of 3
    // becomes 15.
    for (const Json& reward : rewards) all.push_back(reward.with({{"n", reward["n"].toLong(1) * number}}));
    return all;
}

// Opens several boxes at once and adds up their contents. On average they are worth the price in the shop.
Json drawRewards(Account& account, const std::vector<Json>& lots, long long draws) {
    // One counter for each lot, so that a lot drawn several times appears once in the reply with
    // its total.
    std::vector<long long> often(lots.size());
    // The subtraction turns the drawn lot into its index. It needs `drawWeighted` to return a
    // reference into `lots` itself; a copy would give a meaningless distance.
    for (long long i = 0; i < draws; ++i) ++often[std::size_t(&drawWeighted(account, lots) - lots.data())];
    std::vector<Json> all;
    for (std::size_t i = 0; i < lots.size(); ++i)
        if (often[i] > 0) all.push_back(itemRecordFromRow(lots[i], often[i]));
    return all;
}

// The item that the player has chosen from a box.
Json chosenItem(const Json& box, const Json& chosenId) {
    // The three columns are parallel lists: kind, id and number of a choice stand at the same
    // index.
    for (int i = 0; i < int(box["para2"].listSize()); ++i)
        if (box["para2"][i].toInt() == chosenId.toInt())
            return Json::array({itemRecord(box["para1"][i], box["para2"][i], box["para3"][i].toLong())});
    throw RequestRefused{ErrorCode::InvalidParameters, "the box does not contain this item"};
}

// The contents of one item for which no file has a reply. Other tokens and keys are used where they are needed.
Json contentsOf(const Json& item, const Json& chosenId) {
    if (const int effect = item["effecttype"].toInt(); effect == choiceEffect || effect == preciousChoiceEffect)
        return chosenItem(item, chosenId);
    // An empty list, unlike the refusal below, lets `useItem` go on and call the token's own
    // function.
    if (std::ranges::find(tokens, item["id"].toInt(), &Token::item) != std::end(tokens)) return Json::array({});
    std::vector<Json> gains = rewardsFromRow(designTable("data_uses").find(item["id"]), rewardColumns);
    for (int i = 0; ItemKind(item["type"].toInt()) == ItemKind::Gift && i < int(item["para2"].listSize()); ++i)
        gains.push_back(itemRecord(item["para1"][i], item["para2"][i], item["para3"][i].toLong()));
    // `useItem` asks for the contents before it takes anything, so a refused item stays in the
    // bag.
    if (gains.empty()) throw RequestRefused{"此物到用时自会取出，不必在此使用"};
    return gains;
}

bool isFragment(const Json& item) {
    using enum ItemKind;
    constexpr ItemKind parts[] = {Soul, EquipmentFragment, PetFragment, TalentManualFragment, SkillManualFragment};
    return std::ranges::find(parts, ItemKind(item["type"].toInt())) != std::end(parts);
}

// Combines fragments into a whole item if there is a free slot. Costumes exist once for each of the player's figures.
Json combineFragments(Account& account, const Json& part, long long number) {
    // For a fragment, `para2` is the kind of the whole item, `para3` its id and `para1` the number
    // of parts needed.
    const auto kind = ItemKind(part["para2"].toInt());
    // The figure's number is added to the id: with 500 in `para3` and figure 2, the costume is
    // 502. Other kinds add 0.
    const int forWhom = kind == ItemKind::Costume ? account["resId"].toInt(1) : 0;
    const Json whole = itemRecord(int(kind), part["para3"].toInt() + forWhom, 1);
    // Full bags are reported before any fragment is taken, so the player keeps the parts.
    if (const std::vector<Json> full = account.fullBagsFor(whole); !full.empty())
        return Json::object({{"0", ""}, {"3", true}, {"4", full}, {"5", false}});
    if (number < part["para1"].toLong()) throw RequestRefused{ErrorCode::NotEnoughItems};
    account.takeItems(part["id"].toInt(), number);
    account.addRewards(whole);
    return Json::object({{"0", ""}, {"3", false}, {"4", Json::array({})}, {"5", false}});
}

// Field 5 is the one by which `useItem` recognises such a reply and passes it on.
// `combineFragments` reports full bags in fields 3 and 4 instead.
Json fullBagsForContents(const Json& bags) {
    return Json::object({{"0", ""}, {"5", true}, {"6", bags}});
}
// The parameter `name` has two meanings: the new name for a renaming item, and the id of the
// chosen content for a choice box. Everything that can refuse by a throw in this function stands
// before the first change to the account.
Json useItem(Account& account, const Json& parameters, const Json& fileReply) {
    if (fileReply["5"].toBool() || !fileReply["0"].toString().empty())
        return fileReply;  // The file replies with full bags or a refusal.
    const int id = parameters["id"].toInt();
    // A missing number means one, and zero or less is raised to one. A negative number would
    // otherwise pass the count check below.
    const long long number = std::max(parameters["num"].toLong(1), 1ll);
    const Json item = designTable(items).find(id);
    if (isFragment(item)) return combineFragments(account, item, number);
    if (account.itemCount(id) < number) throw RequestRefused{ErrorCode::NotEnoughItems};
    const auto token = std::ranges::find(tokens, id, &Token::item);
    const bool isRenaming = item["effecttype"].toInt() == renameEffect;
    if (isRenaming) requireFreeName(account, parameters["name"].toString());
    if (token != std::end(tokens) && token->isUsedSingly && number > 1) throw RequestRefused{"此物一次只需使用一个"};
    const std::vector<Json> lots = possibleRewards(std::to_string(id));
    // A file's reply has precedence, then the item's fixed contents, and the draw comes in where
    // lots exist. The first two describe a single use and are multiplied; the draw is repeated for
    // each use instead.
    const Json gains = fileReply.has("0") ? multiplied(fileReply["2"], number)
                       : lots.empty()     ? multiplied(contentsOf(item, parameters["name"]), number)
                                          : drawRewards(account, lots, number);
    account.takeItems(id, number);
    // Items listed in `expend`, such as keys, are used up in the same number as the item itself.
    for (const Json& key : item["expend"]) account.takeItems(key.toInt(), number);
    account.addRewards(gains);
    // Runs before the reply is built, so the lists below already show which tokens have become
    // idle.
    if (token != std::end(tokens)) token->use(account, number);
    if (isRenaming) account["name"] = parameters["name"];
    return Json::object(
        {{"0", ""},
         {"1", Json::array({itemsForReply(account, BagKind::Prop), itemsForReply(account, BagKind::Book),
                            itemsForReply(account, BagKind::Gift)})},
         {"2", gains},
         {"3", account["gold"]},
         {"4", account["silver"]}});
}

Json receiveSilver(Account& account, long long silver) {
    account["silver"] += silver;
    return Json::object({{"0", ""}, {"1", silver}, {"2", account["silver"]}});
}

Json sellItems(Account& account, const Json& parameters) {
    long long silver = 0;
    for (const Json& id : splitIds(parameters["ids"])) {
        const Json item = account.findItem(BagKind::Prop, id);
        // The whole stack is sold: a price of 20 and a count of 3 bring 60. The count has to be
        // read before the stack is removed.
        silver += designTable(items).find(id)["price"].toLong() * item["itemCnt"].toLong();
        account.removeItems(BagKind::Prop, id);
    }
    return receiveSilver(account, silver);
}

// Sums up the price of books. Experience that was fed to a book is paid back at a rate that rises with its quality.
Json sellBooks(Account& account, const Json& parameters) {
    long long silver = 0;
    for (const Json& id : splitIds(parameters["cids"])) {
        const Json book = account.findItem(BagKind::Book, id);
        // A book without stars counts as having one, which keeps the index `star - 1` from
        // becoming negative.
        const int star = std::max(book["star"].toInt(), 1);
        const Json level = designTable("data_kongfu_kongfu").firstWhere([&](const Json& row) {
            return row["strengthenlevel"].toInt() == book["level"].toInt();
        });
        // With 3 stars, 200 in `sumexp` and 20 in `curExp`, the refund is 220 * 5 * 2 = 2200, plus
        // the price. With one star the factor is 0 and the price alone remains. The price is found
        // by `resId`, since the book's own id names the single copy.
        silver += (level["sumexp"][star - 1].toLong() + book["curExp"].toLong()) * 5 * (star - 1) +
                  designTable(items).find(book["resId"])["price"].toLong();
        account.removeItems(BagKind::Book, id);
    }
    return receiveSilver(account, silver);
}

}  // namespace

const HandlerRegistration bagHandlers = {{"packet.list", listItems},
                                         {"packet.extend", buyCapacity},
                                         {"packet.use", {useItem, fullBagsForContents}},
                                         {"packet.sell", sellItems},
                                         {"gong.sell", sellBooks}};
