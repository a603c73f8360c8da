#include "game/Boss/BossBoxes.h"

#include "data/Tables.h"
#include "data/Texts.h"

List<RankingBox::Place> damageRanks(const Value& list) {
    List<RankingBox::Place> places;
    for (const Value& one : list) {
        const std::string account = one["acc"].toString();
        const bool nobody = account.empty() || account == "##";
        const int rank = one["rank"].toInt();
        Words facts = rank == 0 ? Words(tr("@BossKiller"))
                                : Words{tr("@BossDamage") + " ", {one["hurt"].toString("0"), palette("bad")}};
        places.push_back({.rank = rank,
                          .name = nobody ? tr("@NotHave") : one["name"].toString(),
                          .guild = one["faction"].toString(),
                          .level = one["lv"].toInt(),
                          .facts = std::move(facts),
                          .account = nobody ? "" : account});
    }
    return places;
}

PrizesBox::Options bossPrizes(std::string heading, const std::string& name, int level) {
    constexpr int silver = 2;
    PrizesBox::Options prizes{.heading = std::move(heading)};
    for (const Value& row : table(name).rows()) {
        // Looked for among the entries: a table reports a question for a column that it does not have.
        const auto entries = row.entries();
        const bool grows = std::ranges::any_of(entries, [](const auto& one) { return one.key.toString() == "fix"; });
        List<Reward> rewards = rewardsOf(row, {"type", "itemid", "num"});
        for (std::size_t i = 0; i < rewards.size(); ++i) {
            const auto at = std::ptrdiff_t(i);
            if (grows)
                rewards[i].count = row["fix"][at].toLong() + row["ratio"][at].toLong() * level;
            else if (rewards[i].id == silver && level > 0)
                rewards[i].count *= level;
        }
        prizes.places.push_back({row["title"].toString(), std::move(rewards)});
    }
    return prizes;
}
