#pragma once
#include "engine/List.h"
#include "ui/Screen.h"

// How high things lie over a scene.
namespace zLevel {
inline constexpr int popup = 100, guide = 11000, tip = 3000000;
}

// A panel over the screen that takes all touches until it is closed. Derived popups name their layout, attach their
// handlers and answer through `tell`. Once closed they can ask and open nothing more: what follows is the opener's.
class Popup : public Widget, public Screen {
public:
    struct PanelOptions {
        std::string layout;
        Size panelSize;  // for the layout; 0: as it says
        Color shadeColor = {0, 0, 0, 170};
        List<std::string> closeButtonNames = {"closeBtn", "backBtn"};  // those of them that the layout has
        bool closesOnTapBeside = true;  // a tap beside the panel does it; false where something has to be decided
        bool zoomsIn = true;            // from small to full as it opens
        bool hasGlow = false;           // light behind the panel: the news are good
        int zOrder = zLevel::popup;
    };

    explicit Popup(const PanelOptions& options);

    void close();                    // also from within its own handlers; what was seen of it fades afterwards
    void onClosed(Handler handler);  // once, however it was closed
    Node& panel() const { return *panel_; }

    bool touchBegan(const Touch&) override { return true; }
    void touchEnded(const Touch& touch) override;
    bool handleWheel(float) override { return true; }
    bool handleKey(KeyPtr key) override;

protected:
    virtual void goBack() { close(); }  // the back key
    void onEnter() override;

    // Calls back whoever opened the popup, if that screen is still there.
    template <class F, class... A>
    void notifyOpener(const F& handler, A&&... arguments) const {
        if (handler && (!isOpenerAlive_ || (*isOpenerAlive_)()))
            openingControl_.run([&] { handler(std::forward<A>(arguments)...); });
    }

private:
    friend Screen;
    void handleTapBeside();
    Button* confirmButton();  // that Enter presses

    Node* panel_ = nullptr;
    List<WeakRef<Button>> closeButtons_;
    std::optional<Scope::AliveCheck> isOpenerAlive_;
    TouchedControlBlock openingControl_;  // by the control that it was opened with
    Handler onClosed_;
    bool closesOnTapBeside_, isClosing_ = false;
};

// Puts a popup over the scene that runs, for those who are no screen themselves.
//     openPopup<RankingPopup>({.title = …}).onClosed(…);
void openPopup(std::unique_ptr<Popup> popup);
template <class P>
P& openPopup(typename P::Options options = {}) {
    auto popup = std::make_unique<P>(std::move(options));
    P& opened = *popup;
    openPopup(std::move(popup));
    return opened;
}
