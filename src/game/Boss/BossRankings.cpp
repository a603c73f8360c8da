/*
 * Converts a server's damage list into ranking entries and a prize table into reward groups for a
 * popup. The functions are independent of each other and hold no state; the caller chooses the
 * table and the level that scales its rewards.
 */
#include "game/Boss/BossRankings.h"

#include "data/Tables.h"
#include "data/Texts.h"

List<RankingPopup::Entry> damageRankingFrom(const Json& list) {
    List<RankingPopup::Entry> entries;
    for (const Json& record : list) {
        const std::string account = record["acc"].toString();
        // Both an empty account and "##" mean an unfilled position, and both end up as an empty
        // account in the entry, so later code has one case to test.
        const bool isEmpty = account.empty() || account == "##";
        const int rank = record["rank"].toInt();
        RichString details =
            rank == RankingPopup::Entry::bossKillerPosition
                ? RichString(tr("@BossKiller"))
                : RichString{tr("@BossDamage") + " ", {record["hurt"].toString("0"), paletteColor("bad")}};
        entries.push_back({.position = rank,
                           .name = isEmpty ? tr("@NotHave") : record["name"].toString(),
                           .guildName = record["faction"].toString(),
                           .level = record["lv"].toInt(),
                           .details = std::move(details),
                           .account = isEmpty ? "" : account});
    }
    return entries;
}

PrizesPopup::Options bossPrizeOptions(std::string heading, const std::string& tableName, int playerOrBossLevel) {
    constexpr int silverId = 2;
    PrizesPopup::Options prizes{.heading = std::move(heading)};
    for (const Json& row : table(tableName).rows()) {
        // Reading a column that a table lacks is reported as an error, so the code searches the row's entries.
        const auto entries = row.entries();
        // The test is made for each row, and its result picks the formula for all rewards of that
        // row.
        const bool growsWithLevel =
            std::ranges::any_of(entries, [](const auto& one) { return one.key.toString() == "fix"; });
        List<ItemStack> rewards = itemStacksInRow(row, {"type", "itemid", "num"});
        // Reward i takes entry i of fix and ratio, so the rewards must not be filtered or sorted
        // before this loop. With fix 50, ratio 5 and level 10, the count becomes 50 + 50 = 100.
        // The level check on the silver branch keeps level 0 from wiping out the amount.
        for (std::size_t i = 0; i < rewards.size(); ++i) {
            const auto index = std::ptrdiff_t(i);
            if (growsWithLevel)
                rewards[i].count = row["fix"][index].toLong() + row["ratio"][index].toLong() * playerOrBossLevel;
            else if (rewards[i].id == silverId && playerOrBossLevel > 0)
                rewards[i].count *= playerOrBossLevel;
        }
        prizes.groups.push_back({row["title"].toString(), std::move(rewards)});
    }
    return prizes;
}
