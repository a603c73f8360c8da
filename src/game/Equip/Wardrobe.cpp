/*
 * Works out how long a costume may be worn, what its level gives and what the next level costs.
 * The reply to question() stores the number of tassels, which CostumeStep later puts beside the
 * price.
 */
#include "game/Equip/Wardrobe.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "net/requests/LineUp.h"
#include "ui/Countdown.h"

namespace {

constexpr int dearQuality = 5;

Value stepFrom(int level) {
    return table("data_fashionup_fashionup").first([=](const Value& row) {
        return row["strengthenlevel"].toInt() == level;
    });
}

Moment endOf(const Owned& costume) {
    return dateOf(costume.record["lastOverTime"]);
}

}  // namespace

Question Wardrobe::question() const {
    const auto keep = [](const Value& reply) { wardrobe().setTassels(reply[1]); };
    return {request::costumeList, {}, {.keep = keep}};
}

bool lasts(const Owned& costume) {
    // A missing or negative end means that the costume is not lent.
    return costume.record["lastOverTime"].toLong(-1) < 0;
}

bool isOver(const Owned& costume) {
    return !lasts(costume) && endOf(costume).over();
}

void showTimeLeft(Node& label, const Owned& costume, std::function<void()> over) {
    auto& text = static_cast<Text&>(label);
    const auto ends = [&text, over = std::move(over)] {
        text.setText(tr("@sz_timeout"));
        over();
    };
    if (!lasts(costume) && !isOver(costume))
        return countDown(label, endOf(costume), ends, {.text = tr("@LeftTime") + "：#v1#"});
    // Ends a countdown that may still run on the label, as it would write over the text set next.
    stopCountdown(label);
    text.setText(isOver(costume) ? tr("@sz_timeout") : "");
}

List<Change> givenBy(const Owned& costume) {
    const auto next = valuesAt(costume, costume.level + 1);
    List<Change> all;
    // The size of `all` is the index of the current property, so both levels must list the same
    // properties in the same order.
    for (const auto& [property, value] : valuesAt(costume, costume.level))
        all.push_back({value, next[all.size()].second, property});
    return all;
}

// A costume at level 3 is at its last if the table has no row for 4.
CostumeStep::CostumeStep(const Owned& costume) : last(stepFrom(costume.level + 1).isNull()) {
    const Value step = stepFrom(costume.level);
    const int price = costume.row()["quality"].toInt() == dearQuality ? 1 : 0;
    playerLevel = step["leadlevel"].toInt();
    costs = {{Thing::item(Cost::silver), step["coin"][price].toLong()},
             {Thing::item(Wardrobe::tassel), step["exp"][price].toLong(), wardrobe().tassels()}};
}
