/*
 * Keeps the news in one queue sorted by queueOrder and hands it to the tickers one text at a time.
 * Operators' timers, heartbeats and the player's own successes all go through enqueue, which also
 * notifies the tickers; takeNextText then removes messages from the front. Templates are filled in
 * only at that moment, so rows loaded after queuing still count. With nothing waiting, a random
 * tip is returned, or the last message again if there are no tips.
 */
#include "game/Core/Broadcast.h"

#include "data/FighterDefinition.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "engine/Random.h"
#include "net/PlayerTexts.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_guangbo_guangbo",
                                               {"type", "num", "arr_color", "ttype", "_type", "arr_time"}};

// The type of templates that contain a complete text.
constexpr int tipType = 3;
// The operators' messages with this weight wait like all others; the rest come first.
constexpr int normalWeight = 3;
constexpr TaskOptions inRealTime{.runsBelowOtherScenes = true, .usesRealTime = true};

std::optional<AdaptiveColor> colorFromParts(const Json& parts) {
    if (parts.listSize() < 3) return {};
    // Without the clamp, the conversion to 8 bits would turn 300 into 44 instead of 255.
    const auto part = [&](int i) { return std::uint8_t(std::clamp(parts[i].toInt(), 0, 255)); };
    return Color{part(0), part(1), part(2)};
}

// Values without a color have that of their quality. For players this is the quality of their character's rank.
std::optional<AdaptiveColor> valueColor(const Json& value) {
    if (const auto ownColor = colorFromParts(value["color"])) return ownColor;
    const int star = value["star"].toInt();
    // Type -1 marks a player, as in announceLocally; `star` is then a rank and must first be
    // turned into a quality.
    if (value["type"].toInt() == -1) return qualityColor(FighterDefinition(1, star).quality());
    return star > 0 ? std::optional(qualityColor(star)) : std::nullopt;
}

}  // namespace

Broadcast::Broadcast() {
    // This also puts the table's templates in place.
    clear();
}

void Broadcast::clear() {
    // The timers have to end as well, or their callbacks would later put old messages into the
    // emptied queue.
    delayTimers_.cancelAll();
    operatorMessageTimers_.cancelAll();
    waitingMessages_.clear();
    currentText_ = lastMessageText_ = {};
    templates_ = table("data_guangbo_guangbo");
}

void Broadcast::loadTemplates(const Json& rows) {
    // An empty reply leaves the present templates in use.
    if (rows.listSize() > 0) templates_ = Table(rows);
}

void Broadcast::loadOperatorMessages(const Json& reply) {
    operatorMessageTimers_.cancelAll();
    // Numbers above 0 belong to operators' messages only, so other waiting news stays. The old
    // ones must go because the numbering starts at 1 again.
    std::erase_if(waitingMessages_, [](const Message& message) { return message.operatorMessageNumber > 0; });
    int number = 0;
    for (const Json& record : reply["1"]) {
        // Both times come from the reply, so the phone's clock has no influence: an end at 1000
        // and a present time of 400 leave 600 seconds.
        const double periodSeconds = record["rate"].toDouble(),
                     secondsLeft = record["endTime"].toDouble() - reply["2"].toDouble();
        if (periodSeconds <= 0 || secondsLeft <= 0) continue;
        const int weight = record["weight"].toInt();
        const RichString text = record["content"].toString();
        // Weight 3 becomes Normal, which is 1001. Other weights are kept but limited to 999, so
        // that even a weight of 5000 comes before the player's own successes at 1000.
        const Message message{[text] { return text; },
                              weight == normalWeight ? Normal : std::min(weight, OwnSuccess - 1), ++number};
        // A message that is repeated faster than it can be shown would leave no time for others.
        const auto isQueued = [this, number] {
            // The message being shown has already left the queue, so its number is compared
            // separately.
            return currentOperatorMessageNumber_ == number ||
                   std::ranges::find(waitingMessages_, number, &Message::operatorMessageNumber) !=
                       waitingMessages_.end();
        };
        TaskHandle repetition = operatorMessageTimers_.runEvery(
            periodSeconds,
            [this, message, isQueued] {
                if (!isQueued()) enqueue(message);
            },
            inRealTime);
        // The extra half second lets a repetition due exactly at the end still run: with a period
        // of 10 and 30 seconds left, the stop comes at 30.5.
        operatorMessageTimers_.runAfter(
            secondsLeft + 0.5, [repetition]() mutable { repetition.stop(); }, inRealTime);
    }
}

