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

// Finds the nodes of one or several layouts by name and changes them. If a node is missing, destroyed or of another
// type, the access is logged and goes to an invisible placeholder, so the rest of the screen keeps working.
class NamedNodes {
public:
    NamedNodes() = default;
    virtual ~NamedNodes() = default;
    NamedNodes(const NamedNodes&) = delete;

    Node& operator[](std::string_view name) { return get<Node>(name); }
    template <class T>
    T& get(std::string_view name) {
        if (T* node = dynamic_cast<T*>(find(name))) return *node;
        return static_cast<T&>(logAndGetPlaceholder(name, typeid(T), &makeBlank<T>));
    }
    Node* find(std::string_view name) const;  // Null, without a log line, if there is no such node.
    bool has(std::string_view name) const { return find(name); }

    // Sets the text of a `Text` or the title of a `Button`.
    void setText(std::string_view name, std::string text, std::optional<AdaptiveColor> color = {});
    void setVisible(std::string_view name, bool visible = true);
    void setEnabled(std::string_view name, bool enabled = true);
    void setPicture(std::string_view name, const std::string& pictureName);
    void setShare(std::string_view name, float filledShare);  // For a `Gauge`, from 0 to 1.

    // Visits the nodes that exist among star1 to star5:
    //     ui.forEach("star", 1, 5, [&](Node& star, int number) { … });
    template <class F>
    void forEach(std::string_view namePrefix, int firstNumber, int lastNumber, F visit) {
        for (int number = firstNumber; number <= lastNumber; ++number)
            if (Node* node = find(std::string(namePrefix) + std::to_string(number))) visit(*node, number);
    }

    // An animation of the layout's file, to be run on the layout's root:
    //     runAction(root, ui.animation("open"), [this] { … });
    Action animation(std::string_view animationName) const;

    // These are called while a layout loads. An entry with the same name is replaced.
    void add(std::string name, Node& node);
    void addAnimation(std::string animationName, Action animation);
    void addLayoutName(std::string layoutName) { layoutNames_.push_back(std::move(layoutName)); }

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    struct Placeholder {
        std::string name;
        const std::type_info& type;
        std::unique_ptr<Node> node;
    };
    template <class T>
    static std::unique_ptr<Node> makeBlank() {
        if constexpr (std::is_default_constructible_v<T>)
            return std::make_unique<T>();
        else
            return std::make_unique<T>("");
    }
    Node& logAndGetPlaceholder(std::string_view name, const std::type_info& type, std::unique_ptr<Node> (*make)());
    std::string layoutNames() const;

    std::unordered_map<std::string, WeakRef<Node>, Hash, std::equal_to<>> nodes_;
    std::map<std::string, Action, std::less<>> animations_;
    std::vector<std::string> layoutNames_;
    std::vector<Placeholder> placeholders_;
};
