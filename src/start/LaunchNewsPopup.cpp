/*
 * Builds a popup of news titles that unfold their text when tapped, with at most one open. The
 * constructor measures the texts for the panel size, creates the nodes of each record and then
 * arranges them. After that, a tap just changes openEntryIndex_ and runs the same arrangement
 * again, which derives positions, visibility and arrows from that index. Nodes are created once
 * and moved, not rebuilt.
 */
#include "start/LaunchNewsPopup.h"

#include "engine/Palette.h"
#include "engine/ScrollView.h"
#include "game/Core/Platform.h"
#include "net/Wire.h"
#include "ui/PopupSize.h"
#include "ui/RichText.h"

namespace {

constexpr float gap = 8, inset = 18;
constexpr float textWidth = 524, headHeight = 64, otherHeight = 190, minHeight = 480;

std::unique_ptr<RichText> bodyOf(const Json& newsRecord) {
    const TextStyle style{.fontSize = 22, .color = paletteColor("text"), .boxWidth = textWidth, .lineGap = 8};
    return std::make_unique<RichText>(parseMarkup(newsRecord["description"].toString()), style);
}

// The popup is high enough for the longest text if the screen is.
Size sizeFor(const Json& newsRecords) {
    // Texts are laid out here just to be measured, then discarded, because the panel size is
    // needed before the popup has a scroll view to put them in.
    float longest = 0;
    for (const Json newsRecord : newsRecords) longest = std::max(longest, bodyOf(newsRecord)->size().height);
    // Just one text is open at a time, so the longest one counts, plus a title row for each
    // record. Three records with a longest text of 300 need 190 + 3 * (64 + 8) + 300 = 706. One
    // record with a text of 100 needs 362 and gets the minimum of 480.
    return popupSizeForHeight(
        std::max(minHeight, otherHeight + float(newsRecords.listSize()) * (headHeight + gap) + longest));
}

}  // namespace

LaunchNewsPopup::LaunchNewsPopup(const Json& newsRecords)
    : Popup({.layout = "start/notices", .panelSize = sizeFor(newsRecords)}) {
    for (const Json newsRecord : newsRecords) entryNodes_.push_back(addEntryNodes(newsRecord));
    arrangeAndScrollToOpenEntry();
    onTap("btn_know", [this] { close(); });
}

LaunchNewsPopup::EntryNodes LaunchNewsPopup::addEntryNodes(const Json& newsRecord) {
    Node& content = ui.get<ScrollView>("scrollView").content();
    const float width = ui["scrollView"].size().width;
    // The Ui lives on the heap, so `parts` and its address stay valid when the entry is moved into
    // the list.
    EntryNodes entry{.ui = std::make_unique<Ui>()};
    Ui& parts = *entry.ui;
    entry.titleRow = &content.addChild(loadLayout("start/notice", parts, {.sizeOverride = {width, 0}}));
    entry.titleRow->setAnchor({0, 1});

    // Keeps titles between 16 and 30, whatever the record asks for: 40 becomes 30.
    const float size = std::clamp(float(newsRecord["tsize"].toDouble(24)), 16.f, 30.f);
    parts.get<RichText>("titleLabel")
        .setText({TextRun(newsRecord["title"].toString(), parseHexColor(newsRecord["tcolor"].toString()), size)});

    // A "normal" record shows its time, "hot" and "new" show a badge instead, and another status
    // shows neither.
    const std::string status = newsRecord["status"].toString();
    const bool hasBadge = status == "hot" || status == "new";
    parts.setText("timeLabel", status == "normal" ? newsRecord["showtime"].toString() : "");
    parts.setVisible("stateSprite", hasBadge);
    if (hasBadge) parts.setPicture("stateSprite", "start/notice_" + status);

    auto& body = content.addChild(bodyOf(newsRecord));
    body.setAnchor({0, 1});
    // A link that resolves to an empty address opens nothing.
    body.onLinkTap([](const std::string& link) {
        if (const std::string address = resolveUrlSentByVersionServer(link); !address.empty())
            platform().openWebPage(address);
    });
    entry.textNode = &body;

    // The entry is appended after this method returns, so the present size is the index it will
    // get. The index is captured, not a pointer to the entry, since the list may move its entries
    // as it grows.
    onTap(*entry.titleRow, [this, index = int(entryNodes_.size())] { toggleEntry(index); },
          {.pressEffect = TapOptions::PressEffect::None});
    return entry;
}

void LaunchNewsPopup::toggleEntry(int entryIndex) {
    openEntryIndex_ = openEntryIndex_ == entryIndex ? -1 : entryIndex;
    arrangeAndScrollToOpenEntry();
}

// Places the entries from the top down, and scrolls to the open one.
void LaunchNewsPopup::arrangeAndScrollToOpenEntry() {
    auto& scroll = ui.get<ScrollView>("scrollView");
    // A closed entry takes its title row and a gap. An open one adds its text and two more gaps,
    // unless the text has no height.
    const auto heightOf = [&](int i) {
        const float body = entryNodes_[std::size_t(i)].textNode->size().height;
        return entryNodes_[std::size_t(i)].titleRow->size().height + gap +
               (i == openEntryIndex_ && body > 0 ? body + 2 * gap : 0);
    };
    float total = 0;
    for (int i = 0; i < int(entryNodes_.size()); ++i) total += heightOf(i);
    scroll.setContentSize({scroll.size().width, total});
    // Positions count upwards and nodes hang from their top edge, so the first row starts at the
    // upper edge. If the content is higher than the rows need, they still begin at its top and not
    // in the middle.
    float top = std::max(total, scroll.content().size().height);
    Rect shown;
    for (int i = 0; i < int(entryNodes_.size()); ++i) {
        EntryNodes& entry = entryNodes_[std::size_t(i)];
        entry.titleRow->setPosition({0, top});
        entry.textNode->setPosition({inset, top - entry.titleRow->size().height - gap});
        entry.textNode->setVisible(i == openEntryIndex_);
        entry.ui->setPicture("arrowSprite", i == openEntryIndex_ ? "arrow/up?w=26&h=26" : "arrow/down?w=26&h=26");
        const float height = heightOf(i);
        top -= height;
        // `top` has already moved down, so it is the lower edge of this entry: from 500 with a
        // height of 172, the area starts at 328.
        if (i == openEntryIndex_) shown = {0, top, scroll.size().width, height};
    }
    // With all entries closed there is nothing to scroll to.
    if (openEntryIndex_ >= 0) scroll.scrollToShow(shown, ScrollMotion::Instant);
}
