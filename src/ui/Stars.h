#pragma once
#include "engine/Node.h"

// A row of golden stars, or red ones from six on. Layouts create it with <stars name="stars" count="3"/>.
class Stars : public Node {
public:
    explicit Stars(int count = 0, float starSize = 26) : starSize_(starSize) {
        setAnchor({0.5f, 0.5f});
        setCount(count);
    }
    // Shows empty stars up to `slotCount`.
    void setCount(int wantedCount, int slotCount = 0);

private:
    const float starSize_;
};
