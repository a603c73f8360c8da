/*
 * Turns the elements of a layout into a tree of nodes with sizes and positions. `loadLayout` hands
 * the root element to a `LayoutBuilder`, which first makes boxes that own the new nodes and lets
 * them compute their sizes. Then the nodes move out of the boxes into the tree, and the boxes
 * place them. The contents of scroll and page views follow, since they need the finished size of
 * their view. Animations come last, when the names are registered and the nodes have the state
 * that the steps refer to.
 */
#include "engine/Layout.h"

#include <fmt/format.h>

#include <map>
#include <set>

#include "engine/LayoutFiles.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/ScrollView.h"
#include "engine/SelfArrangingGroup.h"

namespace {

// Runs an action on a fixed node instead of the node that the scope passes in.
class RunOnOtherNode : public ActionRun {
public:
    RunOnOtherNode(WeakRef<Node> node, const Action& action) : node_(std::move(node)), run_(action.startRun()) {}
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget&, double seconds) override {
        // Without its node, the action counts as finished from the start: the whole time is
        // reported as time since the end.
        if (!node_) return seconds;
        // The target is made at the first advance and then kept for the rest of the run.
        if (!target_) target_.emplace(*node_);
        return run_->advanceAndGetSecondsSinceEnd(*target_, seconds);
    }

private:
    WeakRef<Node> node_;
    std::unique_ptr<ActionRun> run_;
    std::optional<ActionTarget> target_;
};

// Moves a node away from its position and back. All such actions of a node share `shift`, its current distance from
// that position. So the node returns correctly even if an earlier action was stopped or the code has moved the node.
Action slideBy(double seconds, Point targetShift, const std::shared_ptr<Point>& shift, Easing ease) {
    const auto applyShare = [targetShift, shift, startShift = std::optional<Point>()](Node& node, float share) mutable {
        // The start is read at the first step and not when the action is made, so the slide begins
        // wherever an earlier one has left the node.
        if (!startShift) startShift = *shift;
        const Point newShift = *startShift + (targetShift - *startShift) * share;
        // Only the difference to the last shift is added. With a shift of 10 and a target of 0,
        // half the way gives a new shift of 5, so the node moves by -5 from wherever it is now.
        node.setPosition(node.position() + newShift - *shift);
        *shift = newShift;
    };
    return tween(seconds, applyShare, ease);
}

// The anchor for a text without one. It stays in place when the text gets longer, so that the text grows towards the
// free space.
Point fixedPointOf(const Text& text, const LayoutBox& parentBox, bool isAtRightEnd) {
    if (parentBox.flow == LayoutBox::Flow::Row) return {isAtRightEnd ? 1.f : 0.f, 0.5f};
    // Left, center and right are 0, 1 and 2, which gives 0, 0.5 and 1 as the horizontal anchor.
    const float horizontalShare = float(text.style().align) / 2, verticalAlign = parentBox.axes[1].childAlignmentShare;
    const bool isAlone = parentBox.flow == LayoutBox::Flow::Stack || parentBox.children.size() == 1;
    // Alignment counts from the top but anchors count from the bottom, hence the subtraction: a
    // lone text in the middle gets 0.5, one at the bottom gets 0. Among several children of a
    // column, a text that is not at the bottom is held at its upper edge, so that further lines go
    // downwards.
    return {horizontalShare, isAlone || verticalAlign == 1 ? 1 - verticalAlign : 1};
}

// A picture whose file is set later by the code has no aspect ratio yet. If the layout gives only one side, the picture
// becomes a square.
void makeSquare(LayoutBox& picture) {
    LayoutBox::AxisLayout &x = picture.axes[0], &y = picture.axes[1];
    // A side given as a share of the parent is not copied, because the same share of the other
    // side would be another length. A side that grows counts as given, too.
    if (x.requestedSize && x.requestedSize->parentShare == 0 && !y.requestedSize && y.ownGrowWeight == 0)
        y.requestedSize = x.requestedSize;
    if (y.requestedSize && y.requestedSize->parentShare == 0 && !x.requestedSize && x.ownGrowWeight == 0)
        x.requestedSize = y.requestedSize;
}

