/*
 * Lays out a tree of boxes in passes, one axis after the other. `measure` collects from the parts
 * upwards how much room is needed, `settle` hands out sizes and places from the outside inwards,
 * and `fit` gives the nodes their new size. `put` finally turns the places into node positions.
 * The passes share the `Side` of each axis, where `given` remembers the size last seen on the
 * node, so that a different size is recognized as a change from outside.
 */
#include "engine/Box.h"

#include <algorithm>

#include "engine/Picture.h"
#include "engine/Text.h"

namespace {

float along(Size size, int axis) {
    return axis == 0 ? size.width : size.height;
}

}  // namespace

// Widths first, since they decide how high a text is.
void Box::arrange(Size given, Size around) {
    for (const int axis : {0, 1}) {
        measure(axis);
        Side& own = side[axis];
        const float wish = axis == 0 ? given.width : given.height, whole = axis == 0 ? around.width : around.height;
        own.firm = wish > 0 || own.wanted || own.grow > 0;
        // The first that applies decides: the size from the caller, the box's own wish, all the
        // room around it if it grows, or else what the parts need.
        own.size = wish > 0 ? wish : own.wanted ? own.wanted->of(whole) : own.grow > 0 ? whole : own.need;
        own.size = std::max(own.size, own.least);
        settle(axis);
        fit(axis);
    }
}

// What somebody else has given a size keeps it.
void Box::arrangeAgain() {
    for (const int axis : {0, 1}) {
        measure(axis);
        Side& own = side[axis];
        // `firm` is kept from the last arrangement, so a size that did not come from the parts is
        // read back from the node instead of being computed again.
        own.firm = own.firm || own.wanted;
        own.size = std::max(own.firm ? along(thing()->size(), axis) : own.need, own.least);
        settle(axis);
        fit(axis);
    }
    thing()->setSize({side[0].size, side[1].size});
    // Without this, the next `measure` would take the size that was just set for one from outside
    // and fix the box to it.
    for (Side& own : side) own.given = own.size;
    put({});
}

// From here on, `lacks` may leave out hidden and empty parts. The present sizes are recorded as
// `given`, so that only later changes count as changes.
void Box::outlive() {
    live = true;
    if (const Node* const its = thing())
        for (const int axis : {0, 1}) side[axis].given = along(its->size(), axis);
    for (Box& part : parts) part.outlive();
}

void Box::put(Point corner) {
    for (Box& part : parts) {
        if (part.missing) continue;
        const Side &x = part.side[0], &y = part.side[1];
        // Places count from the top, but nodes from the bottom: in a box 100 high, a part at 10
        // with a height of 30 gets its lower edge at 100 - 10 - 30 = 60.
        const Point low = corner + Point{x.at, side[1].size - y.at - y.size};
        Node* const its = part.thing();
        if (!its) {
            // A group without a node has no coordinates of its own, so its parts are placed in
            // those of the node around it. Below a node, they start again at its corner.
            part.put(low);
            continue;
        }
        if (part.group) {
            its->setSize({x.size, y.size});
            part.side[0].given = x.size;
            part.side[1].given = y.size;
        }
        const Point to = low + Point{its->anchor().x * its->size().width, its->anchor().y * its->size().height};
        // Only the difference to the last place is added. If a node was put at 50 and has since
        // moved to 55, a new place of 70 brings it to 75.
        its->setPosition(its->position() + to - part.spot);
        part.spot = to;
        part.put({});
    }
}

// Hidden, gone, or with nothing in it. What has a given width keeps its place in a row all the same.
bool Box::lacks(const Box& part, int axis) const {
    if (!live) return false;
    const Node* const its = part.thing();
    // A box with `settled` but no node had one that is gone by now. A group that never had a node
    // is judged by its size below.
    if (its ? !its->visible() : part.settled.has_value()) return true;
    const auto open = [&](int way) { return !part.side[way].wanted && part.side[way].weight == 0; };
    const auto* text = dynamic_cast<const Text*>(its);
    if (text && text->text().empty() && (!runs(0) || open(0))) return true;
    return part.side[axis].need == 0 && part.side[axis].grow == 0 && open(axis);
}

// Along the flow the parts add up, across it the largest counts. Needs of 30 and 50 with a gap of
// 10 and a padding of 5 on both sides give 100 along and 60 across.
float Box::inAll(int axis, float Side::*much) const {
    float sum = 0, most = 0;
    int flowing = 0;
    for (const Box& part : parts) {
        if (!part.flows()) continue;
        ++flowing;
        sum += part.side[axis].*much;
        most = std::max(most, part.side[axis].*much);
    }
    const float inside = runs(axis) ? sum + gap * float(std::max(0, flowing - 1)) : most;
    return side[axis].before + inside + side[axis].after;
}

