#include "game/LineUp/Squad.h"

#include <regex>

std::string squadText(const Squad& squad) {
    std::string text = "[";
    for (const Chosen& one : squad) text += fmt::format("[{},{}],", one.hero, one.cell);
    return text + "]";
}

Squad squadFrom(const std::string& text) {
    static const std::regex pair(R"(\[([^\[\],]{1,40}),([1-6])\])");
    Squad squad;
    for (std::sregex_iterator found(text.begin(), text.end(), pair), end; found != end; ++found) {
        const Chosen one{(*found)[1], std::stoi((*found)[2])};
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
    costume = record["fashionId"].toInt();
    if (record.has("life")) life = Amount{record["life"].toInt(), record["initLife"].toInt()};
}

std::vector<Candidate> candidatesFrom(const Value& list) {
    std::vector<Candidate> all;
    for (const Value& record : list) all.emplace_back(record);
    return all;
}
