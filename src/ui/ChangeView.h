#pragma once
#include <string>

#include "data/Json.h"
#include "engine/LayoutElement.h"
#include "engine/List.h"
#include "engine/Scope.h"
#include "ui/Ui.h"

// A value that growth changes: how it is, and how it would be.
struct PropertyChange {
    double before = 0, after = 0;
    int propertyId = 0;            // of the table, which knows its name and form; 0: something else
    std::string labelSuffix = {};  // of that, or what follows the property's own

    std::string label() const;
    std::string valueText(double value) const;
};

// The four plain properties that heroes and pets begin with, as replies list them; what is gained may be missing.
List<PropertyChange> basePropertyChanges(const Json& baseValues, const Json& gains = {});

// Values before and after a step, one below the other. What would change pulses. Once it has grown, the figures run up
// to what they are now. Layouts have it as <changes name="changes" width="260" height="150"/>; without a height it is
// as high as its lines, and align="center" has them in the middle, still one below the other.
class ChangeView : public Widget {
public:
    explicit ChangeView(bool fitsHeight = false, bool isCentered = false)
        : fitsHeight_(fitsHeight), isCentered_(isCentered) {
        setAnchor({0.5f, 0.5f});
    }
    void showPreview(List<PropertyChange> changes);
    void animateGrowth(List<PropertyChange> changes);  // from the values that show
    void animateComparison(
        List<PropertyChange> changes);  // what is done already: the figures run up from before to after

private:
    enum class Mode { Preview, Growth, Comparison };
    void showChanges(List<PropertyChange> changes, Mode mode);
    void buildRows(std::size_t rowCount);
    void fitHeight(std::size_t rowCount);
    void centerRows();
    void onSizeChanged() override;

    const bool fitsHeight_, isCentered_;
    List<PropertyChange> changes_;
    List<std::unique_ptr<Ui>> rows_;
};
