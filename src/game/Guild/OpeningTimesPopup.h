#pragma once
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// With this server switch guilds may set their own opening times.
inline constexpr const char* openingTimesServerSwitch = "bangpaizidong";

// Says when an activity of the guild opens automatically, or that it does not. `openingMinuteOrNegative` counts from
// midnight and is negative without such a time.
std::string openingTimeText(int openingMinuteOrNegative);

enum class TimePart { Hour, Minute };

// Sets the time of day at which the feast and the dragon hall open automatically.
class OpeningTimesPopup : public Popup {
public:
    struct Options {};
    explicit OpeningTimesPopup(const Options& options);

private:
    struct Opening {
        Json record;
        // The time that the player has chosen, saved or not.
        int chosenHour = 0, chosenMinute = 0;
    };
    static Opening openingFrom(const Json& record);
    void fillRow(Ui& row, const Opening& opening) const;
    void openTimePicker(const Opening& opening, TimePart part);
    void confirmOpeningTime(const Opening& opening);
    void sendChange(const RequestType& request, List<Json::Entry> values);
    void loadAndShowRecord(const Json& record);

    List<Opening> openings_;
    RowList<Opening> rows_;
};

class TimePickerPopup : public Popup {
public:
    struct Options {
        TimePart part = TimePart::Hour;
        int initialValue = 0;
        std::function<void(int value)> onConfirm;
    };
    explicit TimePickerPopup(const Options& options);

private:
    void changeBy(int amount);

    const int maxValue_, maxReachedErrorCode_;
    int value_;
};
