#pragma once
#include "engine/Node.h"

// A row of stars, gold ones up to five; six are red. Layouts have it as <stars name="stars" count="3"/>.
class Stars : public Node {
public:
    explicit Stars(int count = 0, float each = 26) : each_(each) {
        setAnchor({0.5f, 0.5f});
        set(count);
    }
    void set(int count, int outOf = 0);  // those that are missing show as empty places

private:
    const float each_;
};
