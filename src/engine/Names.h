#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/Action.h"
#include "engine/Node.h"

// The named nodes of one or several layouts, and short ways to write to them. A name that is missing, is gone or
// belongs to another kind of node gives one that does nothing, and a line in the log: a mistake costs one control, not
// the screen.
class Names {
public:
    Names() = default;
    virtual ~Names() = default;
    Names(const Names&) = delete;

    Node& operator[](std::string_view name) { return get<Node>(name); }
    template <class T>
    T& get(std::string_view name) {
        if (T* node = dynamic_cast<T*>(find(name))) return *node;
        return static_cast<T&>(standIn(name, typeid(T), &blank<T>));
    }
    Node* find(std::string_view name) const;  // null if there is none
    bool has(std::string_view name) const { return find(name); }

    void text(std::string_view name, std::string text, std::optional<Ink> color = {});  // also a button's title
    void show(std::string_view name, bool shown = true);
    void enable(std::string_view name, bool enabled = true);
    void picture(std::string_view name, const std::string& file);
    void share(std::string_view name, float share);  // how full a gauge is, 0 to 1

    // each("star", 1, 5, [&](Node& star, int number) { … }) for star1 to star5; those that are missing are passed over.
    template <class F>
    void each(std::string_view start, int first, int last, F what) {
        for (int number = first; number <= last; ++number)
            if (Node* node = find(std::string(start) + std::to_string(number))) what(*node, number);
    }

    // A movement that the layout describes, to be run on its root: run(root, ui.motion("open"), [this] { … });
    Action motion(std::string_view name) const;

    // For those who fill it; a name that is there already gets the new node.
    void add(std::string name, Node& node);
    void addMotion(std::string name, Action motion);
    void addLayout(std::string file) { layouts_.push_back(std::move(file)); }

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    struct StandIn {
        std::string name;
        const std::type_info& type;
        std::unique_ptr<Node> node;
    };
    template <class T>
    static std::unique_ptr<Node> blank() {
        if constexpr (std::is_default_constructible_v<T>)
            return std::make_unique<T>();
        else
            return std::make_unique<T>("");
    }
    Node& standIn(std::string_view name, const std::type_info& type, std::unique_ptr<Node> (*make)());
    std::string layouts() const;

    std::unordered_map<std::string, Ref<Node>, Hash, std::equal_to<>> nodes_;
    std::map<std::string, Action, std::less<>> motions_;
    std::vector<std::string> layouts_;
    std::vector<StandIn> standIns_;
};