void Box::measure(int axis) {
    Side& own = side[axis];
    // Lines from an earlier arrangement are undone first, since the new width may break the row
    // elsewhere.
    if (axis == 0) joinLines();
    const Node* const its = thing();
    const float now = its ? along(its->size(), axis) : 0;
    // `given` starts at -1, so the first measuring takes over the node's size as its natural one.
    if (its && now != own.given) {  // somebody else gave it that
        own.natural = now;
        if (group && settled) own.wanted = Length{now};
    }
    own.grow = own.weight;
    for (Box& part : parts) {
        part.measure(axis);
        // What was left out for its width stays out for its height. This must be known before
        // `flows` is asked, here and in `inAll`.
        part.missing = lacks(part, axis) || (axis == 1 && part.missing);
        if (group && !own.wanted && own.grow == 0 && part.flows() && part.side[axis].grow > 0) own.grow = 1;
    }
    own.need = inAll(axis, &Side::need);
    own.tightest = inAll(axis, &Side::tightest);
    if (its && !group) {
        own.need = own.tightest = own.natural;
        const auto* text = dynamic_cast<const Text*>(its);
        if (text && axis == 0) {
            own.need = text->longest();
            own.tightest = std::min(own.need, text->style().size * 2);
        }
        // Growing parts start from nothing in `shareOut` and get their size from the room that is
        // left.
        if (own.grow > 0) own.tightest = 0;
    }
    // Only a length in points is known here. A share has to wait for the size of the box around
    // it, in `settle`.
    if (own.wanted && own.wanted->share == 0) own.need = own.tightest = own.wanted->points;
    own.need = std::max(own.need, own.least);
    own.tightest = std::max(own.tightest, own.least);
}

void Box::settle(int axis) {
    Side& own = side[axis];
    const float room = std::max(0.f, own.size - own.before - own.after);
    const bool firm = own.firm || !group;
    // Breaking replaces `parts` by lines, so it has to come before the loop and before `shareOut`
    // takes pointers to the sides.
    if (axis == 0 && wraps) breakLines(room);
    for (Box& part : parts) {
        Side& its = part.side[axis];
        its.firm = its.wanted || its.grow > 0;
        if (part.placed()) {
            its.size = its.wanted ? its.wanted->of(own.size) : its.grow > 0 ? own.size : its.need;
            // Heights count upwards where people write them.
            const float place = its.place.value_or(Length{0, 0.5f}).of(own.size);
            const Point by = part.anchor.value_or(Point{0.5f, 0.5f});
            // The y axis is flipped here. With a height of 100, a place of 20, an anchor of 0.5
            // and a size of 30, the part starts 100 - 20 - 15 = 65 below the top.
            its.at = axis == 0 ? place - by.x * its.size : own.size - place - (1 - by.y) * its.size;
        } else if (!runs(axis)) {
            const bool fills = part.group || (firm && axis == 0 && dynamic_cast<Text*>(part.thing()));
            its.firm = its.firm || (fills && firm);
            its.size = its.wanted              ? its.wanted->of(room)
                       : its.grow > 0 || fills ? room
                                               : std::min(its.need, std::max(room, its.tightest));
            its.at = own.before + (room - std::max(its.size, its.least)) * own.align;
        }
        its.size = std::max(its.size, its.least);
    }
    if (runs(axis)) shareOut(axis);
    for (Box& part : parts) part.settle(axis);
}

