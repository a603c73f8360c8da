/*
 * Turns boss data into the contents of two popups: a server's damage list becomes ranking entries,
 * and a prize table becomes groups of rewards scaled by a level. Both functions only read their
 * input and keep no state between calls.
 */
#include "game/Boss/BossBoxes.h"

#include "data/Tables.h"
#include "data/Texts.h"

List<RankingPopup::Entry> damageRankingFrom(const Json& list) {
    List<RankingPopup::Entry> places;
    for (const Json& one : list) {
        const std::string account = one["acc"].toString();
        // An entry for nobody loses its name and account id, but its rank, guild, level and facts
        // are still filled in.
        const bool nobody = account.empty() || account == "##";
        const int rank = one["rank"].toInt();
        RichString facts = rank == 0
                               ? RichString(tr("@BossKiller"))
                               : RichString{tr("@BossDamage") + " ", {one["hurt"].toString("0"), paletteColor("bad")}};
        places.push_back({.position = rank,
                          .name = nobody ? tr("@NotHave") : one["name"].toString(),
                          .guildName = one["faction"].toString(),
                          .level = one["lv"].toInt(),
                          .details = std::move(facts),
                          .accountId = nobody ? "" : account});
    }
    return places;
}

PrizesPopup::Options bossPrizeOptions(std::string heading, const std::string& name, int level) {
    constexpr int silver = 2;
    PrizesPopup::Options prizes{.heading = std::move(heading)};
    for (const Json& row : table(name).rows()) {
        // Reading a column that a table lacks is reported as an error, so the code searches the row's entries.
        const auto entries = row.entries();
        // A table either has fix and ratio columns, which give every count, or plain counts, of
        // which only silver is scaled.
        const bool grows = std::ranges::any_of(entries, [](const auto& one) { return one.key.toString() == "fix"; });
        List<ItemStack> rewards = itemStacksInRow(row, {"type", "itemid", "num"});
        // With fix 100, ratio 20 and level 30 the count is 100 + 20 * 30 = 700. In a table without
        // fix, 500 silver becomes 15000 at level 30 and stays 500 at level 0.
        for (std::size_t i = 0; i < rewards.size(); ++i) {
            const auto at = std::ptrdiff_t(i);
            if (grows)
                rewards[i].count = row["fix"][at].toLong() + row["ratio"][at].toLong() * level;
            else if (rewards[i].id == silver && level > 0)
                rewards[i].count *= level;
        }
        prizes.groups.push_back({row["title"].toString(), std::move(rewards)});
    }
    return prizes;
}
