#pragma once
#include "data/Value.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RichText.h"
#include "ui/RowList.h"

class Navigator;

enum class MailKind { Battle = 1, System = 3 };

struct Letter {
    std::string title, age;
    Words text;
    int battle = 0;     // the contest that it tells of; 0: none
    bool more = false;  // no letter, but the way to older ones
};

// What was written to the player, newest first, a page at a time. Whatever is shown has been read.
class Letters : public Page {
public:
    Letters(Size size, const Value& newest, MailKind kind);

private:
    void askForOlder();
    void add(const Value& page);
    void reportFormless(const Value& mail);
    List<Letter> letters() const;

    MailKind kind_;
    List<Letter> letters_;
    int received_ = 0, all_ = 0;
    Value last_;  // the id of the oldest one that has come
    RowList<Letter> list_;
};

// The letters about his battles, and those of the game.
class MailScene : public BaseScene {
public:
    MailScene(int page, const List<Value>& replies);
};

void addMailScreen(Navigator& navigator);
