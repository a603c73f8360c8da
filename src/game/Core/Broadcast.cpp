#include "game/Core/Broadcast.h"

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/SomeRows.h"
#include "engine/Random.h"
#include "net/PlayerTexts.h"

namespace {

const SomeRows someLines{"data_guangbo_guangbo", {"type", "num", "arr_color", "ttype", "_type", "arr_time"}};

constexpr int tip = 3;            // the type of those templates that can stand for themselves
constexpr int likeAllOthers = 3;  // the weight of notices that wait their turn
constexpr Timing inRealTime{.whileCovered = true, .real = true};

std::optional<Ink> colorOf(const Value& parts) {
    if (parts.size() < 3) return {};
    const auto part = [&](int i) { return std::uint8_t(std::clamp(parts[i].toInt(), 0, 255)); };
    return Color{part(0), part(1), part(2)};
}

// A value without a colour of its own has that of its quality. A player is told by the class of the own figure.
std::optional<Ink> colorOfValue(const Value& value) {
    if (const auto own = colorOf(value["color"])) return own;
    const int star = value["star"].toInt();
    if (value["type"].toInt() == -1) return qualityColor(HeroCard(1, star).quality());
    return star > 0 ? std::optional(qualityColor(star)) : std::nullopt;
}

}  // namespace

Broadcast::Broadcast() {
    clear();
}

void Broadcast::clear() {
    timers_.end();
    waiting_.clear();
    line_ = last_ = {};
    templates_ = table("data_guangbo_guangbo");
}

void Broadcast::loadTemplates(const Value& rows) {
    if (rows.size() > 0) templates_ = Table(rows);
}

void Broadcast::loadNotices(const Value& reply) {
    int number = 0;
    for (const Value& notice : reply["1"]) {
        const double period = notice["rate"].toDouble(), left = notice["endTime"].toDouble() - reply["2"].toDouble();
        if (period <= 0 || left <= 0) continue;
        const int weight = notice["weight"].toInt();
        const Words words = notice["content"].toString();
        const Line line{[words] { return words; }, weight == likeAllOthers ? Usual : std::min(weight, Lucky - 1),
                        ++number};
        // Those that come more often than they can run would leave no room for anything else.
        const auto waits = [this, number] {
            return notice_ == number || std::ranges::find(waiting_, number, &Line::notice) != waiting_.end();
        };
        Running again = timers_.every(
            period,
            [this, line, waits] {
                if (!waits()) queue(line);
            },
            inRealTime);
        timers_.after(
            left + 0.5, [again]() mutable { again.stop(); }, inRealTime);
    }
}

void Broadcast::add(const Value& items) {
    for (const Value& item : items) {
        const Line line{[this, item] { return filled(item["id"], item["data"], item["color"]); }};
        const double delay = item["time"].toDouble();
        if (delay > 0)
            timers_.after(
                delay, [this, line] { queue(line); }, inRealTime);
        else
            queue(line);
    }
}

void Broadcast::announce(Luck luck, const Thing& thing) {
    const Value id(luck);
    List<Value> values{
        Value::object({{"type", -1}, {"value", player().name()}, {"star", player().cls()}}),
        Value::object({{"value", thing.name()}, {"star", thing.quality()}}),
    };
    if (luck == Luck::Advance) {
        const Value color = templates_.find(id)["arr_color"];
        values.push_back(Value::object({{"value", fmt::format("+{}", thing.cls)}, {"color", color}}));
    }
    queue({[this, id, values] { return filled(id, Value::array(values)); }, Lucky});
}

void Broadcast::queue(Line line) {
    waiting_.insert(std::ranges::upper_bound(waiting_, line.rank, {}, &Line::rank), std::move(line));
    wake();
}

Words Broadcast::next() {
    notice_ = 0;
    while (!waiting_.empty()) {
        const Line line = std::move(waiting_.front());
        waiting_.erase(waiting_.begin());
        const Words words = line.words();
        if (words.pieces.empty()) continue;
        notice_ = line.notice;
        return last_ = words;
    }
    List<Value> tips;
    for (const Value& row : templates_.rows())
        if (row["type"].toInt() == tip) tips.push_back(row);
    if (tips.empty()) return last_;
    const Value& chosen = tips[std::size_t(theRandom().between(0, int(tips.size()) - 1))];
    return {Piece(chosen["Content"].toString(), colorOf(chosen["color"]))};
}

// The text of a template, with values in the place of its "%s". Those that have no place are left out.
Words Broadcast::filled(const Value& id, const Value& values, const Value& color) const {
    constexpr std::string_view mark = "%s";
    const Value row = templates_.find(id);
    const std::string text = row["Content"].toString();
    Words words;
    std::size_t from = 0;
    for (int i = 0; from < text.size(); ++i) {
        const std::size_t to = std::min(text.find(mark, from), text.size());
        if (to > from)
            words.pieces.emplace_back(text.substr(from, to - from), colorOf(color.isNull() ? row["color"] : color));
        if (to < text.size() && !values[i].isNull())
            words.pieces.emplace_back(nameFrom(values[i]["value"]), colorOfValue(values[i]));
        from = to + mark.size();
    }
    return words;
}