// Logs a problem if a group is too small for its content. A `SelfArrangingGroup` is exempt, since it may contain nodes
// that are never visible together.
void warnIfOverfull(const Node& node, LayoutBox& group) {
    constexpr float maxOverhang = 3;
    // The pointer is cleared while it is read, since the box may live on in a `SelfArrangingGroup`
    // after loading. Boxes without an element, such as the rows made by wrapping, are not checked.
    const LayoutElement* const element = std::exchange(group.elementWhileLoading, nullptr);
    if (!element || dynamic_cast<const SelfArrangingGroup*>(&node)) return;
    for (const int axis : {0, 1}) {
        // This sums up the final sizes, so it reports what is still too large after shrinking.
        const float needed = group.paddedContentSize(axis, &LayoutBox::AxisLayout::size),
                    available = group.axes[axis].size;
        const char* const dimension = axis == 0 ? "wide" : "high";
        if (needed > available + maxOverhang)
            element->logProblem(fmt::format("is {:.0f} points {} and holds {:.0f}", available, dimension, needed));
    }
}

// Builds one layout in two steps: first the boxes, which compute sizes and positions, then the tree of nodes.
class LayoutBuilder {
public:
    explicit LayoutBuilder(NamedNodes& namedNodes) : namedNodes_(namedNodes) {}
    std::unique_ptr<Node> build(const LayoutElement& root, Size size);

private:
    // The content of a scroll view or page view. It is arranged after the view, whose size it needs.
    struct ScrollContent {
        // Points to a node that a box and later the tree owns. Handing over the ownership does not
        // change its address.
        Node* scroller;
        std::string direction;
        LayoutBox box;
    };

    struct BoxOptions {
        bool needsNode = false;      // Rows and columns may otherwise do without a node of their own.
        bool updatesItself = false;  // True within a group that has follow="yes".
    };
    LayoutBox buildBox(const LayoutElement& element, const LayoutBox* parentBox, BoxOptions options);
    std::unique_ptr<Node> makeGroup(const LayoutElement& element, BoxOptions options) const;
    void readSides(const LayoutElement& element, const LayoutBox* parentBox, LayoutBox& box) const;
    void readGroup(const LayoutElement& element, LayoutBox& box) const;
    void applyCommonAttributes(const LayoutElement& element, Node& node);
    std::unique_ptr<Node> makeNodeTree(LayoutBox& box);
    void addChildNodes(Node& node, LayoutBox& box);
    void storeLayoutBoxes(LayoutBox& box);
    void fillScrollContents();
    void addAnimation(const LayoutElement& element, Node& root);
    Action makeAnimationStep(const LayoutElement& element, Node& node);

    NamedNodes& namedNodes_;
    // Names are compared within one builder, so another layout loaded into the same `namedNodes_`
    // may use a name again without a message.
    std::set<std::string> usedNames_;
    // These point into the element tree, which must therefore exist until `build` returns.
    std::vector<const LayoutElement*> animationElements_;
    std::vector<ScrollContent> scrollContents_;
    // The current displacement of each node that an animation moves.
    std::map<Node*, std::shared_ptr<Point>> shifts_;
};

std::unique_ptr<Node> LayoutBuilder::build(const LayoutElement& root, Size size) {
    // The root needs a node even if it is a plain row, because `makeNodeTree` has to return one.
    LayoutBox whole = buildBox(root, nullptr, {.needsNode = true});
    whole.resizeNodesAndComputeOffsets(size, scenes().sizeForNewScene());
    // The tree must exist before the boxes place anything: `addChildNodes` picks the anchors, and
    // `placeChildNodes` computes the positions from them.
    std::unique_ptr<Node> node = makeNodeTree(whole);
    whole.placeChildNodes({});
    // Puts the lower left corner of the root at the origin: with a centered anchor and 400 by 200
    // points, the position is (200, 100).
    node->setPosition({node->anchor().x * node->size().width, node->anchor().y * node->size().height});
    fillScrollContents();
    storeLayoutBoxes(whole);
    for (const LayoutElement* animation : animationElements_) addAnimation(*animation, *node);
    return node;
}

