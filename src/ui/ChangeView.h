#pragma once
#include <string>

#include "data/Value.h"
#include "engine/Element.h"
#include "engine/List.h"
#include "engine/Scope.h"
#include "ui/Ui.h"

// A value that growth changes: how it is, and how it would be.
struct Change {
    double now = 0, after = 0;
    int property = 0;       // of the table, which knows its name and form; 0: something else
    std::string name = {};  // of that, or what follows the property's own

    std::string label() const;
    std::string text(double value) const;
};

// The four plain properties that heroes and pets begin with, as replies list them; what is gained may be missing.
List<Change> baseChanges(const Value& base, const Value& gains = {});

// Values before and after a step, one below the other. What would change pulses. Once it has grown, the figures run up
// to what they are now. Layouts have it as <changes name="changes" width="260" height="150"/>; without a height it is
// as high as its lines, and align="center" has them in the middle, still one below the other.
class ChangeView : public Widget {
public:
    explicit ChangeView(bool fits = false, bool centred = false) : fits_(fits), centred_(centred) {
        setAnchor({0.5f, 0.5f});
    }
    void set(List<Change> changes);
    void grow(List<Change> changes);     // from the values that show
    void compare(List<Change> changes);  // what is done already: the figures run up from before to after

private:
    enum class Way { Promise, Grow, Compare };
    void show(List<Change> changes, Way way);
    void build(std::size_t lines);
    void fit(std::size_t lines);
    void centre();
    void onSize() override;

    const bool fits_, centred_;
    List<Change> changes_;
    List<std::unique_ptr<Ui>> lines_;
};
