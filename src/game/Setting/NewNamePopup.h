#pragma once
#include "ui/Popup.h"

// The player enters a new name and has to confirm it.
class NewNamePopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name)> onConfirm;
    };
    explicit NewNamePopup(Options options);

private:
    void confirmAndPassName();

    std::function<void(const std::string&)> onConfirm_;
};
