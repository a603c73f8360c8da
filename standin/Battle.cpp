#include "standin/Account.h"
#include "standin/Design.h"

// What a won fight brings. How it went is told by its file.
namespace {

Value fightStage(Account& account, const Value& asked, const Value& told) {
    const Value steps = told["2"][0]["d"];
    const bool won = steps[std::ptrdiff_t(steps.size()) - 1]["win"].toInt() == 1;
    if (won) {
        account.spend("physVal", design("data_battle_battle").find(asked["id"])["power"].toLong());
        account.give(told["3"]);
        account.give(told["4"]);
    }
    return told.with({{"5", account["level"]}, {"6", account["exp"]}});
}

}  // namespace

const Answers modules::Battle = {{"battle.pve", fightStage}};
