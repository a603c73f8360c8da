#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>

#include "engine/Context.h"
#include "engine/Control.h"
#include "engine/Layout.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Tabs.h"
#include "ui/Ui.h"

// The sounds that all screens use.
namespace sfx {
inline constexpr const char *confirm = "u_queding", *close = "u_guanbi", *tab = "u_yeqian", *none = "";
}

// Popups declare a struct `Options` if their values need names at the call. The others are opened with the arguments of
// their constructor.
template <class P>
concept WithoutOptions = !requires {
    typename P::Options;
};

// The common base of scenes, pages and popups: named nodes from layouts, taps with sounds, and requests and popups that
// end with the screen.
class UiController {
public:
    Ui ui;

    // Requests the data of the screen again. It is also called by `NoticeKey::offersChanged`.
    virtual void refetch() {}

protected:
    explicit UiController(Widget& widget);
    ~UiController() = default;

    // Adds a layout to the center of `parent`, and its nodes to `ui`.
    Node& addLayout(const std::string& layoutName, Node& parent, Size size = {});

    // The handler is not called after the screen has been closed. Without a sound in the options, taps sound like
    // `sfx::confirm`.
    Button& onTap(std::string_view buttonName, Scope::Handler handler, TapOptions options = {}) {
        return onTap(ui[buttonName], std::move(handler), std::move(options));
    }
    Button& onTap(Node& node, Scope::Handler handler, TapOptions options = {});

    // Names a control for the guide, which points at it while it is on the screen.
    void nameForGuide(const std::string& guideKey, std::string_view nodeName) { nameForGuide(guideKey, ui[nodeName]); }
    void nameForGuide(const std::string& guideKey, Node& node);

    void send(const RequestType& requestType, List<Json::Entry> values = {}, ReplyHandlers handlers = {}) {
        ::send(widget_, requestType, std::move(values), std::move(handlers));
    }

    // Opens a popup above this screen. Its callbacks are not called after this screen has been closed.
    //     open<CountPopup>({.maxCount = 99, .onConfirmed = [this](int n) { buy(n); }});
    template <class P>
    P& open(typename P::Options options = {}) {
        return static_cast<P&>(addPopup(std::make_unique<P>(std::move(options))));
    }
    //     open<VolumePopup>(volume);
    template <WithoutOptions P, class... Arguments>
    P& open(Arguments&&... arguments) {
        return static_cast<P&>(addPopup(std::make_unique<P>(std::forward<Arguments>(arguments)...)));
    }
    // Returns the popup of this type that is already open, or opens one.
    template <class P>
    P& findOrOpen(typename P::Options options = {}) {
        P* const existing = findOpen<P>();
        return existing ? *existing : open<P>(std::move(options));
    }
    template <WithoutOptions P, class... Arguments>
    P& findOrOpen(Arguments&&... arguments) {
        P* const existing = findOpen<P>();
        return existing ? *existing : open<P>(std::forward<Arguments>(arguments)...);
    }

    // Turns the named buttons into tabs. `tryShowTab` is called for each tap, but not for the tab that is selected at
    // first. If it returns false, the selection does not change.
    template <class F>
    void setUpTabs(std::initializer_list<const char*> buttonNames, F tryShowTab, int selectedIndex = 0) {
        tabs_.setButtons(
            namedButtons(buttonNames),
            [tryShowTab = std::move(tryShowTab)](int tabIndex) {
                if constexpr (std::is_same_v<std::invoke_result_t<F, int>, bool>) {
                    return tryShowTab(tabIndex);
                } else {
                    tryShowTab(tabIndex);
                    return true;
                }
            },
            selectedIndex);
    }
    Tabs& tabs() { return tabs_; }
    const Tabs& tabs() const { return tabs_; }

private:
    Node& topmostAncestor() const;
    class Popup& addPopup(std::unique_ptr<Popup> popup);
    // Returns null if no popup of this type is open.
    template <class P>
    P* findOpen() const {
        for (const auto& child : topmostAncestor().children())
            if (auto* popup = dynamic_cast<P*>(child.get())) return popup;
        return nullptr;
    }
    List<Button*> namedButtons(std::initializer_list<const char*> names);

    Widget& widget_;
    Tabs tabs_;
};

// The controls that the guide can point at.
class GuideTargets {
public:
    void add(const std::string& guideKey, Node& node) { nodes_[guideKey] = node; }
    // Returns null unless the node is visible.
    Node* findVisible(const std::string& guideKey) const;

private:
    std::unordered_map<std::string, WeakRef<Node>> nodes_;
};

inline GuideTargets& guideTargets() {
    return context().service<GuideTargets>();
}