LayoutBox LayoutBuilder::buildBox(const LayoutElement& element, const LayoutBox* parentBox, BoxOptions options) {
    static const std::map<std::string, LayoutBox::Flow, std::less<>> groups{{"row", LayoutBox::Flow::Row},
                                                                            {"column", LayoutBox::Flow::Column},
                                                                            {"panel", LayoutBox::Flow::Column},
                                                                            {"stack", LayoutBox::Flow::Stack},
                                                                            {"free", LayoutBox::Flow::Stack}};
    LayoutBox box;
    bool isKnownElement = true;
    // The sides depend on the flow of the parent, and so does the alignment of a text below. The
    // parent therefore reads its own attributes before it builds its children.
    readSides(element, parentBox, box);
    if (const auto maker = elementFactories().find(element.tagName()); maker != elementFactories().end()) {
        box.ownedNode = maker->second(element);
        // A factory may return null. A page still needs a node that can be handed to the page
        // view.
        if (!box.ownedNode && options.needsNode) box.ownedNode = std::make_unique<Node>();
    } else {
        const auto group = groups.find(element.tagName());
        isKnownElement = group != groups.end();
        if (!isKnownElement) element.logProblem("is not a known element");
        box.isGroup = true;
        // An unknown element is laid out as a stack, so its children still appear.
        box.flow = isKnownElement ? group->second : LayoutBox::Flow::Stack;
        // The element's own "follow" goes before the value inherited from the group around it, and
        // the result is passed on to the children.
        options.updatesItself = element.isYes("follow", options.updatesItself);
        box.ownedNode = makeGroup(element, options);
        box.elementWhileLoading = &element;
        readGroup(element, box);
    }
    if (dynamic_cast<Picture*>(box.ownedNode.get()) && !box.isGroup && box.ownedNode->size() == Size{}) makeSquare(box);
    if (auto* text = dynamic_cast<Text*>(box.ownedNode.get())) {
        // Without an "align" of its own, a text takes over the horizontal alignment of its parent:
        // a share of 0.5 becomes 1, which is center, and 1 becomes 2, which is right. In a row it
        // starts at the left, and as the root it is centered.
        const float share = !parentBox                                ? 0.5f
                            : parentBox->flow == LayoutBox::Flow::Row ? 0
                                                                      : parentBox->axes[0].childAlignmentShare;
        TextStyle style = text->style();
        style.align = element.hasAttribute("align") ? Align(element.choiceIndex("align", {"left", "center", "right"}))
                                                    : Align(int(share * 2));
        text->setStyle(style);
    }
    if (box.ownedNode) applyCommonAttributes(element, *box.ownedNode);

    auto* pages = dynamic_cast<PageView*>(box.ownedNode.get());
    auto* scroll = dynamic_cast<ScrollView*>(box.ownedNode.get());
    // For the layout around it, a view is a single box without children. Its children go into this
    // second box, which reads padding, gap and alignment from the same element.
    LayoutBox contentBox;
    if (pages || scroll) {
        contentBox.flow = LayoutBox::Flow::Column;
        contentBox.isGroup = true;
        readGroup(element, contentBox);
    }
    LayoutBox& boxOfChildren = pages || scroll ? contentBox : box;
    for (const LayoutElement& child : element.children()) {
        if (child.tagName() == "motion")
            animationElements_.push_back(&child);
        else
            boxOfChildren.children.push_back(buildBox(
                child, &boxOfChildren,
                {.needsNode = pages != nullptr, .updatesItself = options.updatesItself && &boxOfChildren == &box}));
    }
    // The children have already added their own views by now, so inner views stand before outer
    // ones in the list.
    if (pages || scroll)
        scrollContents_.push_back({box.ownedNode.get(), element.attribute("way"), std::move(contentBox)});
    if (isKnownElement) element.logUnknownAttributes();
    return box;
}

