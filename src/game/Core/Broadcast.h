#pragma once
#include <functional>

#include "data/Item.h"
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Core/NewsTicker.h"

// The news that run across the top of the screens: successes of all players, messages of the operators, and tips while
// there is nothing else.
class Broadcast : public NewsTickerSource {
public:
    Broadcast();
    void clear();

    // The server may have newer templates than the game's table.
    void loadTemplates(const Json& rows);
    // Each of these messages is repeated until its end time. They replace those of an earlier reply.
    void loadOperatorMessages(const Json& reply);
    // Takes the messages of a heartbeat.
    void addMessages(const Json& messages);

    enum class PlayerSuccess { HeroObtained = 1, HeroAdvanced = 2, PetObtained = 6, BookObtained = 7 };
    // Announces a success of the player, before the news about others.
    void announceLocally(PlayerSuccess success, const Item& item);

protected:
    RichString takeNextText() override;

private:
    // Messages with the lowest number are shown first. Urgent ones of the operators have lower numbers than these.
    enum QueueOrder { OwnSuccess = 1000, Normal };
    struct Message {
        // This function is called when the message is shown, since the templates may arrive after the message.
        std::function<RichString()> makeText;
        int queueOrder = Normal;
        // This is 0 for all other messages.
        int operatorMessageNumber = 0;
    };
    void enqueue(Message message);
    RichString filledTemplate(const Json& templateId, const Json& values, const Json& color = {}) const;

    Table templates_;
    List<Message> waitingMessages_;
    // This text is repeated if there are no tips either.
    RichString lastMessageText_;
    int currentOperatorMessageNumber_ = 0;
    Scope delayTimers_, operatorMessageTimers_;
};

inline Broadcast& broadcast() {
    return context().service<Broadcast>();
}
