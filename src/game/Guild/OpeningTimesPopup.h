#pragma once
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

inline constexpr const char* openingTimesSwitch = "bangpaizidong";  // the servers say whether guilds may choose them

// At which hour feast and dragon hall open by themselves, each day.
class OpeningTimesPopup : public Popup {
public:
    struct Options {};
    explicit OpeningTimesPopup(const Options& options);

private:
    struct Opening {
        Json record;
        int hour = 0, minute = 0;  // as they are chosen, before they are set
    };
    static Opening openingFrom(const Json& record);
    void fillRow(Ui& row, const Opening& opening) const;
    void openTimePicker(const Opening& opening, bool picksMinutes);
    void saveOpening(const Opening& opening);
    void sendRequest(const RequestType& request, List<Json::Entry> values);
    void loadRecord(const Json& record);

    List<Opening> openings_;
    RowList<Opening> rows_;
};

// An hour or a minute is chosen: one or ten further or back.
class TimePickerPopup : public Popup {
public:
    struct Options {
        bool picksMinutes = false;  // in steps of ten
        int initialValue = 0;
        std::function<void(int value)> onConfirm;
    };
    explicit TimePickerPopup(const Options& options);

private:
    void changeBy(int amount);

    const int maxValue_, valueAfterMax_;
    int value_;
};
