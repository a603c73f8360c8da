#pragma once
#include <functional>

#include "data/Item.h"
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Core/Ticker.h"

// What runs across the top of the screens: great moments of all players, what those who run the server have to say, and
// tips while there is nothing else.
class Broadcast : public TickerSource {
public:
    Broadcast();
    void clear();

    void loadTemplates(const Json& rows);    // the server may have newer ones than the table
    void loadNotices(const Json& reply);     // of broad/marQueeList: each comes again and again until its time is over
    void addMessages(const Json& messages);  // "1" of the heartbeat

    // The player's own luck, which all but the notices wait for.
    enum class PlayerSuccess { HeroObtained = 1, HeroAdvanced = 2, PetObtained = 6, BookObtained = 7 };
    void announce(PlayerSuccess success, const Item& item);

protected:
    RichString nextText() override;

private:
    // The lowest rank runs first. Notices have their own, below these.
    enum Priority { OwnSuccess = 1000, Normal };
    struct Message {
        std::function<RichString()> makeText;  // written once it runs: the templates may come after the news
        int priority = Normal;
        int noticeNumber = 0;  // its number; 0: it is none
    };
    void enqueue(Message message);
    RichString filledTemplate(const Json& templateId, const Json& values, const Json& color = {}) const;

    Table templates_;
    List<Message> waitingMessages_;
    RichString lastText_;          // runs again where there are no tips, either
    int currentNoticeNumber_ = 0;  // that runs now
    Scope timers_;
};

inline Broadcast& broadcast() {
    return context().service<Broadcast>();
}