// Returns null for rows and columns that need no node of their own. Their children then belong to the node around them
// and share its coordinates.
std::unique_ptr<Node> LayoutBuilder::makeGroup(const LayoutElement& element, BoxOptions options) const {
    // Each of these attributes needs a node to act on. Even follow="no" counts, since just the
    // presence is checked.
    for (const char* attribute :
         {"picture", "follow", "name", "z", "visible", "opacity", "scale", "rotation", "anchor", "clip", "ground"})
        options.needsNode = options.needsNode || element.hasAttribute(attribute);
    // This comes before the check for `updatesItself`, so a plain row inside a group that follows
    // its content does without a node as well.
    if (!options.needsNode) return nullptr;
    if (options.updatesItself) return std::make_unique<SelfArrangingGroup>(element.attribute("picture"));
    return element.hasAttribute("picture") ? std::make_unique<Picture>(element.attribute("picture"))
                                           : std::make_unique<Node>();
}

void LayoutBuilder::readSides(const LayoutElement& element, const LayoutBox* parentBox, LayoutBox& box) const {
    const auto first = [&](std::string_view key) -> std::optional<LayoutLength> {
        const std::vector<LayoutLength> all = element.lengths(key);
        return all.empty() ? std::nullopt : std::optional(all.front());
    };
    const float grow = element.number("grow");
    for (const int axis : {0, 1}) {
        LayoutBox::AxisLayout& side = box.axes[axis];
        const char* const size = axis == 0 ? "width" : "height";
        // "fill" is stored as a weight and leaves the requested size empty, since a requested size
        // would go first in the box.
        if (element.attribute(size) == "fill")
            side.ownGrowWeight = 1;
        else
            side.requestedSize = first(size);
        // "grow" works in the direction in which the parent lines up its children, and an explicit
        // size beats it. It replaces the weight of "fill": with width="fill" and grow="3" in a
        // row, the weight is 3.
        if (parentBox && parentBox->flowsAlong(axis) && grow > 0 && !side.requestedSize) side.ownGrowWeight = grow;
        side.minSize = element.number(axis == 0 ? "minWidth" : "minHeight");
        side.anchorPosition = first(axis == 0 ? "x" : "y");
    }
    // "at" replaces "x" and "y", but only if it has exactly two values.
    if (const std::vector<LayoutLength> at = element.lengths("at"); at.size() == 2) {
        box.axes[0].anchorPosition = at[0];
        box.axes[1].anchorPosition = at[1];
    }
    if (const std::vector<LayoutLength> anchor = element.lengths("anchor"); anchor.size() == 2)
        box.anchor = Point{anchor[0].inPoints(1), anchor[1].inPoints(1)};
}

void LayoutBuilder::readGroup(const LayoutElement& element, LayoutBox& box) const {
    LayoutBox::AxisLayout &x = box.axes[0], &y = box.axes[1];
    std::vector<LayoutLength> padding = element.lengths("padding");
    // The order is left, top, right, bottom. A single 8 becomes 8 8 and then 8 8 8 8, while 8 4
    // becomes 8 4 8 4. Three values match no case and leave the padding unchanged.
    if (padding.size() == 1) padding.push_back(padding[0]);
    if (padding.size() == 2) padding.insert(padding.end(), {padding[0], padding[1]});
    if (padding.size() == 4) {
        x.paddingBefore = padding[0].points;
        y.paddingBefore = padding[1].points;
        x.paddingAfter = padding[2].points;
        y.paddingAfter = padding[3].points;
    }
    box.gap = element.number("gap", 12);
    box.wrapsChildren = element.isYes("wrap");
    // Each word sets one axis, so "right bottom" sets both, and of two words for the same axis the
    // later one counts. "spread" marks both axes, but it has an effect only along the flow.
    for (const std::string_view word : element.tokens("align")) {
        static const std::map<std::string_view, std::pair<int, float>> sides{
            {"left", {0, 0}}, {"center", {0, 0.5f}}, {"right", {0, 1}},
            {"top", {1, 0}},  {"middle", {1, 0.5f}}, {"bottom", {1, 1}}};
        const auto found = sides.find(word);
        if (found != sides.end())
            box.axes[found->second.first].childAlignmentShare = found->second.second;
        else if (word == "spread")
            x.hasSpaceBetween = y.hasSpaceBetween = true;
        else
            element.logProblem(fmt::format("has an unknown alignment \"{}\"", word));
    }
}

