#pragma once
#include "data/Value.h"
#include "engine/Context.h"

// Who stands behind those who fight.
class Supporters {
public:
    void load(const Value& reply) { reply_ = reply; }  // of fmt/helpLine

    // By place: {"level", "roleCard": who stands there}. Places that are missing are not open yet.
    Value places() const { return reply_["supports"]; }

    bool has(int card) const {
        for (const auto& [number, place] : places().entries())
            if (place["roleCard"]["resId"].toInt() == card) return true;
        return false;
    }

private:
    Value reply_;
};

inline Supporters& supporters() {
    return context().model<Supporters>();
}
