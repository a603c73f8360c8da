#pragma once
#include "ui/Popup.h"

// Asks for a new name, and once more whether it shall be that one.
class RenameBox : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name)> done;
    };
    explicit RenameBox(Options options);

private:
    void confirm();

    std::function<void(const std::string&)> done_;
};
