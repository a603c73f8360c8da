#pragma once
#include <optional>

#include "engine/Box.h"
#include "engine/Picture.h"

// A group that says follow="yes", or one within it. It lines up again, with all that it holds, whenever something in it
// gets another size, is hidden or is back, and when it is given another size itself.
class Line : public Picture {
public:
    using Picture::Picture;
    void keep(Box box);  // the outermost has the boxes of all

protected:
    void onSize() override;
    void onChildSize() override;

private:
    void lineUp();

    std::optional<Box> box_;
    bool busy_ = false;
};
