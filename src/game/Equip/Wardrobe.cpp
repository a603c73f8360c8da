#include "game/Equip/Wardrobe.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/LineUp.h"

namespace {

constexpr int firstThatGrows = 3;  // of a costume's properties; the others stay as they are
constexpr int dearQuality = 5;

Value stepFrom(int level) {
    return table("data_fashionup_fashionup").first([=](const Value& row) {
        return row["strengthenlevel"].toInt() == level;
    });
}

}  // namespace

Question Wardrobe::question() const {
    const auto keep = [](const Value& reply) { wardrobe().setTassels(reply[1]); };
    return {request::costumeList, {}, {.keep = keep}};
}

std::vector<Change> givenBy(const Owned& costume) {
    const Value row = costume.row();
    std::vector<Change> all;
    for (int i = 0; i < int(row["arr_nature"].size()); ++i) {
        const double gain = i < firstThatGrows ? 0 : row["arr_addition"][i].toDouble();
        const double now = row["arr_value"][i].toDouble() + gain * costume.level;
        all.push_back({now, now + gain, row["arr_nature"][i].toInt()});
    }
    return all;
}

CostumeStep::CostumeStep(const Owned& costume) : last(stepFrom(costume.level + 1).isNull()) {
    const Value step = stepFrom(costume.level);
    const int price = costume.row()["quality"].toInt() == dearQuality ? 1 : 0;
    playerLevel = step["leadlevel"].toInt();
    costs = {{Thing::item(Cost::silver), step["coin"][price].toLong()},
             {Thing::item(Wardrobe::tassel), step["exp"][price].toLong(), wardrobe().tassels()}};
}

void tellTeaching(Lore& lore, const Owned& costume, bool known) {
    const Value row = costume.row();
    const auto tell = [&](const std::string& name, const std::string& words, int level) {
        const bool locked = costume.level < level;
        lore.entry(locked ? fmt::format("{}（{}{}）", name, level, tr("@jiesuo")) : name, words, !locked || !known);
    };
    if (row["talent"].size() > 0) lore.part("@Talents");
    for (int i = 0; i < int(row["talent"].size()); ++i) {
        const Value levels = table("data_shentong_shentong").find(row["talent"][i])["arr_talent"];
        const int best = int(levels.size());
        const Value talent = table("data_talent_talent").find(levels[best - 1]);
        tell(fmt::format("{}({}/{})", talent["name"].toString(), best, best), talent["type"].toString(),
             row["unlocktalent"][i].toInt());
    }
    if (row["skill"].toInt() + row["angerSkill"].toInt() > 0) lore.part("@Skills");
    for (const auto& [skill, level] : {std::pair{"skill", "unlockskill"}, {"angerSkill", "unlockanger"}})
        if (const Value taught = table("data_battleskill_battleskill").find(row[skill]); row[skill].toInt() > 0)
            tell(taught["name"].toString(), taught["desc"].toString(), row[level].toInt());
}
