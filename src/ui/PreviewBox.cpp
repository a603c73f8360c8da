/*
 * Previews a list of rewards in a popup sized by their number, and looks up such a list by its
 * pool. The button only closes the popup.
 */
#include "ui/PreviewBox.h"

#include "data/Tables.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"

namespace {

constexpr int inLine = 4, mostLines = 5;
constexpr float line = 138, around = 190;

Size sizeFor(std::size_t things) {
    // Rounds up to full lines of four and keeps between one and five: 6 things give 9 / 4 = 2
    // lines, so popupSize() is asked for 190 + 276 = 466.
    const int lines = std::clamp((int(things) + inLine - 1) / inLine, 1, mostLines);
    return {580, popupSize(around + line * float(lines)).height};
}

}  // namespace

PreviewBox::PreviewBox(const Options& options)
    : Popup({.layout = "public/preview", .size = sizeFor(options.things.size())}) {
    ui.get<RewardView>("rewards").set(options.things);
    onTap("okBtn", [this] { close(); }, {.sound = sfx::close});
}

List<Reward> poolOf(const Value& pool) {
    return rewardsOf(table("data_daojuku_daojuku").find(pool), {"arr_type", "arr_item", "arr_num"});
}
