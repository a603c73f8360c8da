/*
 * Keeps the messages of the open channel in memory and the latest ones of each channel in a file.
 * switchChannelAndReadHistoryFile fills the memory from the file. loadAndSaveNewMessages merges a
 * reply into the file of its channel and, if that channel is open, into memory too. A message that
 * the player writes appears at once as unconfirmed and stays out of the file until the server's
 * copy replaces it.
 */
#include "game/Chat/Chat.h"

#include <algorithm>
#include <set>

#include "data/FileWithDigest.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "engine/Scope.h"
#include "engine/Utf8.h"
#include "game/Player/FriendModel.h"
#include "net/ConnectionDetails.h"
#include "ui/ActivityCountdown.h"

namespace {

std::size_t maxHistoryLength() {
    // The limit is 30 if the table gives none, and at least 1. With 0, an empty history would
    // count as full, and loadAndSaveNewMessages would read its missing first line.
    return std::size_t(std::max(1, table("data_config_config").onlyRow()["max_chat_num"].toInt(30)));
}

// Account names come from the server and may contain any character, so unsafe ones are encoded for use in a file name.
std::string escapedForFileName(const std::string& text) {
    std::string safe;
    // Letters and digits stay, and other bytes become hexadecimal, so "a@b" gives "a%40b". The
    // cast is needed because isalnum must not be given a negative char.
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
constexpr std::size_t maxNameLength = 20, maxTextLength = 300;
// The text is put on one line before it is cut, so the limit applies to what is shown.
std::string shortened(const Json& text, std::size_t length) {
    return std::string(utf8::firstCharacters(utf8::toSanitizedSingleLine(text.toString()), length));
}

List<Json> readHistory(const ChatChannelKey& channel) {
    const Json kept = readIfDigestMatches(channel.historyFileName());
    return {kept.begin(), kept.end()};
}

}  // namespace

// The account and the server are part of the name, so that players who share a device, and one
// player's characters on different servers, keep separate histories. Underscores inside the parts
// are encoded too and cannot be mistaken for the separators.
std::string ChatChannelKey::historyFileName() const {
    const std::string prefix = escapedForFileName(player().loginDetails.account) + "_" +
                               escapedForFileName(connectionDetails().gameServerId.toString());
    if (type == ChatKind::World) return prefix + "_chatData.json";
    const char* const suffix = type == ChatKind::Guild ? "_guildData.json" : "_Data.json";
    return prefix + "_chatWith_" + escapedForFileName(guildIdOrFriendAccount) + suffix;
}

// isOwn is worked out from account and name, so these two members must stay declared before it.
ChatMessage::ChatMessage(const Json& record)
    : account(record["account"].toString()),
      name(shortened(record["name"], maxNameLength)),
      guildName(shortened(record["sendRoleFaction"], maxNameLength)),
      text(shortened(record["msg"], maxTextLength)),
      sex(record["sex"].toInt(1)),
      sentAtUnixSeconds(unixSecondsFrom(record["t"])),
      isOwn(isOwnAccount(account, name)) {}

ChatMessage::ChatMessage(std::string newText, double nowUnixSeconds)
    : account(player().loginDetails.account),
      name(player().name()),
      text(std::move(newText)),
      sex(player().characterCardId()),
      sentAtUnixSeconds(nowUnixSeconds),
      isOwn(true),
      isConfirmedByServer(false) {}

// The time is rounded to milliseconds. A line "hi" by Ann at 12.5 gives "12.500 Ann: hi".
std::string ChatMessage::duplicateKey() const {
    return fmt::format("{:.3f} {}: {}", sentAtUnixSeconds, name, text);
}

void Chat::switchChannelAndReadHistoryFile(const ChatChannelKey& channel) {
    channel_ = channel;
    channelMessages_.clear();
    for (const Json& message : readHistory(channel)) channelMessages_.emplace_back(message);
    removeMessagesOfBlockedPlayers();
}

void Chat::removeMessagesOfBlockedPlayers() {
    std::erase_if(channelMessages_, [](const ChatMessage& message) {
        return friendModel().find(FriendModel::BlockedPlayers, message.account);
    });
}

void Chat::loadAndSaveNewMessages(const ChatChannelKey& channel, const Json& reply) {
    // The file is read again instead of using channelMessages_, because the reply may belong to a
    // channel that is no longer open.
    List<Json> history = readHistory(channel);
    std::set<std::string> knownKeys;
    // The keys are made through ChatMessage, so that stored and received lines are shortened alike
    // before they are compared.
    for (const Json& message : history) knownKeys.insert(ChatMessage(message).duplicateKey());
    // Lines older than the history are dropped. Of lines with the same time as its oldest line, only those that follow
    // a known line in the reply are new.
    const double oldest = history.size() < maxHistoryLength() ? -1 : ChatMessage(history.front()).sentAtUnixSeconds;
    const Json received = reply["1"];
    const auto isKept = [&](const Json& record) { return knownKeys.contains(ChatMessage(record).duplicateKey()); };
    // If the reply has no known line, all its lines at the oldest time count as new. Otherwise,
    // take lines A, B and C, all at the oldest time, with only B known: A is dropped, B switches
    // the flag, and C is kept.
    bool isAfterKnown = std::none_of(received.begin(), received.end(), isKept), hasNewMessages = false;
    for (const Json& record : received) {
        ChatMessage message(record);
        const bool isNew = knownKeys.insert(message.duplicateKey()).second;
        isAfterKnown = isAfterKnown || !isNew;
        if (!isNew || message.sentAtUnixSeconds < oldest || (message.sentAtUnixSeconds == oldest && !isAfterKnown))
            continue;
        // The record is stored as it came, except for the text, which is the shortened one.
        history.push_back(record.with({{"msg", message.text}}));
        hasNewMessages = true;
        if (channel == channel_) addOrConfirmMessage(std::move(message));
    }
    if (channel == channel_) extraWordsToMask_ = reply["2"];
    if (!hasNewMessages) return;
    // The sort is stable, so lines with equal times stay in the order in which they arrived.
    std::ranges::stable_sort(history, {}, [](const Json& message) { return unixSecondsFrom(message["t"]); });
    std::ranges::stable_sort(channelMessages_, {}, &ChatMessage::sentAtUnixSeconds);
    removeMessagesOfBlockedPlayers();
    // The oldest lines are at the front after sorting. With 35 lines and a limit of 30, the first
    // 5 go.
    if (history.size() > maxHistoryLength())
        history.erase(history.begin(), history.end() - std::ptrdiff_t(maxHistoryLength()));
    writeWithDigest(channel.historyFileName(), history);
    if (channel == channel_) postNotice(newChannelMessagesNotice);
}

// The player's own messages are shown when they are sent. The server's copy then replaces that message.
void Chat::addOrConfirmMessage(ChatMessage message) {
    // The texts are compared and not the keys, because the local copy has the time of sending and
    // the server's copy has its own. If the same text waits twice, the first one is confirmed
    // first.
    const auto isUnconfirmedCopy = [&](const ChatMessage& existing) {
        return !existing.isConfirmedByServer && existing.text == message.text;
    };
    const auto existing =
        message.isOwn ? std::ranges::find_if(channelMessages_, isUnconfirmedCopy) : channelMessages_.end();
    if (existing == channelMessages_.end())
        channelMessages_.push_back(std::move(message));
    else
        *existing = std::move(message);
}

// Unconfirmed copies are left out, so this number rises only when the server's copy of a message
// has arrived.
int Chat::confirmedOwnMessageCount(const std::string& text) const {
    return int(std::ranges::count_if(channelMessages_, [&](const ChatMessage& message) {
        return message.isOwn && message.isConfirmedByServer && message.text == text;
    }));
}

void Chat::addUnconfirmedOwnMessage(const std::string& text) {
    // The server's clock is used so that the message sorts correctly among those that the server
    // has dated.
    channelMessages_.emplace_back(text, serverClock().now());
    postNotice(newChannelMessagesNotice);
}
