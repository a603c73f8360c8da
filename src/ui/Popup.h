#pragma once
#include "engine/List.h"
#include "ui/Screen.h"

// How high things lie over a scene.
namespace above {
inline constexpr int popup = 100, guide = 11000, tip = 3000000;
}

// A panel over the screen that takes all touches until it is closed. Derived popups name their layout, attach their
// handlers and answer through `tell`. Once closed they can ask and open nothing more: what follows is the opener's.
class Popup : public Widget, public Screen {
public:
    struct Frame {
        std::string layout;
        Size size;  // for the layout; 0: as it says
        Color shade = {0, 0, 0, 170};
        List<std::string> closers = {"closeBtn", "backBtn"};  // those of them that the layout has
        bool closesOnShade = true;  // a tap beside the panel does it; false where something has to be decided
        bool grows = true;          // from small to full as it opens
        bool shines = false;        // light behind the panel: the news are good
        int z = above::popup;
    };

    explicit Popup(const Frame& frame);

    void close();                 // also from within its own handlers; what was seen of it fades afterwards
    void onClosed(Handler what);  // once, however it was closed
    Node& panel() const { return *panel_; }

    bool touchBegan(const Touch&) override { return true; }
    void touchEnded(const Touch& touch) override;
    bool wheel(float) override { return true; }
    bool key(Key key) override;

protected:
    virtual void back() { close(); }  // the back key
    void onEnter() override;

    // Calls back whoever opened the popup, if that screen is still there.
    template <class F, class... A>
    void tell(const F& what, A&&... args) const {
        if (what && (!opener_ || (*opener_)())) begun_.goOn([&] { what(std::forward<A>(args)...); });
    }

private:
    friend Screen;
    void closeByTapBeside();
    Button* obviousButton();  // that Enter presses

    Node* panel_ = nullptr;
    List<Ref<Button>> closers_;
    std::optional<Scope::Watch> opener_;
    Begun begun_;  // by the control that it was opened with
    Handler closed_;
    bool closesOnShade_, closing_ = false;
};

// Puts a popup over the scene that runs, for those who are no screen themselves.
//     openPopup<RankingBox>({.title = …}).onClosed(…);
void openPopup(std::unique_ptr<Popup> popup);
template <class P>
P& openPopup(typename P::Options options = {}) {
    auto popup = std::make_unique<P>(std::move(options));
    P& opened = *popup;
    openPopup(std::move(popup));
    return opened;
}
