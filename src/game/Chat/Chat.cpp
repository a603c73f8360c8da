#include "game/Chat/Chat.h"

#include <algorithm>
#include <set>

#include "data/GameTime.h"
#include "data/Player.h"
#include "data/SignedFile.h"
#include "data/Tables.h"
#include "engine/Scope.h"
#include "engine/Utf8.h"
#include "game/Player/FriendModel.h"
#include "net/Connection.h"
#include "ui/ActivityPeriod.h"

namespace {

std::size_t mostKept() {
    return std::size_t(std::max(1, table("data_config_config").onlyRow()["max_chat_num"].toInt(30)));
}

// Account names come from the server and may contain any character, so unsafe ones are encoded for use in a file name.
std::string forFile(const std::string& text) {
    std::string safe;
    for (const char c : text)
        safe += std::isalnum(static_cast<unsigned char>(c)) ? std::string(1, c)
                                                            : fmt::format("%{:02x}", static_cast<unsigned char>(c));
    return safe;
}

// Without an account, the name decides. With one, it does not, because names can pass to other players.
bool isOwnAccount(const std::string& account, const std::string& name) {
    return account.empty() ? name == player().name() : player().isSelf(normalizedAccount(account));
}

// Servers may send longer texts than the screen can show, and histories of earlier versions contain line breaks.
constexpr std::size_t longestName = 20, longestText = 300;
std::string shortened(const Json& text, std::size_t length) {
    return std::string(utf8::firstCharacters(utf8::toSingleLine(text.toString()), length));
}

List<Json> history(const Conversation& channel) {
    const Json kept = readSignedFile(channel.historyFile());
    return {kept.begin(), kept.end()};
}

}  // namespace

std::string Conversation::historyFile() const {
    const std::string own = forFile(player().session.account) + "_" + forFile(connection().gameServerIndex.toString());
    if (type == ChatKind::World) return own + "_chatData.json";
    const char* const end = type == ChatKind::Guild ? "_guildData.json" : "_Data.json";
    return own + "_chatWith_" + forFile(partnerId) + end;
}

ChatMessage::ChatMessage(const Json& told)
    : account(told["account"].toString()),
      name(shortened(told["name"], longestName)),
      guildName(shortened(told["sendRoleFaction"], longestName)),
      text(shortened(told["msg"], longestText)),
      sex(told["sex"].toInt(1)),
      sentAt(unixSecondsFrom(told["t"])),
      isOwn(isOwnAccount(account, name)) {}

ChatMessage::ChatMessage(std::string words, double when)
    : account(player().session.account),
      name(player().name()),
      text(std::move(words)),
      sex(player().characterCardId()),
      sentAt(when),
      isOwn(true),
      isConfirmed(false) {}

std::string ChatMessage::duplicateKey() const {
    return fmt::format("{:.3f} {}: {}", sentAt, name, text);
}

void Chat::openChannel(const Conversation& channel) {
    channel_ = channel;
    messages_.clear();
    for (const Json& line : history(channel)) messages_.emplace_back(line);
    removeBlockedPlayers();
}

void Chat::removeBlockedPlayers() {
    std::erase_if(messages_, [](const ChatMessage& line) {
        return friendModel().find(FriendModel::BlockedPlayers, line.account);
    });
}

void Chat::load(const Conversation& channel, const Json& reply) {
    List<Json> kept = history(channel);
    std::set<std::string> known;
    for (const Json& line : kept) known.insert(ChatMessage(line).duplicateKey());
    // Lines older than the history are dropped. Of lines with the same time as its oldest line, only those that follow
    // a known line in the reply are new.
    const double oldest = kept.size() < mostKept() ? -1 : ChatMessage(kept.front()).sentAt;
    const Json heard = reply["1"];
    const auto isKept = [&](const Json& told) { return known.contains(ChatMessage(told).duplicateKey()); };
    bool isLater = std::none_of(heard.begin(), heard.end(), isKept), more = false;
    for (const Json& told : heard) {
        ChatMessage line(told);
        const bool isNew = known.insert(line.duplicateKey()).second;
        isLater = isLater || !isNew;
        if (!isNew || line.sentAt < oldest || (line.sentAt == oldest && !isLater)) continue;
        kept.push_back(told.with({{"msg", line.text}}));
        more = true;
        if (channel == channel_) addMessage(std::move(line));
    }
    if (channel == channel_) forbiddenWords_ = reply["2"];
    if (!more) return;
    std::ranges::stable_sort(kept, {}, [](const Json& line) { return unixSecondsFrom(line["t"]); });
    std::ranges::stable_sort(messages_, {}, &ChatMessage::sentAt);
    removeBlockedPlayers();
    if (kept.size() > mostKept()) kept.erase(kept.begin(), kept.end() - std::ptrdiff_t(mostKept()));
    writeSignedFile(channel.historyFile(), kept);
    if (channel == channel_) postNotice(newMessagesNotice);
}

// The player's own messages are shown when they are sent. The server's copy then replaces that message.
void Chat::addMessage(ChatMessage message) {
    const auto waits = [&](const ChatMessage& said) { return !said.isConfirmed && said.text == message.text; };
    const auto said = message.isOwn ? std::ranges::find_if(messages_, waits) : messages_.end();
    if (said == messages_.end())
        messages_.push_back(std::move(message));
    else
        *said = std::move(message);
}

int Chat::confirmedCount(const std::string& text) const {
    return int(std::ranges::count_if(
        messages_, [&](const ChatMessage& line) { return line.isOwn && line.isConfirmed && line.text == text; }));
}

void Chat::addOwnMessage(const std::string& text) {
    messages_.emplace_back(text, gameTime().now());
    postNotice(newMessagesNotice);
}
