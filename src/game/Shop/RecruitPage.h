#pragma once
#include <array>

#include "data/GameTime.h"
#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Unveiling.h"

// Where heroes come from: for a token, and for gold in two ways that are free from time to time.
class RecruitPage : public Page {
public:
    explicit RecruitPage(Size size);
    void renew() override;

private:
    enum Kind { Token = 1, Adept, Master };  // as the servers count them

    void load(const Value& reply);
    void show();
    void wait(Kind kind, const Value& seconds);  // until it is free again
    DrawPrice price(Kind kind, int heroes) const;
    Words promise(Kind kind) const;  // who comes for sure, and when
    void choose();
    void recruit(Kind kind, int heroes = 1, bool agreed = false);  // to the price, which he has chosen
    void joined(Kind kind, int heroes, const Value& reply);
    void welcome(const List<Brought>& heroes);
    void unveil(Kind kind, const List<Brought>& heroes, int luck = 0);
    List<Unveiling::Again> again(Kind kind);

    Draws draws_;
    Kind last_ = Token;                 // that was asked for
    int tokens_ = 0, greatTokens_ = 0;  // a great one pays for ten
    std::array<Moment, 4> freeAt_;      // by kind
    std::array<bool, 4> first_{};       // the first one of that kind is still to come
    int untilSure_ = 0;                 // masters, before the next one is among the best
    Ref<Unveiling> shown_;
};
