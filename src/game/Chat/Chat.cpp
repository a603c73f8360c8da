#include "game/Chat/Chat.h"

#include <algorithm>
#include <set>

#include "data/GameTime.h"
#include "data/Player.h"
#include "data/Signed.h"
#include "data/Tables.h"
#include "engine/Scope.h"
#include "engine/Utf8.h"
#include "game/Player/FriendModel.h"
#include "net/Connection.h"
#include "ui/Period.h"

namespace {

std::size_t mostKept() {
    return std::size_t(std::max(1, table("data_config_config").one()["max_chat_num"].toInt(30)));
}

// Accounts are the server's: whatever stands in one, it names one file.
std::string forFile(const std::string& text) {
    std::string safe;
    for (const char c : text)
        safe += std::isalnum(static_cast<unsigned char>(c)) ? std::string(1, c)
                                                            : fmt::format("%{:02x}", static_cast<unsigned char>(c));
    return safe;
}

// Somebody else may bear the name that the player once had.
bool isOwn(const std::string& account, const std::string& name) {
    return account.empty() ? name == player().name() : player().isSelf(accountKey(account));
}

// Whatever comes over the wire has to fit on the screen. Histories of earlier versions still have line breaks.
constexpr std::size_t longestName = 20, longestText = 300;
std::string shortened(const Value& text, std::size_t length) {
    return std::string(utf8::cut(utf8::onOneLine(text.toString()), length));
}

List<Value> history(const Channel& channel) {
    const Value kept = readSigned(channel.file());
    return {kept.begin(), kept.end()};
}

}  // namespace

std::string Channel::file() const {
    const std::string own = forFile(player().session.account) + "_" + forFile(connection().server.toString());
    if (type == CHAT_TYPE::world) return own + "_chatData.json";
    const char* const end = type == CHAT_TYPE::guild ? "_guildData.json" : "_Data.json";
    return own + "_chatWith_" + forFile(with) + end;
}

ChatLine::ChatLine(const Value& told)
    : account(told["account"].toString()),
      name(shortened(told["name"], longestName)),
      guild(shortened(told["sendRoleFaction"], longestName)),
      text(shortened(told["msg"], longestText)),
      sex(told["sex"].toInt(1)),
      time(dateOf(told["t"])),
      own(isOwn(account, name)) {}

ChatLine::ChatLine(std::string words, double when)
    : account(player().session.account),
      name(player().name()),
      text(std::move(words)),
      sex(player().card()),
      time(when),
      own(true),
      known(false) {}

std::string ChatLine::identity() const {
    return fmt::format("{:.3f} {}: {}", time, name, text);
}

void Chat::open(const Channel& channel) {
    channel_ = channel;
    lines_.clear();
    for (const Value& line : history(channel)) lines_.emplace_back(line);
    leaveOutBlocked();
}

void Chat::leaveOutBlocked() {
    std::erase_if(lines_, [](const ChatLine& line) { return friendModel().find(FriendModel::Blocked, line.account); });
}

void Chat::load(const Channel& channel, const Value& reply) {
    List<Value> kept = history(channel);
    std::set<std::string> known;
    for (const Value& line : kept) known.insert(ChatLine(line).identity());
    // What came before the oldest line is given up, also what is told before all that are kept and has its time.
    const double oldest = kept.size() < mostKept() ? -1 : ChatLine(kept.front()).time;
    const Value heard = reply["1"];
    const auto isKept = [&](const Value& told) { return known.contains(ChatLine(told).identity()); };
    bool isLater = std::none_of(heard.begin(), heard.end(), isKept), more = false;
    for (const Value& told : heard) {
        ChatLine line(told);
        const bool isNew = known.insert(line.identity()).second;
        isLater = isLater || !isNew;
        if (!isNew || line.time < oldest || (line.time == oldest && !isLater)) continue;
        kept.push_back(told.with({{"msg", line.text}}));
        more = true;
        if (channel == channel_) take(std::move(line));
    }
    if (channel == channel_) blocked_ = reply["2"];
    if (!more) return;
    std::ranges::stable_sort(kept, {}, [](const Value& line) { return dateOf(line["t"]); });
    std::ranges::stable_sort(lines_, {}, &ChatLine::time);
    leaveOutBlocked();
    if (kept.size() > mostKept()) kept.erase(kept.begin(), kept.end() - std::ptrdiff_t(mostKept()));
    writeSigned(channel.file(), kept);
    if (channel == channel_) post(news);
}

// The player's own lines stand there already; now they get their time.
void Chat::take(ChatLine line) {
    const auto waits = [&](const ChatLine& said) { return !said.known && said.text == line.text; };
    const auto said = line.own ? std::ranges::find_if(lines_, waits) : lines_.end();
    if (said == lines_.end())
        lines_.push_back(std::move(line));
    else
        *said = std::move(line);
}

int Chat::timesHeard(const std::string& text) const {
    return int(std::ranges::count_if(
        lines_, [&](const ChatLine& line) { return line.own && line.known && line.text == text; }));
}

void Chat::say(const std::string& text) {
    lines_.emplace_back(text, gameTime().now());
    post(news);
}
