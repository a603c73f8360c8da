#pragma once

// While an instance exists, popups opened by `openPopup` wait for the next scene, which is being built.
class PopupDeferral {
public:
    PopupDeferral();
    ~PopupDeferral();
    PopupDeferral(const PopupDeferral&) = delete;
};
