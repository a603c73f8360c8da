#include "ui/Lore.h"

#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Element.h"

namespace {
constexpr int physicalDefence = 33, magicDefence = 34;
}

void Lore::part(std::string_view name) {
    if (!text.pieces.empty()) text.pieces.push_back("\n");
    text.pieces.push_back({tr(name) + "\n", palette("title"), 24});
}

void Lore::part(std::string_view name, const std::string& words) {
    if (words.empty()) return;
    part(name);
    text.pieces.push_back(words + "\n");
}

void Lore::entry(const std::string& name, const std::string& words, bool active) {
    text.pieces.push_back({name + "　", palette(active ? "quality4" : "grey")});
    text.pieces.push_back({words + "\n", active ? std::nullopt : std::optional(palette("grey"))});
}

void Lore::skill(const Value& id) {
    if (const Value row = table("data_battleskill_battleskill").find(id); !row.isNull())
        entry(row["name"].toString(), row["desc"].toString());
}

void Lore::fate(const Value& id, bool active) {
    if (const Value row = table("data_jiban_jiban").find(id); !row.isNull())
        entry(row["name"].toString(), row["describe"].toString() + bonusOf(row), active);
}

// Both defences come together, under one name.
std::string bonusOf(const Value& fate) {
    std::string text;
    for (const char* place : {"1", "2", "3"}) {
        const int id = fate[std::string("nature") + place].toInt();
        const double value = fate[std::string("value") + place].toDouble();
        if (id == 0 || (id == magicDefence && *place > '1')) continue;
        text += "，" + (id == physicalDefence || id == magicDefence ? tr("@Defence") : propertyName(id)) +
                propertyValue(id, value);
    }
    return text;
}
