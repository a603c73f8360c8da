/*
 * Checks the node tree: the order of children, enter and exit calls, ownership, weak references
 * and conversion between node and scene coordinates. The tests of lifetime put Witness nodes into
 * the tree, which append their name with "+" or "-" to one shared string, so the order of calls
 * can be compared as text. Each test gets a new game with a plain scene.
 */
#include "engine/Node.h"
#include "tests/TestGame.h"

namespace {

// Records when it enters and leaves, and can run a hook then.
struct Witness : Node {
    Witness(std::string as, std::string& into) : called(std::move(as)), story(into) { setName(called); }
    void onEnterActiveScene() override {
        // The entry is written before the hook runs, so whatever the hook causes appears after it.
        story += called + "+ ";
        if (entering) entering();
    }
    void onExitActiveScene() override {
        story += called + "- ";
        if (leaving) leaving();
    }
    std::string called;
    // The string belongs to the test and must outlive the node.
    std::string& story;
    std::function<void()> entering, leaving;
};

struct NodeTest : testing::Test {
    // Declared before the game and therefore destroyed after it, so nodes that live until then can
    // still write here.
    std::string story;
    TestGame game;
    Scene& scene = game.show<Scene>();
};

std::string names(const Node& parent) {
    std::string all;
    for (const auto& child : parent.children()) all += child->name();
    return all;
}

TEST_F(NodeTest, ChildrenAreSortedByZOrderAndThenByAge) {
    for (const auto& [name, z] : {std::pair("a", 1), {"b", 0}, {"c", 1}, {"d", -1}, {"e", 0}})
        scene.addChild(std::make_unique<Witness>(name, story), {.zOrder = z});
    EXPECT_EQ(names(scene), "dbeac");
    // This moves b from 0 to 1. It lands behind a and c although it was added before c, so a
    // changed z-order counts as a new arrival.
    scene.children()[1]->setZOrder(1);
    EXPECT_EQ(names(scene), "deacb");
}

TEST_F(NodeTest, NodesHaveTheirPositionWhenTheyEnter) {
    auto child = std::make_unique<Witness>("a", story);
    Point seen;
    // The hook needs the plain pointer because the unique_ptr is moved away before the hook runs.
    child->entering = [&seen, node = child.get()] { seen = node->position(); };
    scene.addChild(std::move(child), {.offset = Point{5, 5}, .parentAnchor = Point{0.5f, 0}});
    // Half the scene's width is 320, and the offset adds 5.
    EXPECT_EQ(seen, (Point{325, 5}));
}

TEST_F(NodeTest, DestroyedNodesClearWeakReferencesBeforeTheirMemoryIsFreed) {
    Node& parent = scene.makeChild<Node>();
    auto& child = parent.makeChild<Witness>("a", story);
    const WeakRef<Witness> ref = child;
    parent.destroy();
    EXPECT_FALSE(ref);
    // The child went with its parent, yet its members can still be read: the weak reference is
    // cleared at once, the memory freed later.
    EXPECT_EQ(child.story, "a+ a- ");
    child.destroy();  // Destroying a node twice is harmless.
}

TEST_F(NodeTest, EnterAndExitHooksMayAddAndRemoveNodes) {
    // The parent is built outside the scene, so no hook runs until it is added.
    auto parent = std::make_unique<Node>();
    auto& a = parent->makeChild<Witness>("a", story);
    auto& b = parent->makeChild<Witness>("b", story);
    auto& c = parent->makeChild<Witness>("c", story);
    a.entering = [&] {
        b.destroy();
        a.parent()->makeChild<Witness>("d", story);
    };
    c.entering = [&] { c.destroy(); };
    Node& shown = scene.addChild(std::move(parent));
    // b is destroyed before its turn and never enters. d joins a parent that is already active, so
    // it enters at once, before c.
    EXPECT_EQ(story, "a+ d+ c+ c- ");
    EXPECT_EQ(names(shown), "ad");

    story.clear();
    // The hook destroys the siblings while their parent is already being destroyed; each node must
    // still leave just once.
    a.leaving = [&] { shown.destroyChildren(); };
    shown.destroy();
    EXPECT_EQ(story, "a- d- ");
}

TEST_F(NodeTest, DetachedNodesLiveOnAndCanBeAddedAgain) {
    const WeakRef<Witness> child = scene.makeChild<Witness>("a", story);
    // The caller now owns the node, so dropping this pointer would delete it.
    std::unique_ptr<Node> kept = child->detach();
    game.frames(2);
    ASSERT_TRUE(child);
    EXPECT_FALSE(child->isInActiveScene());
    scene.addChild(std::move(kept));
    EXPECT_EQ(story, "a+ a- a+ ");
}

TEST_F(NodeTest, NodesThatChangeTheirParentKeepTheirPlaceOnTheScreen) {
    struct Case {
        const char* what;
        Point scale;
        float turn;
    };
    // Each target scales both axes by the same amount, apart from the sign, so a turn and two
    // scales can express the child's new place. Uneven scales under a turn would need a skew.
    for (const Case& to :
         {Case{"plain", {1, 1}, 0}, {"scaled", {2, 2}, 0}, {"turned", {0.5f, 0.5f}, 70}, {"mirrored", {-1, 1}, 30}}) {
        SCOPED_TRACE(to.what);
        story.clear();
        auto& from = scene.addChild(std::make_unique<Node>(Size{100, 100}), {.offset = Point{200, 100}});
        from.setRotation(20);
        auto& target = scene.addChild(std::make_unique<Node>(Size{300, 50}),
                                      {.offset = Point{50, 400}, .anchor = Point{0.5f, 0.5f}});
        target.setScale(to.scale.x, to.scale.y);
        target.setRotation(to.turn);
        auto& child =
            from.addChild(std::make_unique<Witness>("a", story), {.offset = Point{30, 20}, .anchor = Point{0.5f, 0}});
        child.setSize({40, 60});
        child.setScale(1.5f, 0.5f);

        // Three corners that are not in line fix position, turn, scale and mirroring, so the
        // fourth need not be checked.
        const Point corners[] = {{0, 0}, {40, 0}, {0, 60}};
        std::vector<ScenePoint> before;
        for (const Point corner : corners) before.push_back(child.toScene(corner));
        child.moveToParentInPlace(target);
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(child.toScene(corners[i]).x, before[std::size_t(i)].x, 0.01);
            EXPECT_NEAR(child.toScene(corners[i]).y, before[std::size_t(i)].y, 0.01);
        }
        EXPECT_EQ(child.parent(), &target);
        // The child stays in the active scene throughout, so it neither leaves nor enters again.
        EXPECT_EQ(story, "a+ ");
        child.moveToParentInPlace(child);  // A node cannot become its own parent, so this does nothing.
        EXPECT_EQ(child.parent(), &target);
    }
}

