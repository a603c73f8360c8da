#pragma once

// While the next scene is being built, popups that are opened for whatever scene runs wait for that one.
class PopupDeferral {
public:
    PopupDeferral();
    ~PopupDeferral();
    PopupDeferral(const PopupDeferral&) = delete;
};
