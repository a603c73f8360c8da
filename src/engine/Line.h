#pragma once
#include <vector>

#include "engine/Box.h"
#include "engine/Picture.h"

// A row or column that says follow="yes": it lines up again whenever something in it gets another size, is hidden or is
// back. What is empty or hidden takes no room.
class Line : public Picture {
public:
    using Picture::Picture;
    void keep(Box box, const std::vector<Node*>& nodes);  // one for each part; none for a space

protected:
    void onChildSize() override { lineUp(); }

private:
    struct Thing {
        std::size_t part;
        Ref<Node> node;
    };
    void lineUp();

    Box box_;
    std::vector<Thing> things_;
};
