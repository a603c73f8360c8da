/*
 * Reads the design tables to tell when a feature opens for an account and what its VIP level
 * allows.
 */
#include "standin/Opens.h"

#include "standin/Design.h"

namespace {

Value ruleOf(OPENCHECK_TYPE feature) {
    return design("data_open_open").first([=](const Value& row) { return row["system"].toInt() == int(feature); });
}

}  // namespace

bool isOpen(Account& account, OPENCHECK_TYPE feature) {
    const Value rule = ruleOf(feature);
    const bool level = account["level"].toInt() >= rule["level"][0].toInt();
    // Only need_all 2 lets the VIP level stand in for the level; with other values the level alone
    // decides.
    return rule["need_all"].toInt() == 2 ? level || account["vip"].toInt() >= rule["vip"].toInt() : level;
}

Value levelsOf(OPENCHECK_TYPE feature) {
    return ruleOf(feature)["level"];
}

int allowed(Account& account, const char* what) {
    const int vip = account["vip"].toInt();
    return design("data_viplimit_viplimit")
        .first([=](const Value& row) { return row["vip"].toInt() == vip; })[what]
        .toInt();
}
