// Parses the markup of notices, letters and guild logs, and names that players chose.
#include "fuzz/Fuzz.h"
#include "ui/RichText.h"

void fuzz(std::string_view input) {
    for (const TextRun& run : parseMarkup(escapeMarkup(input)).runs)
        if (!run.pictureName.empty() || !run.linkAddress.empty()) std::abort();  // The escaped text has become a tag.

    TextStyle style{.fontSize = 22, .boxWidth = 524, .lineGap = 8};
    for (const Align align : {Align::Left, Align::Center}) {
        style.align = align;
        (void)RichText(parseMarkup(input), style).displayedText();
    }
}
