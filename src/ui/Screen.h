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

// The sounds that every screen shares.
namespace sfx {
inline constexpr const char *confirm = "u_queding", *close = "u_guanbi", *tab = "u_yeqian", *none = "-";
}

// Posted when a payment has arrived, and when a new day begins: what the player may take, buy and do is another then.
inline constexpr const char* offersChangedNotice = "offers.changed";

// What scenes, pages and popups have in common: named controls from their layouts, taps with their sound, requests and
// popups that end with them.
class Screen {
public:
    Ui ui;

    // Asks anew for what it shows, which may be another by now. It comes by itself with `offersChangedNotice`.
    virtual void refetch() {}

protected:
    explicit Screen(Widget& widget);
    ~Screen() = default;

    // A layout in the middle of the node, its names added to `ui`.
    Node& addLayout(const std::string& layoutName, Node& parent, Size size = {});

    // The handler is silent once the screen is gone. Without a sound of its own a tap sounds like "confirm".
    Button& onTap(std::string_view buttonName, Scope::Handler handler, TapOptions options = {}) {
        return onTap(ui[buttonName], std::move(handler), std::move(options));
    }
    Button& onTap(Node& node, Scope::Handler handler, TapOptions options = {});

    // The guided start finds a control by this key while it is on the screen.
    void nameForGuide(const std::string& guideKey, std::string_view nodeName) { nameForGuide(guideKey, ui[nodeName]); }
    void nameForGuide(const std::string& guideKey, Node& node);

    void send(const RequestType& requestType, List<Json::Entry> values = {}, ReplyHandlers handlers = {}) {
        ::send(widget_, requestType, std::move(values), std::move(handlers));
    }

    // A popup over this screen. What it calls back is silent once this screen is gone.
    //     open<CountPopup>({.max = 99, .done = [this](int n) { buy(n); }});
    template <class P>
    P& open(typename P::Options options = {}) {
        auto popup = std::make_unique<P>(std::move(options));
        P& opened = *popup;
        addPopup(std::move(popup));
        return opened;
    }
    // The same, but only if none of its kind is open here; then that one.
    template <class P>
    P& openOnce(typename P::Options options = {}) {
        for (const auto& child : root().children())
            if (auto* existing = dynamic_cast<P*>(child.get())) return *existing;
        return open<P>(std::move(options));
    }

    // The named buttons as tabs. `chosen` comes with each tap, not for `first`; when it returns false the mark stays.
    template <class F>
    void tabs(std::initializer_list<const char*> buttonNames, F onChosen, int firstIndex = 0) {
        tabs_.setButtons(
            namedButtons(buttonNames),
            [onChosen = std::move(onChosen)](int tabIndex) {
                if constexpr (std::is_same_v<std::invoke_result_t<F, int>, bool>)
                    return onChosen(tabIndex);
                else
                    return onChosen(tabIndex), true;
            },
            firstIndex);
    }
    Tabs& tabs() { return tabs_; }
    const Tabs& tabs() const { return tabs_; }

private:
    Node& root() const;
    void addPopup(std::unique_ptr<class Popup> popup);
    List<Button*> namedButtons(std::initializer_list<const char*> names);

    Widget& widget_;
    Tabs tabs_;
};

// Where the guided start finds the controls it points at. An entry counts while its node is on the stage.
class GuideTargets {
public:
    void add(const std::string& guideKey, Node& node) { nodes_[guideKey] = node; }
    Node* find(const std::string& guideKey) const;

private:
    std::unordered_map<std::string, WeakRef<Node>> nodes_;
};

inline GuideTargets& guideTargets() {
    return context().service<GuideTargets>();
}
