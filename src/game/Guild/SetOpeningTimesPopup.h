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
class SetOpeningTimesPopup : public Popup {
public:
    SetOpeningTimesPopup();

private:
    struct ActivityOpeningTime {
        Json record;
        // The time that the player has chosen, saved or not.
        int chosenHour = 0, chosenMinute = 0;
    };
    static ActivityOpeningTime openingTimeFrom(const Json& record);
    void fillRow(Ui& row, const ActivityOpeningTime& openingTime) const;
    void openHourOrMinutePicker(const ActivityOpeningTime& openingTime, TimePart part);
    void confirmOpeningTime(const ActivityOpeningTime& openingTime);
    void sendChange(const RequestType& request, List<Json::Entry> values);
    void loadAndShowOpeningTime(const Json& record);

    List<ActivityOpeningTime> openingTimes_;
    RowList<ActivityOpeningTime> rows_;
};

class HourOrMinutePickerPopup : public Popup {
public:
    struct Options {
        TimePart part = TimePart::Hour;
        int initialValue = 0;
        std::function<void(int value)> onConfirm;
    };
    explicit HourOrMinutePickerPopup(const Options& options);

private:
    void changeBy(int amount);

    const int maxValue_, maxReachedErrorCode_;
    int value_;
};
