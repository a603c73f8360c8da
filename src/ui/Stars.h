#pragma once
#include "engine/Node.h"

// A row of stars, gold ones up to five; six are red. Layouts have it as <stars name="stars" count="3"/>.
class Stars : public Node {
public:
    explicit Stars(int count = 0, float starSize = 26) : starSize_(starSize) {
        setAnchor({0.5f, 0.5f});
        setCount(count);
    }
    void setCount(int count, int slotCount = 0);  // those that are missing show as empty places

private:
    const float starSize_;
};
