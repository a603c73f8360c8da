#include "data/HeroCard.h"
#include "data/Tables.h"
#include "standin/Fight.h"
#include "tests/TestGame.h"

TEST(Fight, EveryStageCanBeWonAndLost) {
    const TestGame game;
    for (const Value& stage : table("data_battle_battle").rows()) {
        SCOPED_TRACE(stage["name"].toString());
        const std::vector<Warrior> enemies = enemiesOf(stage["id"].toInt());
        int there = 0;
        for (const Warrior& enemy : enemies)
            if (enemy.card) there += HeroCard(enemy.card, 0).known();
        EXPECT_GE(there, 2);
        EXPECT_EQ(HeroCard(enemies[1].card)["arr_icon"][0].toString(), stage["icon"].toString());
        for (const bool won : {true, false})
            EXPECT_EQ(fought({.seed = stage["id"].toInt() + 1u, .own = {1, 157, 159}, .enemies = enemies},
                             [won](const Fought& fight) { return fight.won == won; })
                          .won,
                      won);
    }
}