void LayoutBuilder::applyCommonAttributes(const LayoutElement& element, Node& node) {
    const std::string name = element.attribute("name");
    if (!name.empty()) {
        if (!usedNames_.insert(name).second) element.logProblem("uses a name that another element has: " + name);
        node.setName(name);
        namedNodes_.add(name, node);
    }
    // The node's present values serve as defaults here and below, so what a factory has set
    // remains unless the layout says otherwise.
    node.setZOrder(int(element.number("z", float(node.zOrder()))));
    node.setVisible(element.isYes("visible", node.isVisible()));
    node.setOpacity(element.number("opacity", node.opacity255()));
    node.setRotation(element.number("rotation", node.rotationDegrees()));
    node.setClipsChildren(element.isYes("clip", node.clipsChildren()));
    if (element.hasAttribute("ground"))
        node.setAdaptiveColorBackground(Background(element.choiceIndex("ground", {"dark", "paper"})));
    // One value serves as both front and back and scales both directions alike; with two, the
    // first is horizontal.
    if (const std::vector<LayoutLength> scale = element.lengths("scale"); !scale.empty())
        node.setScale(scale.front().inPoints(1), scale.back().inPoints(1));
    if (auto* control = dynamic_cast<Control*>(&node)) control->setEnabled(element.isYes("enabled", true));
}

std::unique_ptr<Node> LayoutBuilder::makeNodeTree(LayoutBox& box) {
    // The box must still own a node here. Callers check this or have asked for one with
    // `needsNode`.
    std::unique_ptr<Node> node = std::move(box.ownedNode);
    const Size size{box.axes[0].size, box.axes[1].size};
    const bool isPicture = dynamic_cast<Picture*>(node.get());
    const bool isSizeFixed = box.isGroup || box.axes[0].ignoresContentSize || box.axes[1].ignoresContentSize;
    // Any call of `setSize` that changes the size makes a picture keep it when it shows another file later.
    if (isPicture && isSizeFixed) node->setSize({});
    // Nodes that are neither groups nor pictures already got their size from `resizeNodes`.
    if (isPicture || box.isGroup) node->setSize(size);
    node->setAnchor(box.anchor.value_or(Point{0.5f, 0.5f}));

    // From now on the box finds its node through this reference. `shouldCollapseChild` also tells
    // by it whether a node was removed or the box had none from the start.
    box.nodeRefOnceParented = WeakRef<Node>(*node);
    addChildNodes(*node, box);
    return node;
}

void LayoutBuilder::addChildNodes(Node& node, LayoutBox& box) {
    warnIfOverfull(node, box);
    // Tells whether the free space lies to the left of the children still to come. In a row of
    // icon, spacer with grow="1" and number, it turns true after the spacer, so the number is held
    // at its right edge and grows into the spacer.
    bool isAtRightEnd = box.axes[0].childAlignmentShare == 1;
    for (LayoutBox& child : box.children) {
        const LayoutBox::AxisLayout& x = child.axes[0];
        const bool isLast = &child == &box.children.back();
        // An anchor or a fixed position from the file is left alone.
        if (child.ownedNode && !child.anchor && !child.hasFixedPosition()) {
            // A node without width, such as a picture that gets its file later, is held at the
            // edge to which the parent aligns, so it extends from there when it gets a size.
            const bool isFilledLater = x.size == 0;
            if (const auto* text = dynamic_cast<Text*>(child.ownedNode.get()))
                child.anchor = fixedPointOf(*text, box, isAtRightEnd && isLast);
            else if (isFilledLater)
                child.anchor = Point{box.axes[0].childAlignmentShare, 0.5f};
        }
        isAtRightEnd = isAtRightEnd || x.growWeight > 0;
        if (child.ownedNode)
            node.addChild(makeNodeTree(child));
        else
            addChildNodes(node, child);
    }
}

