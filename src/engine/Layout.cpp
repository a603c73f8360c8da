#include "engine/Layout.h"

#include <fmt/format.h>

#include <map>
#include <set>

#include "engine/LayoutFiles.h"
#include "engine/Line.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "engine/ScrollView.h"
#include "engine/Stage.h"

namespace {

// Runs on another node than the one that its scope knows of.
class Elsewhere : public Motion {
public:
    Elsewhere(Ref<Node> node, const Action& what) : node_(std::move(node)), motion_(what.start()) {}
    double advance(Act&, double seconds) override {
        if (!node_) return seconds;
        if (!act_) act_.emplace(*node_);
        return motion_->advance(*act_, seconds);
    }

private:
    Ref<Node> node_;
    std::unique_ptr<Motion> motion_;
    std::optional<Act> act_;
};

// Moves a node away from its place and back. All such movements of a node share `shift`, how far it is away: so it
// finds back even after one that was cut short, or when the code has given it another place.
Action slide(double seconds, Point to, const std::shared_ptr<Point>& shift, Ease ease) {
    const auto set = [to, shift, from = std::optional<Point>()](Node& node, float share) mutable {
        if (!from) from = *shift;
        const Point now = *from + (to - *from) * share;
        node.setPosition(node.position() + now - *shift);
        *shift = now;
    };
    return tween(seconds, set, ease);
}

// What stays in place when a text gets longer: it goes on to where there is room.
Point heldSide(const Text& text, const Box& around, bool atRightEnd) {
    if (around.flow == Box::Flow::Row) return {atRightEnd ? 1.f : 0.f, 0.5f};
    const float along = float(text.style().align) / 2, bottom = around.side[1].align;
    const bool alone = around.flow == Box::Flow::Stack || around.parts.size() == 1;
    return {along, alone || bottom == 1 ? 1 - bottom : 1};
}

// A picture that the code will choose has no shape yet. It gets one as soon as one side is known.
void makeSquare(Box& picture) {
    Box::Side &x = picture.side[0], &y = picture.side[1];
    if (x.wanted && x.wanted->share == 0 && !y.wanted && y.weight == 0) y.wanted = x.wanted;
    if (y.wanted && y.wanted->share == 0 && !x.wanted && x.weight == 0) x.wanted = y.wanted;
}

// Whoever writes a layout learns that it is too small for what is in it, before a player sees it. What lines up again
// may hold more than it shows.
void complainOfCrowd(const Node& node, Box& group) {
    constexpr float mayStickOut = 3;
    const Element* const element = std::exchange(group.element, nullptr);
    if (!element || dynamic_cast<const Line*>(&node)) return;
    for (const int axis : {0, 1}) {
        const float needed = group.inAll(axis, &Box::Side::size), room = group.side[axis].size;
        const char* const way = axis == 0 ? "wide" : "high";
        if (needed > room + mayStickOut)
            element->complain(fmt::format("is {:.0f} points {} and holds {:.0f}", room, way, needed));
    }
}

// Builds one layout: first the boxes, which find their sizes and places, then the tree of nodes.
class Loader {
public:
    explicit Loader(Names& names) : names_(names) {}
    std::unique_ptr<Node> load(const Element& root, Size size);

private:
    // What a scroller holds, arranged once its own size is known.
    struct Inside {
        Node* scroller;
        std::string way;
        Box box;
    };

    // `follows`: it is within a group that lines up again.
    Box build(const Element& e, const Box* around, bool needsNode, bool follows);
    std::unique_ptr<Node> makeGroup(const Element& e, bool needsNode, bool follows) const;
    void readSides(const Element& e, const Box* around, Box& box) const;
    void readGroup(const Element& e, Box& box) const;
    void dress(const Element& e, Node& node);
    std::unique_ptr<Node> finish(Box& box);
    void fill(Node& node, Box& box);
    void keep(Box& box);
    void fillScrolls();
    void addMotion(const Element& e, Node& root);
    Action step(const Element& e, Node& node);