void Broadcast::addMessages(const Json& messages) {
    for (const Json& record : messages) {
        const Message message{[this, record] { return filledTemplate(record["id"], record["data"], record["color"]); }};
        const double delaySeconds = record["time"].toDouble();
        if (delaySeconds > 0)
            delayTimers_.runAfter(
                delaySeconds, [this, message] { enqueue(message); }, inRealTime);
        else
            enqueue(message);
    }
}

void Broadcast::announceLocally(PlayerSuccess success, const Item& item) {
    const Json id(success);
    // The order must match the "%s" marks of the template: player, item and, for an advanced hero,
    // the new rank.
    List<Json> values{
        Json::object({{"type", -1}, {"value", player().name()}, {"star", player().characterRank()}}),
        Json::object({{"value", item.name()}, {"star", item.quality()}}),
    };
    if (success == PlayerSuccess::HeroAdvanced) {
        // The rank has no star to take a color from, so it gets the one from the template's row.
        const Json color = templates_.find(id)["arr_color"];
        values.push_back(Json::object({{"value", fmt::format("+{}", item.rank)}, {"color", color}}));
    }
    enqueue({[this, id, values] { return filledTemplate(id, Json::array(values)); }, OwnSuccess});
}

void Broadcast::enqueue(Message message) {
    // upper_bound inserts behind messages of equal order, so these keep their order of arrival. A
    // new 1000 goes between a waiting 1000 and a 1001.
    waitingMessages_.insert(std::ranges::upper_bound(waitingMessages_, message.queueOrder, {}, &Message::queueOrder),
                            std::move(message));
    notifyNewsTickers();
}

RichString Broadcast::takeNextText() {
    // From here on the previous operators' message may be queued again, even if only a tip
    // follows.
    currentOperatorMessageNumber_ = 0;
    while (!waitingMessages_.empty()) {
        const Message message = std::move(waitingMessages_.front());
        waitingMessages_.erase(waitingMessages_.begin());
        const RichString text = message.makeText();
        // Messages whose template yields no text are dropped, and the next one gets its turn.
        if (text.runs.empty()) continue;
        currentOperatorMessageNumber_ = message.operatorMessageNumber;
        return lastMessageText_ = text;
    }
    List<Json> tips;
    for (const Json& row : templates_.rows())
        if (row["type"].toInt() == tipType) tips.push_back(row);
    if (tips.empty()) return lastMessageText_;
    // With four tips the index runs from 0 to 3. A tip is not stored as the last message.
    const Json& chosen = tips[std::size_t(theRandom().between(0, int(tips.size()) - 1))];
    return {TextRun(chosen["Content"].toString(), colorFromParts(chosen["color"]))};
}

// Replaces each "%s" of a template by a value. Additional values are ignored.
RichString Broadcast::filledTemplate(const Json& templateId, const Json& values, const Json& color) const {
    constexpr std::string_view mark = "%s";
    const Json row = templates_.find(templateId);
    const std::string text = row["Content"].toString();
    RichString result;
    std::size_t from = 0;
    // For "%s got %s!" the first round adds only value 0, the second " got " and value 1, and the
    // third "!". After the last mark find returns npos, which min turns into the end of the text.
    for (int i = 0; from < text.size(); ++i) {
        const std::size_t to = std::min(text.find(mark, from), text.size());
        if (to > from)
            result.runs.emplace_back(text.substr(from, to - from),
                                     colorFromParts(color.isNull() ? row["color"] : color));
        // A missing value leaves its mark out, and the text after it still follows.
        if (to < text.size() && !values[i].isNull())
            result.runs.emplace_back(lengthLimitedName(values[i]["value"]), valueColor(values[i]));
        from = to + mark.size();
    }
    return result;
}
