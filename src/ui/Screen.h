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
inline constexpr const char* offersChanged = "offers.changed";

// What scenes, pages and popups have in common: named controls from their layouts, taps with their sound, requests and
// popups that end with them.
class Screen {
public:
    Ui ui;

    // Asks anew for what it shows, which may be another by now. It comes by itself with `offersChanged`.
    virtual void renew() {}

protected:
    explicit Screen(Widget& self);
    ~Screen() = default;

    // A layout in the middle of the node, its names added to `ui`.
    Node& load(const std::string& layout, Node& parent, Size size = {});

    // The handler is silent once the screen is gone. Without a sound of its own a tap sounds like "confirm".
    Button& onTap(std::string_view name, Scope::Handler what, Tap how = {}) {
        return onTap(ui[name], std::move(what), std::move(how));
    }
    Button& onTap(Node& node, Scope::Handler what, Tap how = {});

    // The guided start finds a control by this key while it is on the screen.
    void guide(const std::string& key, std::string_view name) { guide(key, ui[name]); }
    void guide(const std::string& key, Node& node);

    void send(const Request& request, List<Value::Entry> values = {}, Answer answer = {}) {
        ::send(self_, request, std::move(values), std::move(answer));
    }

    // A popup over this screen. What it calls back is silent once this screen is gone.
    //     open<CountBox>({.max = 99, .done = [this](int n) { buy(n); }});
    template <class P>
    P& open(typename P::Options options = {}) {
        auto popup = std::make_unique<P>(std::move(options));
        P& opened = *popup;
        show(std::move(popup));
        return opened;
    }
    // The same, but only if none of its kind is open here; then that one.
    template <class P>
    P& openOnce(typename P::Options options = {}) {
        for (const auto& child : root().children())
            if (auto* there = dynamic_cast<P*>(child.get())) return *there;
        return open<P>(std::move(options));
    }

    // The named buttons as tabs. `chosen` comes with each tap, not for `first`; when it returns false the mark stays.
    template <class F>
    void tabs(std::initializer_list<const char*> names, F chosen, int first = 0) {
        tabs_.set(
            buttons(names),
            [chosen = std::move(chosen)](int tab) {
                if constexpr (std::is_same_v<std::invoke_result_t<F, int>, bool>)
                    return chosen(tab);
                else
                    return chosen(tab), true;
            },
            first);
    }
    Tabs& tabs() { return tabs_; }
    const Tabs& tabs() const { return tabs_; }

private:
    Node& root() const;
    void show(std::unique_ptr<class Popup> popup);
    List<Button*> buttons(std::initializer_list<const char*> names);

    Widget& self_;
    Tabs tabs_;
};

// Where the guided start finds the controls it points at. An entry counts while its node is on the stage.
class Guided {
public:
    void add(const std::string& key, Node& node) { nodes_[key] = node; }
    Node* find(const std::string& key) const;

private:
    std::unordered_map<std::string, Ref<Node>> nodes_;
};

inline Guided& guided() {
    return context().service<Guided>();
}
