#pragma once
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

inline constexpr const char* switchOfOpeningTimes = "bangpaizidong";  // the servers say whether guilds may choose them

// At which hour feast and dragon hall open by themselves, each day.
class OpeningTimes : public Popup {
public:
    struct Options {};
    explicit OpeningTimes(const Options& options);

private:
    struct Opening {
        Value told;
        int hour = 0, minute = 0;  // as they are chosen, before they are set
    };
    static Opening readFrom(const Value& told);
    void bind(Ui& row, const Opening& one) const;
    void choose(const Opening& one, bool minutes);
    void set(const Opening& one);
    void ask(const Request& request, List<Value::Entry> values);
    void take(const Value& told);

    List<Opening> all_;
    RowList<Opening> rows_;
};

// An hour or a minute is chosen: one or ten further or back.
class TimeBox : public Popup {
public:
    struct Options {
        bool minutes = false;  // in steps of ten
        int now = 0;
        std::function<void(int value)> done;
    };
    explicit TimeBox(const Options& options);

private:
    void step(int by);

    const int most_, tooMuch_;
    int value_;
};