    Names& names_;
    std::set<std::string> named_;
    std::vector<const Element*> motions_;
    std::vector<Inside> scrolls_;
    std::map<Node*, std::shared_ptr<Point>> shifts_;  // of nodes that motions move
};

std::unique_ptr<Node> Loader::load(const Element& root, Size size) {
    Box whole = build(root, nullptr, true, false);
    whole.arrange(size, stage().size());
    std::unique_ptr<Node> node = finish(whole);
    whole.put({});
    node->setPosition({node->anchor().x * node->size().width, node->anchor().y * node->size().height});
    fillScrolls();
    keep(whole);
    for (const Element* motion : motions_) addMotion(*motion, *node);
    return node;
}

Box Loader::build(const Element& e, const Box* around, bool needsNode, bool follows) {
    static const std::map<std::string, Box::Flow, std::less<>> groups{{"row", Box::Flow::Row},
                                                                      {"column", Box::Flow::Column},
                                                                      {"panel", Box::Flow::Column},
                                                                      {"stack", Box::Flow::Stack},
                                                                      {"free", Box::Flow::Stack}};
    Box box;
    bool known = true;
    readSides(e, around, box);
    if (const auto maker = layoutElements().find(e.kind()); maker != layoutElements().end()) {
        box.node = maker->second(e);
        if (!box.node && needsNode) box.node = std::make_unique<Node>();
    } else {
        const auto group = groups.find(e.kind());
        known = group != groups.end();
        if (!known) e.complain("is no element that layouts know");
        box.group = true;
        box.flow = known ? group->second : Box::Flow::Stack;
        follows = e.yes("follow", follows);
        box.node = makeGroup(e, needsNode, follows);
        box.element = &e;
        readGroup(e, box);
    }
    if (dynamic_cast<Picture*>(box.node.get()) && !box.group && box.node->size() == Size{}) makeSquare(box);
    if (auto* text = dynamic_cast<Text*>(box.node.get())) {
        const float share = !around ? 0.5f : around->flow == Box::Flow::Row ? 0 : around->side[0].align;
        TextStyle style = text->style();
        style.align = e.has("align") ? Align(e.oneOf("align", {"left", "center", "right"})) : Align(int(share * 2));
        text->setStyle(style);
    }
    if (box.node) dress(e, *box.node);

    auto* pages = dynamic_cast<PageView*>(box.node.get());
    auto* scroll = dynamic_cast<ScrollView*>(box.node.get());
    Box inside;
    if (pages || scroll) {
        inside.flow = Box::Flow::Column;
        inside.group = true;
        readGroup(e, inside);
    }
    Box& holder = pages || scroll ? inside : box;
    for (const Element& child : e.children()) {
        if (child.kind() == "motion")
            motions_.push_back(&child);
        else
            holder.parts.push_back(build(child, &holder, pages, follows && &holder == &box));
    }
    if (pages || scroll) scrolls_.push_back({box.node.get(), e.text("way"), std::move(inside)});
    if (known) e.complainOfUnread();
    return box;
}

// Rows and columns without a name or look of their own need no node, so that all in a panel share its points.
std::unique_ptr<Node> Loader::makeGroup(const Element& e, bool needsNode, bool follows) const {
    for (const char* own :
         {"picture", "follow", "name", "z", "visible", "opacity", "scale", "rotation", "anchor", "clip", "ground"})
        needsNode = needsNode || e.has(own);
    if (!needsNode) return nullptr;
    if (follows) return std::make_unique<Line>(e.text("picture"));
    return e.has("picture") ? std::make_unique<Picture>(e.text("picture")) : std::make_unique<Node>();
}

void Loader::readSides(const Element& e, const Box* around, Box& box) const {
    const auto first = [&](std::string_view key) -> std::optional<Length> {
        const std::vector<Length> all = e.lengths(key);
        return all.empty() ? std::nullopt : std::optional(all.front());
    };
    const float grow = e.number("grow");
    for (const int axis : {0, 1}) {
        Box::Side& side = box.side[axis];
        const char* const size = axis == 0 ? "width" : "height";
        if (e.text(size) == "fill")
            side.weight = 1;
        else
            side.wanted = first(size);
        if (around && around->runs(axis) && grow > 0 && !side.wanted) side.weight = grow;
        side.least = e.number(axis == 0 ? "minWidth" : "minHeight");
        side.place = first(axis == 0 ? "x" : "y");
    }
    if (const std::vector<Length> at = e.lengths("at"); at.size() == 2) {
        box.side[0].place = at[0];
        box.side[1].place = at[1];
    }
    if (const std::vector<Length> anchor = e.lengths("anchor"); anchor.size() == 2)
        box.anchor = Point{anchor[0].of(1), anchor[1].of(1)};
}

void Loader::readGroup(const Element& e, Box& box) const {
    Box::Side &x = box.side[0], &y = box.side[1];
    std::vector<Length> padding = e.lengths("padding");
    if (padding.size() == 1) padding.push_back(padding[0]);
    if (padding.size() == 2) padding.insert(padding.end(), {padding[0], padding[1]});
    if (padding.size() == 4) {
        x.before = padding[0].points;
        y.before = padding[1].points;
        x.after = padding[2].points;
        y.after = padding[3].points;
    }
    box.gap = e.number("gap", 12);
    box.wraps = e.yes("wrap");
    for (const std::string_view word : e.list("align")) {
        static const std::map<std::string_view, std::pair<int, float>> sides{
            {"left", {0, 0}}, {"center", {0, 0.5f}}, {"right", {0, 1}},
            {"top", {1, 0}},  {"middle", {1, 0.5f}}, {"bottom", {1, 1}}};
        const auto found = sides.find(word);
        if (found != sides.end())
            box.side[found->second.first].align = found->second.second;
        else if (word == "spread")
            x.spread = y.spread = true;
        else
            e.complain(fmt::format("cannot align things \"{}\"", word));
    }
}

// What any node may have.
void Loader::dress(const Element& e, Node& node) {
    const std::string name = e.text("name");
    if (!name.empty()) {
        if (!named_.insert(name).second) e.complain("has a name that is there already: " + name);
        node.setName(name);
        names_.add(name, node);
    }
    node.setZ(int(e.number("z", float(node.z()))));
    node.setVisible(e.yes("visible", node.visible()));
    node.setOpacity(e.number("opacity", node.opacity()));
    node.setRotation(e.number("rotation", node.rotation()));
    node.setClip(e.yes("clip", node.clips()));
    if (e.has("ground")) node.setGround(Ground(e.oneOf("ground", {"dark", "paper"})));
    if (const std::vector<Length> scale = e.lengths("scale"); !scale.empty())
        node.setScale(scale.front().of(1), scale.back().of(1));
    if (auto* control = dynamic_cast<Control*>(&node)) control->setEnabled(e.yes("enabled", true));
}

std::unique_ptr<Node> Loader::finish(Box& box) {
    std::unique_ptr<Node> node = std::move(box.node);
    const Size size{box.side[0].size, box.side[1].size};
    const bool picture = dynamic_cast<Picture*>(node.get());
    const bool given = box.group || box.side[0].firm || box.side[1].firm;
    if (picture && given) node->setSize({});  // being given one, it keeps it whatever it shows later
    if (picture || box.group) node->setSize(size);
    node->setAnchor(box.anchor.value_or(Point{0.5f, 0.5f}));

    box.settled = Ref<Node>(*node);
    fill(*node, box);
    return node;
}

void Loader::fill(Node& node, Box& box) {
    complainOfCrowd(node, box);
    bool pushed = box.side[0].align == 1;  // to the right end
    for (Box& part : box.parts) {
        const Box::Side& x = part.side[0];
        const bool last = &part == &box.parts.back();
        if (part.node && !part.anchor && !part.placed()) {
            if (const auto* text = dynamic_cast<Text*>(part.node.get()))
                part.anchor = heldSide(*text, box, pushed && last);
            else if (x.size == 0)  // the code will fill it
                part.anchor = Point{box.side[0].align, 0.5f};
        }
        pushed = pushed || x.grow > 0;
        if (part.node)
            node.add(finish(part));
        else
            fill(node, part);
    }
}

// Groups that line up again need their boxes for as long as they live.
void Loader::keep(Box& box) {
    if (auto* line = dynamic_cast<Line*>(box.thing())) return line->keep(std::move(box));
    for (Box& part : box.parts) keep(part);
}

// From the outside in, since each must know its own size first.
void Loader::fillScrolls() {
    for (; !scrolls_.empty(); scrolls_.pop_back()) {
        auto& [node, way, inside] = scrolls_.back();
        const Size view = node->size();
        if (auto* pages = dynamic_cast<PageView*>(node)) {
            for (Box& page : inside.parts) {
                page.arrange(view, view);
                std::unique_ptr<Node> made = finish(page);
                page.put({});
                pages->addPage(std::move(made));
            }
        } else if (auto* scroll = dynamic_cast<ScrollView*>(node)) {
            const bool wide = way == "horizontal" || way == "both", high = way != "horizontal";
            inside.arrange({wide ? 0 : view.width, high ? 0 : view.height}, view);
            fill(scroll->content(), inside);
            inside.put({});
            scroll->setContentSize({inside.side[0].size, inside.side[1].size});
        }
        keep(inside);
    }
}

// All steps run at once, each after its own wait, on the nodes that they name.
void Loader::addMotion(const Element& e, Node& root) {
    std::vector<Action> steps;
    for (const Element& child : e.children()) {
        Node* node = child.has("node") ? names_.find(child.text("node")) : &root;
        if (node)
            steps.push_back(step(child, *node));
        else
            child.complain("finds no " + child.text("node"));
        child.complainOfUnread();
    }
    Action all = atOnce(std::move(steps));
    if (e.yes("loop")) all = forever(std::move(all));
    names_.addMotion(e.text("name"), Action([all] { return all.start(); }, "motion"));
    e.complainOfUnread();
}

// "from" and "to" count from how the layout has the node. Left out, they are how it stands by then and how it belongs.
Action Loader::step(const Element& e, Node& node) {
    const double seconds = e.number("seconds", 0.3f), after = e.number("after");
    constexpr Ease eases[] = {Ease::Out, Ease::In, Ease::InOut, Ease::Linear, Ease::Back, Ease::Bounce, Ease::Elastic};
    const Ease ease = eases[e.oneOf("ease", {"out", "in", "inout", "linear", "back", "bounce", "elastic"})];
    std::function<Action(double, const char*)> go;
    if (e.kind() == "fade") {
        go = [&](double time, const char* key) { return fadeTo(time, e.number(key, node.opacity()), ease); };
    } else if (e.kind() == "scale") {
        go = [&](double time, const char* key) {
            const float by = e.number(key, 1);
            return scaleTo(time, node.scaleX() * by, node.scaleY() * by, ease);
        };
    } else if (e.kind() == "turn") {
        go = [&](double time, const char* key) { return rotateTo(time, node.rotation() + e.number(key), ease); };
    } else if (e.kind() == "move") {
        auto& shift = shifts_[&node];
        if (!shift) shift = std::make_shared<Point>();
        go = [&](double time, const char* key) {
            const std::vector<Length> by = e.lengths(key);
            return slide(time, by.size() == 2 ? Point{by[0].points, by[1].points} : Point(), shift, ease);
        };
    } else {
        if (e.kind() != "show" && e.kind() != "hide") e.complain("is nothing that a motion can do");
        const bool shown = e.kind() != "hide";
        go = [shown](double, const char*) { return shown ? show() : hide(); };
    }
    std::vector<Action> parts;
    if (e.has("from")) parts.push_back(go(0, "from"));
    parts.push_back(wait(after));
    parts.push_back(go(seconds, "to"));
    return Action([node = Ref<Node>(node), all = inSequence(std::move(parts))] {
        return std::make_unique<Elsewhere>(node, all);
    });
}

// In the place of a layout that cannot be read.
std::unique_ptr<Node> standIn(const std::string& file, Size size) {
    if (size.width <= 0) size.width = 400;
    if (size.height <= 0) size.height = 200;
    auto panel = std::make_unique<Picture>("panel/parchment", size);
    panel->setPosition({size.width / 2, size.height / 2});
    const TextStyle style{.color = rgb(0x3b2a1a), .width = size.width - 40, .align = Align::Center};
    panel->make<Text>(file, style).setPosition(panel->position());
    return panel;
}

}  // namespace

std::unique_ptr<Node> loadLayout(const std::string& file, Names& names, const LayoutOptions& options) {
    names.addLayout(file);
    const auto root = layoutFiles().get(file);
    auto made = root ? Loader(names).load(*root, options.size) : standIn(file, options.size);
    if (made->name().empty()) made->setName(file);  // for whoever looks for the cause of what he sees
    return made;
}
