/*
 * Collects coloured pieces of text about skills, fates, talents, manuals and costumes, looked up
 * in the tables by their ids. The methods append to the same `text`, so the order of the calls is
 * the order of reading. Headings come from part; skill, fate, talent and manual end in entry,
 * which writes one line with a name and its words.
 */
#include "ui/Lore.h"

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Element.h"

namespace {

constexpr int physicalDefence = 33, magicDefence = 34;

std::string gradeOf(const std::string& name, int grade, int most) {
    return fmt::format("{}({}/{})", name, grade, most);
}

// The name and the words of a talent at its highest grade; none, where the tables have no such talent.
std::pair<std::string, std::string> atItsBest(const Value& talent) {
    const Value grades = table("data_shentong_shentong").find(talent)["arr_talent"];
    // Grades count from 1 and the list from 0: with 5 grades the row is that of grades[4], and the
    // name gets "(5/5)".
    const int best = int(grades.size());
    const Value row = table("data_talent_talent").find(grades[best - 1]);
    return row.isNull() ? std::pair<std::string, std::string>()
                        : std::pair(gradeOf(row["name"].toString(), best, best), row["type"].toString());
}

}  // namespace

void Lore::part(std::string_view name) {
    // What came before has already ended its line, so this break leaves an empty line between two
    // parts, but none above the first.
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

void Lore::skill(const Value& id, SkillKind kind, const std::string& note, bool active) {
    // Indexed by SkillKind, so both must keep the same order.
    constexpr const char* kinds[] = {"@NormalSkill", "@AngrySkill", "@JointSkill"};
    if (const Value row = table("data_battleskill_battleskill").find(id); !row.isNull())
        entry(tr(kinds[kind]) + row["name"].toString(), row["desc"].toString() + note, active);
}

void Lore::fate(const Value& id, bool active) {
    if (const Value row = table("data_jiban_jiban").find(id); !row.isNull())
        entry(row["name"].toString(), row["describe"].toString() + bonusOf(row), active);
}

void Lore::talent(const Value& id) {
    if (const auto [name, words] = atItsBest(id); !name.empty()) entry(name, words);
}

void Lore::manual(int manual, int floor, bool active) {
    const Teaching lesson = taughtBy(manual, floor);
    part(lesson.kind == Teaching::Talent ? "@ManualTalent" : "@ManualSkill");
    entry(gradeOf(lesson.title(), floor, lesson.floors), lesson.text, active);
}

void Lore::costume(const Thing& costume, int level, bool own) {
    const Value row = costume.row();
    // Below the level `from`, that level is put in brackets behind the name. The player's own
    // costume is grey throughout until then; for another one the name keeps its colour and only
    // the bracket is grey.
    const auto tell = [&](const std::string& name, const std::string& words, int from) {
        if (level >= from) return entry(name, words);
        const std::optional<Ink> grey = palette("grey");
        text.pieces.push_back({name, own ? grey : palette("quality4")});
        text.pieces.push_back({fmt::format("（{}{}）　", from, tr("@jiesuo")), grey});
        text.pieces.push_back({words + "\n", own ? grey : std::nullopt});
    };
    if (row["talent"].size() > 0) part("@Talents");
    // The talent at place i opens at the level at place i of "unlocktalent".
    for (int i = 0; i < int(row["talent"].size()); ++i) {
        const auto [name, words] = atItsBest(row["talent"][i]);
        tell(name, words, row["unlocktalent"][i].toInt());
    }
    if (row["skill"].toInt() + row["angerSkill"].toInt() > 0) part("@Skills");
    // Pairs the column of each skill with the column of the level that opens it. An id of 0 means
    // that there is no such skill, and it gets no line.
    for (const auto& [skill, from] : {std::pair{"skill", "unlockskill"}, {"angerSkill", "unlockanger"}})
        if (const Value taught = table("data_battleskill_battleskill").find(row[skill]); row[skill].toInt() > 0)
            tell(taught["name"].toString(), taught["desc"].toString(), row[from].toInt());
}

// Where both defences come together, they have one name.
std::string bonusOf(const Value& fate) {
    constexpr const char* places[] = {"nature1", "nature2", "nature3"};
    const auto has = [&](int id) {
        return std::ranges::any_of(places, [&](const char* place) { return fate[place].toInt() == id; });
    };
    const bool both = has(physicalDefence) && has(magicDefence);
    bool told = false;
    std::string text;
    for (int i = 0; i < int(std::size(places)); ++i) {
        const int id = fate[places[i]].toInt();
        // With the ids 33, 34 and a third one, two bonuses are told: the first has the common name
        // and the value of whichever defence comes first, the other defence is passed over. The
        // exchange is reached only for a joined id, so other properties do not set `told`.
        const bool joined = both && (id == physicalDefence || id == magicDefence);
        if (id == 0 || (joined && std::exchange(told, true))) continue;
        // The values count from 1 as the places do: "nature1" goes with "value1". The leading
        // comma lets the result follow a description directly, as in Lore::fate.
        text += "，" + (joined ? tr("@Defence") : propertyName(id)) +
                propertyValue(id, fate[fmt::format("value{}", i + 1)].toDouble());
    }
    return text;
}