TEST_F(NodeTest, PointsConvertToScreenCoordinatesAndBack) {
    Node& parent = scene.addChild(std::make_unique<Node>(Size{200, 100}),
                                  {.offset = Point{300, 300}, .anchor = Point{0.5f, 0.5f}});
    parent.setRotation(90);  // Rotation is clockwise: the right side is now below.
    // The child sits at the middle of the parent's right side, 100 from the centre. After the turn
    // that is 100 below (300, 300), at (300, 200).
    Node& child = parent.addChild(std::make_unique<Node>(Size{10, 10}), {.offset = Point{200, 50}});
    EXPECT_NEAR(child.toScene({}).x, 300, 0.01);
    EXPECT_NEAR(child.toScene({}).y, 200, 0.01);
    const Point back = child.toLocal(child.toScene({3, 4}));
    EXPECT_NEAR(back.x, 3, 0.01);
    EXPECT_NEAR(back.y, 4, 0.01);
}

TEST_F(NodeTest, TimeScaleAndVisibilityApplyToChildren) {
    Node& parent = scene.makeChild<Node>();
    Node& child = parent.makeChild<Node>();
    parent.setTimeScale(2);
    child.setTimeScale(3);
    // The factors along the path are multiplied: 2 * 3.
    EXPECT_EQ(child.totalTimeScale(), 6);
    EXPECT_TRUE(child.isVisibleInActiveScene());
    parent.setVisible(false);
    EXPECT_FALSE(child.isVisibleInActiveScene());
}

}  // namespace
