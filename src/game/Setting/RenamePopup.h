#pragma once
#include "ui/Popup.h"

// Asks for a new name, and once more whether it shall be that one.
class RenamePopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name)> onConfirm;
    };
    explicit RenamePopup(Options options);

private:
    void askIfSure();

    std::function<void(const std::string&)> onConfirm_;
};
