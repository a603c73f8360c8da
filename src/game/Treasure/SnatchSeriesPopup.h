#pragma once
#include "data/Json.h"
#include "ui/Popup.h"

// How ten tries at a volume went, or fewer, if it was there before.
class SnatchSeriesPopup : public Popup {
public:
    struct Options {
        Json reply;
        int volume;
    };
    explicit SnatchSeriesPopup(const Options& options);

protected:
    void goBack() override;

private:
    const bool hasFoundVolume_;
};
