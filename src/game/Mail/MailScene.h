#pragma once
#include "data/Json.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RichText.h"
#include "ui/RowList.h"

class Navigator;

enum class MailKind { Battle = 1, System = 3 };

struct Letter {
    std::string title, ageText;
    RichString text;
    int contestKind = 0;       // the contest that it tells of; 0: none
    bool isOlderLink = false;  // no letter, but the way to older ones
};

// What was written to the player, newest first, a page at a time. Whatever is shown has been read.
class LettersPage : public Page {
public:
    LettersPage(Size size, const Json& firstPage, MailKind kind);

private:
    void fetchOlder();
    void addPage(const Json& page);
    void reportMissingTemplate(const Json& mail);
    List<Letter> letters() const;

    MailKind kind_;
    List<Letter> letters_;
    int receivedCount_ = 0, totalCount_ = 0;
    Json oldestId_;  // the id of the oldest one that has come
    RowList<Letter> list_;
};

// The letters about his battles, and those of the game.
class MailScene : public BaseScene {
public:
    MailScene(int page, const List<Json>& replies);
};

void registerMailScreen(Navigator& navigator);