// Starts with the sizes that the parts ask for and then spreads the difference to the room. Too
// little room is taken from parts that can shrink, and what is left goes to those that grow, or
// else into the alignment or the distances.
void Box::shareOut(int axis) {
    const Side& own = side[axis];
    const float room = std::max(0.f, own.size - own.before - own.after);
    std::vector<Side*> all, growing, giving;
    float weight = 0;
    for (Box& part : parts) {
        if (!part.flows()) continue;
        Side& its = part.side[axis];
        all.push_back(&its);
        its.size = its.wanted ? std::max(its.least, its.wanted->of(room)) : its.grow > 0 ? its.tightest : its.need;
        if (!its.wanted && its.grow > 0) {
            growing.push_back(&its);
            weight += its.grow;
        } else if (!its.wanted && its.tightest < its.size) {
            giving.push_back(&its);
        }
    }
    if (all.empty()) return;
    const float gaps = gap * float(all.size() - 1);
    float left = room - gaps;
    for (const Side* its : all) left -= its->size;

    if (left < 0) {  // texts give way, the longest first: a name makes room for the number behind it
        // The short ones must come first, as they leave the rest of their equal share to the
        // longer ones. With a room of 100 for 20 and 120, the first keeps 20, since half would be
        // 50, and the second gets 80.
        std::ranges::sort(giving, {}, &Side::size);
        for (const Side* its : giving) left += its->size;
        for (std::size_t i = 0; i < giving.size(); ++i) {
            Side& its = *giving[i];
            its.size = std::clamp(left / float(giving.size() - i), its.tightest, its.size);
            left -= its.size;
        }
    }
    for (const Side* its : growing) left += its->size;
    while (!growing.empty()) {  // in proportion, except for those that would get too small
        // Whoever would fall below its smallest size keeps that and leaves the sharing. The search
        // then starts again, since the shares of the others have shrunk. With 100 for two equal
        // weights and a minimum of 70 for one, the other gets 30.
        const auto small = std::find_if(growing.begin(), growing.end(),
                                        [&](const Side* its) { return left * its->grow / weight < its->size; });
        if (small == growing.end()) break;
        left -= (*small)->size;
        weight -= (*small)->grow;
        growing.erase(small);
    }
    for (Side* its : growing) its->size = left * its->grow / weight;
    if (!growing.empty()) left = 0;

    const bool apart = own.spread && all.size() > 1;
    float at = own.before + (apart ? 0 : left * own.align);
    for (Side* its : all) {
        its->at = at;
        at += its->size + gap + (apart ? left / float(all.size() - 1) : 0);
    }
}

// The row becomes a column of rows.
void Box::breakLines(float room) {
    std::vector<Box> lines, others;
    float width = 0;
    for (Box& part : parts) {
        if (!part.flows()) {
            others.push_back(std::move(part));
            continue;
        }
        // With a room of 100, a gap of 10 and needs of 40, 40 and 30, the widths are 40, 90 and
        // 130, so the third part starts a new line. A part that is too wide gets a line of its
        // own.
        width += gap + part.side[0].need;
        if (lines.empty() || width > room) {
            Box& line = lines.emplace_back();
            line.flow = Flow::Row;
            line.group = true;
            line.gap = gap;
            line.live = live;
            line.isLine = true;
            line.side[0].align = side[0].align;
            line.side[0].spread = side[0].spread;
            width = part.side[0].need;
        }
        lines.back().parts.push_back(std::move(part));
    }
    parts = std::move(lines);
    // The lines stay in front, because `joinLines` recognizes them by the first part.
    for (Box& part : others) parts.push_back(std::move(part));
    flow = Flow::Column;
    wraps = false;
    // The lines are new and have no needs yet, but `settle` goes on to use them.
    for (Box& line : parts) line.measure(0);
}

void Box::joinLines() {
    if (parts.empty() || !parts.front().isLine) return;
    std::vector<Box> all;
    for (Box& part : parts)
        if (part.isLine)
            for (Box& its : part.parts) all.push_back(std::move(its));
        else
            all.push_back(std::move(part));
    parts = std::move(all);
    flow = Flow::Row;
    wraps = true;
}

// Once a width is known, texts and other things with lines find their height.
void Box::fit(int axis) {
    for (Box& part : parts) part.fit(axis);
    Node* const its = thing();
    if (!its || group) return;
    Side& own = side[axis];
    const Size now = its->size();
    if (missing) {  // what it once was is no size for it
        own.given = along(now, axis);
        return;
    }
    if (auto* text = dynamic_cast<Text*>(its)) {
        TextStyle style = text->style();
        if (axis == 0) style.width = own.firm || own.size < own.need ? own.size : 0;
        if (axis == 1 && own.firm) style.height = own.size;
        if (style.width != text->style().width || style.height != text->style().height) text->setStyle(style);
    } else if (axis == 0) {
        // A picture with only its width fixed in points scales its height too: 200 x 100 at a
        // width of 50 becomes 25 high.
        const bool keepsShape = dynamic_cast<Picture*>(its) && own.wanted && own.wanted->share == 0 && !side[1].wanted;
        if (own.size != now.width)
            its->setSize({own.size, keepsShape && now.width > 0 ? now.height * own.size / now.width : now.height});
    } else if (own.size != now.height) {
        its->setSize({now.width, own.size});
    }
    // Only this axis is recorded. If a new width has changed the height as well, `measure` notices
    // that on the second axis and takes it as the natural height.
    own.given = along(its->size(), axis);
}
