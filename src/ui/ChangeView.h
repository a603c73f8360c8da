#pragma once
#include <string>

#include "data/Json.h"
#include "engine/List.h"
#include "engine/Palette.h"
#include "engine/Scope.h"
#include "ui/Ui.h"

// A value before and after a step of growth.
struct PropertyChange {
    double before = 0, after = 0;
    // This is a row of the table of properties, which determines the name and the format, or 0 for any other value.
    int propertyId = 0;
    // This text follows the property's name, or is the whole label if there is no property.
    std::string labelOrNameSuffix = {};

    std::string label() const;
    std::string valueText(double value) const;
};

// Reads the four base properties of heroes and pets in the order of the servers' replies. Gains may be missing.
List<PropertyChange> basePropertyChanges(const Json& baseValues, const Json& gains = {});

// Values before and after a step of growth, one row for each. Layouts create it with <changes name="changes"
// width="260" height="150"/>. Without a height it fits its rows; align="center" centers them.
class ChangeView : public Widget {
public:
    explicit ChangeView(bool fitsHeightToRows = false, bool isCentered = false)
        : fitsHeightToRows_(fitsHeightToRows), isCentered_(isCentered) {
        setAnchor({0.5f, 0.5f});
    }
    // Shows what the next step would change; the new values pulse.
    void showPreview(List<PropertyChange> changes);
    // Counts from the values that are shown to the new ones, and then shows the preview of the next step.
    void animateToNextPreview(List<PropertyChange> nextChanges);
    // Counts from the old to the new values of a step that was already taken.
    void animateCompletedStep(List<PropertyChange> changes);

private:
    enum class Mode { Preview, NextPreview, CompletedStep };
    void fillRows(List<PropertyChange> changes, Mode mode);
    void setRowCount(std::size_t rowCount);
    void fitHeight(std::size_t rowCount);
    void centerRows();
    void onSizeChanged() override;

    const bool fitsHeightToRows_, isCentered_;
    List<PropertyChange> changes_;
    List<std::unique_ptr<Ui>> rows_;
};
