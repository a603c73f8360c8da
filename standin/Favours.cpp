/*
 * Lets the player raise the favour of heroes with gifts and turns the levels into bonuses. Level
 * and experience are stored per card under `favours`, and only heroes who have received gifts have
 * an entry. giveGifts uses up gifts one by one, adds their worth and carries surplus experience
 * into the next level. From the stored levels favourBonuses gives what a single hero gains, while
 * energyBonusFromFavour uses the sum over all heroes.
 */
#include "standin/Favours.h"

#include <algorithm>

#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"

// Heroes become fond of the player through gifts.
namespace {

// The value of `multi` that gives one piece of `itemId`. With other values all gifts in the bag
// are used.
constexpr int singleGift = 2;

int maxFavourLevel() {
    return maxLevelOf(LevelLimit::Favour);
}

// Null for a card that cannot receive gifts, which giveGifts uses to refuse it.
Json favourRow(int card) {
    return designTable("data_star_star").firstWhere([=](const Json& row) { return row["card"].toInt() == card; });
}

// The experience that leads from `level` to the next. A hero of five stars at level 2 reads row 3,
// column 1. The columns start at four stars, so fewer would give a negative index, and the level
// must be below the maximum, which callers check first.
long long neededExperience(int card, int level) {
    const int stars = designTable("data_card_card").find(card)["star"][0].toInt();
    return designTable("data_mingjiang_mingjiang").find(level + 1)["arr_exp"][stars - 4].toLong();
}

Json favourOf(const Account& account, int card) {
    const Json known = account["favours"][std::to_string(card)];
    return Json::object({{"resId", card}, {"level", known["level"].toInt()}, {"curExp", known["curExp"].toLong()}});
}

// Items without a price are no gifts even if they lie in that bag, since the price is the
// experience a gift gives.
bool isGift(const Json& thing) {
    const Json item = designTable("data_item_item").find(thing["itemId"]);
    return BagKind(item["bag"].toInt()) == BagKind::Gift && item["price"].toInt() > 0;
}

std::vector<Json> giftRecords(const Account& account) {
    std::vector<Json> all;
    for (const Json& item : account.itemsIn(BagKind::Gift))
        if (isGift(item)) all.push_back(Json::object({{"resId", item["itemId"]}, {"num", item["itemCnt"]}}));
    return all;
}

// The sum of the levels of all heroes.
int favourTotal(const Account& account) {
    int total = 0;
    for (const auto& [card, favour] : account["favours"].entries()) total += favour["level"].toInt();
    return total;
}

Json listHeroes(const Account& account) {
    std::vector<Json> heroes;
    for (const Json& row : designTable("data_star_star").rows())
        heroes.push_back(favourOf(account, row["card"].toInt()));
    // Selects the hero with the highest favour. Among equals the line-up comes first, because its bonuses count at
    // once.
    const std::vector<Json> team = lineUpReply(account);
    const auto fights = [&](const Json& card) {
        return std::ranges::any_of(team, [&](const Json& one) { return one["resId"].toInt() == card.toInt(); });
    };
    // Compares levels first and then whether the hero is in the line-up. If both are equal, the
    // earlier row of the table wins.
    const auto first = std::ranges::max_element(
        heroes, {}, [&](const Json& one) { return std::pair(one["level"].toInt(), fights(one["resId"])); });
    return Json::object(
        {{"0", ""}, {"1", heroes}, {"2", giftRecords(account)}, {"3", (*first)["resId"]}, {"4", favourTotal(account)}});
}

Json giveGifts(Account& account, const Json& parameters) {
    const int card = parameters["cardId"].toInt();
    Json favour = favourOf(account, card);
    if (favourRow(card).isNull() || favour["level"].toInt() >= maxFavourLevel()) throw RequestRefused{};
    std::vector<int> gifts;
    if (parameters["multi"].toInt() == singleGift)
        gifts.push_back(parameters["itemId"].toInt());
    else
        for (const Json& gift : giftRecords(account))
            gifts.insert(gifts.end(), std::size_t(gift["num"].toLong()), gift["resId"].toInt());
    if (gifts.empty()) throw RequestRefused{ErrorCode::NoGiftsToGive};

    int level = favour["level"].toInt(), critical = 0, given = 0;
    long long experience = favour["curExp"].toLong(), gained = 0;
    double luck = account["favourLuck"].toDouble();
    for (const int gift : gifts) {
        if (level >= maxFavourLevel()) break;  // The player keeps the remaining gifts.
        // The id of a single gift comes from the request, so it is checked before anything is
        // taken.
        if (!isGift(Json::object({{"itemId", gift}}))) throw RequestRefused{};
        account.takeItems(gift, 1);
        ++given;
        const long long needed = neededExperience(card, level),
                        worth = designTable("data_item_item").find(gift)["price"].toLong();
        // The chance grows with the progress in the level and shrinks with higher levels. As
        // experience is below what is needed, a step stays below 1, and so does what remains after
        // a lucky gift. At level 0 with 100 needed and gifts worth 30, the first adds 0.5, the
        // second 0.65; that makes 1.15, so the second is lucky and 0.15 remains.
        luck += (1 + double(experience) / double(needed)) / (level + 2);
        const bool lucky = luck >= 1;  // The chance adds up until it is certain, so that it comes as often as promised.
        // A lucky gift fills up the level but is never worth less than usual: in the example it
        // gives 70 instead of 30.
        const long long won = lucky ? std::max(worth, needed - experience) : worth;
        if (lucky) luck -= 1, ++critical;
        gained += won;
        experience += won;
        // One gift can raise several levels. The maximum is tested first, as there is no further
        // row to read beyond it.
        for (; level < maxFavourLevel() && experience >= neededExperience(card, level); ++level)
            experience -= neededExperience(card, level);
    }
    account["favourLuck"] = luck;
    account.recordDeed("favour", given);
    // At the maximum the surplus is dropped, though `gained` still includes it.
    const Json now = Json::object({{"level", level}, {"curExp", level < maxFavourLevel() ? experience : 0}});
    // The new level changes what favourBonuses returns, so it is stored as a change of the
    // line-up.
    changeLineUp(account, [&] { account["favours"] = account["favours"].with({{std::to_string(card), now}}); });
    return Json::object({{"0", ""},
                         {"1", now.with({{"addExp", gained}})},
                         {"2", Json::array({critical, given})},
                         {"3", favourTotal(account)},
                         {"4", giftRecords(account)}});
}

}  // namespace

std::vector<std::pair<int, double>> favourBonuses(const Account& account, int heroId) {
    const int level = favourOf(account, heroId)["level"].toInt();
    std::vector<std::pair<int, double>> all;
    if (level == 0) return all;
    const Json row = favourRow(heroId);
    // Each level reached adds one pair of nature and amount, from the start of the row. The
    // smaller bound keeps the loop inside the list when the level exceeds its length.
    for (int i = 0; i < std::min(level, int(row["arr_nature"].listSize())); ++i)
        all.push_back({row["arr_nature"][i].toInt(), row["arr_num"][i].toDouble()});
    return all;
}

int energyBonusFromFavour(const Account& account) {
    const int total = favourTotal(account);
    int more = 0;
    for (const Json& feat : designTable("data_starachieve_starachieve").rows())
        if (feat["good"].toInt() <= total) more += feat["naili"].toInt();
    return more;
}

const StoredNamesRegistration favoursStoredNames = {"favours", "favourLuck"};
const HandlerRegistration favoursHandlers = {{"road.list", listHeroes}, {"road.use", giveGifts}};
