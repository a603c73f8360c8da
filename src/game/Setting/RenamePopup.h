#pragma once
#include "ui/Popup.h"

// The player enters a new name and has to confirm it.
class RenamePopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name)> onConfirm;
    };
    explicit RenamePopup(Options options);

private:
    void confirmThenNotifyOpener();

    std::function<void(const std::string&)> onConfirm_;
};