// Hands each box over to its `SelfArrangingGroup`, which arranges its children again later.
void LayoutBuilder::storeLayoutBoxes(LayoutBox& box) {
    // The search ends at the outermost such group. The boxes of groups inside it move along as
    // part of its tree.
    if (auto* group = dynamic_cast<SelfArrangingGroup*>(box.node())) return group->setLayoutTree(std::move(box));
    for (LayoutBox& child : box.children) storeLayoutBoxes(child);
}

// Outer views come last in the list and are filled first, because the inner ones depend on their sizes.
void LayoutBuilder::fillScrollContents() {
    for (; !scrollContents_.empty(); scrollContents_.pop_back()) {
        auto& [node, direction, contentBox] = scrollContents_.back();
        const Size view = node->size();
        if (auto* pages = dynamic_cast<PageView*>(node)) {
            for (LayoutBox& page : contentBox.children) {
                // A page gets the size of the view on both axes, whatever its content needs.
                page.resizeNodesAndComputeOffsets(view, view);
                std::unique_ptr<Node> pageNode = makeNodeTree(page);
                page.placeChildNodes({});
                pages->addPage(std::move(pageNode));
            }
        } else if (auto* scroll = dynamic_cast<ScrollView*>(node)) {
            const bool scrollsSideways = direction == "horizontal" || direction == "both";
            // Any direction other than "horizontal" scrolls down, a missing one included.
            const bool scrollsDown = direction != "horizontal";
            // A 0 leaves that side to the content. A view of 300 by 500 that scrolls down passes
            // {300, 0}, so the width is fixed and the height comes from the children, or from the
            // view if one of them grows.
            contentBox.resizeNodesAndComputeOffsets({scrollsSideways ? 0 : view.width, scrollsDown ? 0 : view.height},
                                                    view);
            addChildNodes(scroll->content(), contentBox);
            contentBox.placeChildNodes({});
            scroll->setContentSize({contentBox.axes[0].size, contentBox.axes[1].size});
        }
        // Groups inside a view are not reachable from the main box tree, so their boxes are handed
        // over here.
        storeLayoutBoxes(contentBox);
    }
}

// All steps of an animation start together, each after its own delay and on the node that it names.
void LayoutBuilder::addAnimation(const LayoutElement& element, Node& root) {
    std::vector<Action> steps;
    for (const LayoutElement& child : element.children()) {
        // A step without "node" moves the root. A step with an unknown name is reported and left
        // out, and the others still run.
        Node* node = child.hasAttribute("node") ? namedNodes_.find(child.attribute("node")) : &root;
        if (node)
            steps.push_back(makeAnimationStep(child, *node));
        else
            child.logProblem("names an unknown node: " + child.attribute("node"));
        child.logUnknownAttributes();
    }
    Action all = allTogether(std::move(steps));
    // The loop goes around the whole group, so the delays of the steps are repeated in each round.
    if (element.isYes("loop")) all = repeatForever(std::move(all));
    namedNodes_.addAnimation(element.attribute("name"), Action([all] { return all.startRun(); }, "motion"));
    element.logUnknownAttributes();
}

