#include "engine/Line.h"

void Line::keep(Box box, const std::vector<Node*>& nodes) {
    box_ = std::move(box);
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (!nodes[i] || box_.parts[i].placed()) continue;
        things_.push_back({i, *nodes[i]});
        for (Box::Side& side : box_.parts[i].side) {  // as large as it is by now; only spaces give way
            side.wanted = {};
            side.grow = side.least = 0;
        }
    }
    lineUp();
}

void Line::lineUp() {
    const int axis = box_.runs(0) ? 0 : 1;
    const auto along = [&](Size size) { return axis == 0 ? size.width : size.height; };
    for (const Thing& thing : things_) {
        Box::Side& its = box_.parts[thing.part].side[axis];
        its.need = its.tightest = thing.node && thing.node->visible() ? along(thing.node->size()) : 0;
        its.place = its.need > 0 ? std::nullopt : std::optional(Length());
    }
    Box::Side& own = box_.side[axis];
    own.size = own.firm ? along(size()) : box_.needs(axis);
    box_.shareOut(axis);
    setSize(axis == 0 ? Size{own.size, size().height} : Size{size().width, own.size});
    for (const auto& [part, node] : things_) {
        const Box::Side& its = box_.parts[part].side[axis];
        if (!node) continue;
        if (axis == 0)
            node->setX(its.at + node->anchor().x * its.need);
        else
            node->setY(own.size - its.at - (1 - node->anchor().y) * its.need);
    }
}
