#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Robbing the rich: a fight of five rounds that brings the more silver the more damage is done.

// The silver for the damage done so far.
long long silverFor(long long damage);

// The steps, and the way into the fight.
class RichRules : public Popup {
public:
    struct Options {};
    explicit RichRules(Options);

private:
    RowList<Value> list_;
};

// What it has come to.
class RichResult : public Popup {
public:
    struct Options {
        long long damage, silver;
        Handler leave;
    };
    explicit RichResult(const Options& options);

protected:
    void back() override { leave_(); }

private:
    const Handler leave_;
};