// "from" and "to" are relative to the node's state in the layout. Without "from", the step starts from the current
// state; without "to", it ends in the state of the layout.
Action LayoutBuilder::makeAnimationStep(const LayoutElement& element, Node& node) {
    const double seconds = element.number("seconds", 0.3f), delaySeconds = element.number("after");
    constexpr Easing eases[] = {Easing::Out,  Easing::In,     Easing::InOut,  Easing::Linear,
                                Easing::Back, Easing::Bounce, Easing::Elastic};
    const Easing ease =
        eases[element.choiceIndex("ease", {"out", "in", "inout", "linear", "back", "bounce", "elastic"})];
    // The parts are made before this function returns, so the captures by reference stay valid. It
    // also means that targets are computed from the node's state at loading time, not when the
    // animation runs.
    std::function<Action(double, const char*)> makePart;
    if (element.tagName() == "fade") {
        makePart = [&](double time, const char* key) {
            return fadeTo(time, element.number(key, node.opacity255()), ease);
        };
    } else if (element.tagName() == "scale") {
        makePart = [&](double time, const char* key) {
            // The factor applies to the scale from the layout: with a scale of 2, from="0.5"
            // starts at 1.
            const float by = element.number(key, 1);
            return scaleTo(time, node.scaleX() * by, node.scaleY() * by, ease);
        };
    } else if (element.tagName() == "turn") {
        makePart = [&](double time, const char* key) {
            return rotateTo(time, node.rotationDegrees() + element.number(key), ease);
        };
    } else if (element.tagName() == "move") {
        // Steps that move the same node get the same pointer, also across several animations of
        // this layout.
        auto& shift = shifts_[&node];
        if (!shift) shift = std::make_shared<Point>();
        makePart = [&](double time, const char* key) {
            const std::vector<LayoutLength> by = element.lengths(key);
            // Anything but two values means no displacement, which is the node's place in the
            // layout.
            return slideBy(time, by.size() == 2 ? Point{by[0].points, by[1].points} : Point(), shift, ease);
        };
    } else {
        if (element.tagName() != "show" && element.tagName() != "hide")
            element.logProblem("is not a known animation step");
        // An unknown step is reported and then acts like "show".
        const bool shown = element.tagName() != "hide";
        makePart = [shown](double, const char*) { return shown ? show() : hide(); };
    }
    std::vector<Action> parts;
    // The start state takes no time and comes before the delay. With from="0" and after="0.5", a
    // fading node is invisible at once, waits half a second and then fades in.
    if (element.hasAttribute("from")) parts.push_back(makePart(0, "from"));
    parts.push_back(wait(delaySeconds));
    parts.push_back(makePart(seconds, "to"));
    // The animation is started on some other node, so each step brings its own. The reference is
    // weak, as the action may outlive the node.
    return Action([node = WeakRef<Node>(node), all = allInSequence(std::move(parts))] {
        return std::make_unique<RunOnOtherNode>(node, all);
    });
}

// Replaces a layout that cannot be read.
std::unique_ptr<Node> makeErrorPanel(const std::string& layoutName, Size size) {
    if (size.width <= 0) size.width = 400;
    if (size.height <= 0) size.height = 200;
    auto panel = std::make_unique<Picture>("panel/parchment", size);
    panel->setPosition({size.width / 2, size.height / 2});
    // Leaves 20 points free on each side of the name.
    const TextStyle style{.color = rgb(0x3b2a1a), .boxWidth = size.width - 40, .align = Align::Center};
    // Half the panel's size is its position and also the center in its own coordinates, so the
    // same point serves for the text.
    panel->makeChild<Text>(layoutName, style).setPosition(panel->position());
    return panel;
}

}  // namespace

std::unique_ptr<Node> loadLayout(const std::string& layoutName, NamedNodes& namedNodes, const LayoutOptions& options) {
    namedNodes.addLayoutName(layoutName);
    const auto root = layoutFiles().layout(layoutName);
    // A new builder for each call keeps used names and shifts apart between layouts.
    auto made = root ? LayoutBuilder(namedNodes).build(*root, options.sizeOverride)
                     : makeErrorPanel(layoutName, options.sizeOverride);
    if (made->name().empty()) made->setName(layoutName);  // Log lines and test scripts name nodes.
    return made;
}
