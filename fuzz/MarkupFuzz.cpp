// Parses the markup of notices, letters and guild logs, and names that players chose.
#include "fuzz/Fuzz.h"
#include "ui/RichText.h"

void fuzz(std::string_view input) {
    for (const TextRun& piece : markup(escaped(input)).pieces)
        if (!piece.picture.empty() || !piece.link.empty()) std::abort();  // The escaped text has become a tag.

    TextStyle style{.size = 22, .width = 524, .lineGap = 8};
    style.wrapsLines = true;
    for (const Align align : {Align::Left, Align::Center}) {
        style.align = align;
        (void)RichText(markup(input), style).words();
    }
}
