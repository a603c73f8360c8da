#pragma once
#include "engine/List.h"
#include "ui/UiController.h"

// The z-order of popups, the guide and messages above a scene.
namespace zLevel {
inline constexpr int popup = 100, guide = 11000, messages = 3000000;
}

// A panel above the screen that receives all input until it is closed. Derived popups name their layout, set their
// handlers and call back with `notifyOpener`. A closed popup cannot send requests or open popups; the screen that
// opened it has to do that.
class Popup : public Widget, public UiController {
public:
    struct PanelOptions {
        std::string layout;
        // Dimensions that are 0 are taken from the layout.
        Size panelSize;
        Color shadeColor = {0, 0, 0, 170};
        // Names that the layout does not contain are ignored.
        List<std::string> closeButtonNames = {"closeBtn", "backBtn"};
        // Popups in which the player has to decide something do not close on such a tap.
        bool closesOnTapOutside = true;
        bool zoomsIn = true;
        // Lets light shine behind the panel.
        bool hasGlow = false;
        int zOrder = zLevel::popup;
    };

    explicit Popup(const PanelOptions& options);

    // The popup's own handlers may call this.
    void close();
    // The handler is called once, whichever way the popup is closed.
    void setCloseHandler(Handler handler);
    Node& panel() const { return *panel_; }

    bool touchBegan(const Touch&) override { return true; }
    void touchEnded(const Touch& touch) override;
    bool handleWheel(float) override { return true; }
    bool handleKey(Key key) override;

protected:
    // The back key and the close buttons call this.
    virtual void goBack() { close(); }
    void onEnterActiveScene() override;

    // Calls a handler of the screen that opened the popup, if that screen still exists.
    template <class F, class... A>
    void notifyOpener(const F& handler, A&&... arguments) const {
        if (handler && (!isOpenerAlive_ || (*isOpenerAlive_)()))
            openingControl_.runExtendingBlock([&] { handler(std::forward<A>(arguments)...); });
    }

private:
    friend UiController;
    void pressCloseButtonOrGoBack();
    // Returns the button that Enter presses, or null.
    Button* confirmButton();

    Node* panel_ = nullptr;
    List<WeakRef<Button>> closeButtons_;
    std::optional<Scope::AliveCheck> isOpenerAlive_;
    // While a request of the opener runs, this keeps the control that opened the popup blocked.
    TouchedControlBlocker openingControl_;
    Handler onClosed_;
    bool closesOnTapOutside_, isClosing_ = false;
};

// Opens a popup above the current scene, for callers that are no screens themselves.
//     openPopup<RankingPopup>({.title = …}).setCloseHandler(…);
Popup& openPopup(std::unique_ptr<Popup> popup);
template <class P>
P& openPopup(typename P::Options options = {}) {
    return static_cast<P&>(openPopup(std::make_unique<P>(std::move(options))));
}
template <WithoutOptions P, class... Arguments>
P& openPopup(Arguments&&... arguments) {
    return static_cast<P&>(openPopup(std::make_unique<P>(std::forward<Arguments>(arguments)...)));
}
