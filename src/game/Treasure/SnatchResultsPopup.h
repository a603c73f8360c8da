#pragma once
#include "data/Json.h"
#include "ui/Popup.h"

// Shows the results of up to ten attempts to snatch a volume. The attempts end as soon as one succeeds.
class SnatchResultsPopup : public Popup {
public:
    struct Options {
        Json reply;
        int wantedVolumeId;
    };
    explicit SnatchResultsPopup(const Options& options);

protected:
    void goBack() override;

private:
    const bool hasFoundVolume_;
};
