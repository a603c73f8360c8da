#include "game/Player/Squad.h"

#include "game/Player/Supporters.h"

std::string squadText(const Squad& squad) {
    std::string text = "[";
    for (const Chosen& one : squad) text += fmt::format("[{},{}],", one.hero, one.cell);
    return text + "]";
}

Squad squadFrom(const std::string& text) {
    Squad squad;
    for (std::size_t at = text.find('['); at != text.npos; at = text.find('[', at + 1)) {
        const std::size_t comma = text.find_first_of("[],", at + 1);
        if (comma == text.npos || comma == at + 1 || text[comma] != ',') continue;
        const std::string cell = text.substr(comma + 1, 2);
        if (cell.size() < 2 || cell[0] < '1' || cell[0] > '6' || cell[1] != ']') continue;
        const Chosen one{text.substr(at + 1, comma - at - 1), cell[0] - '0'};
        const bool fits = std::ranges::none_of(
            squad, [&](const Chosen& other) { return other.hero == one.hero || other.cell == one.cell; });
        if (fits) squad.push_back(one);
    }
    return squad;
}

int freeCell(const Squad& squad) {
    int cell = 1;
    while (std::ranges::count(squad, cell, &Chosen::cell)) ++cell;
    return cell;
}

Candidate::Candidate(const Value& record)
    : Thing(Thing::hero(record["resId"].toInt(), record["cls"].toInt())),
      object(record[record.has("cardId") ? "cardId" : "id"].toString()),
      level(record["level"].toInt()),
      stars(record["star"].toInt()),
      cell(record["pos"].toInt()),
      fought(record["isUse"].toInt() == 1) {
    if (cell < 0 || cell > squadSize) cell = 0;  // there is no such place
    costume = record["fashionId"].toInt(asWorn);
    if (record.has("life")) life = Amount{record["life"].toInt(), record["initLife"].toInt()};
}

List<Candidate> candidatesFrom(const Value& list) {
    List<Candidate> all;
    for (const Value& record : list) all.emplace_back(record);
    return all;
}

void leaveOutAbsent(Squad& squad, const List<Candidate>& heroes, Supporting supporting) {
    std::erase_if(squad, [&](const Chosen& one) {
        const auto hero = std::ranges::find(heroes, one.hero, &Candidate::object);
        return hero == heroes.end() || (supporting == Supporting::KeepsOut && supporters().of(hero->id));
    });
}

void addLead(Squad& squad, const List<Candidate>& heroes) {
    const auto lead = std::ranges::find_if(heroes, &Candidate::isOwnFigure);
    if (lead == heroes.end() || std::ranges::count(squad, lead->object, &Chosen::hero)) return;
    if (int(squad.size()) >= squadSize) squad.pop_back();
    const bool stands = lead->cell > 0 && !std::ranges::count(squad, lead->cell, &Chosen::cell);
    squad.push_back({lead->object, stands ? lead->cell : freeCell(squad)});
}
