/*
 * Shows notices as a column of heads, of which one at most is unfolded. Each notice becomes an
 * entry with a head and a body in the scroll view, both made once in the constructor. The place of
 * the open entry, open_, is the one state that taps change. After each change arrange lays out the
 * whole column from it, so positions and visibility can't drift apart.
 */
#include "start/NoticeBoard.h"

#include "engine/Element.h"
#include "engine/ScrollView.h"
#include "game/Core/Platform.h"
#include "net/Wire.h"
#include "ui/RichText.h"
#include "ui/Sections.h"

namespace {

constexpr float gap = 8, inset = 18;
constexpr float textWidth = 524, headHeight = 64, around = 190, least = 480;

std::unique_ptr<RichText> bodyOf(const Value& notice) {
    const TextStyle style{.size = 22, .color = palette("text"), .width = textWidth, .lineGap = 8};
    return std::make_unique<RichText>(markup(notice["description"].toString()), style);
}

// So high that the longest one can be read whole, if the screen allows it.
Size sizeFor(const Value& notices) {
    // These bodies exist just to be measured. The ones that are shown are made later, when the
    // popup has its scroll view.
    float longest = 0;
    for (const Value notice : notices) longest = std::max(longest, bodyOf(notice)->size().height);
    // Two notices with a longest text of 400 make 190 + 2 * (64 + 8) + 400 = 734. A single one of
    // 150 makes 412, which is raised to 480.
    return popupSize(std::max(least, around + float(notices.size()) * (headHeight + gap) + longest));
}

}  // namespace

NoticeBoard::NoticeBoard(const Options& options)
    : Popup({.layout = "start/notices", .size = sizeFor(options.notices)}) {
    for (const Value notice : options.notices) entries_.push_back(makeEntry(notice));
    arrange();
    onTap("btn_know", [this] { close(); });
}

NoticeBoard::Entry NoticeBoard::makeEntry(const Value& notice) {
    Node& content = ui.get<ScrollView>("scrollView").content();
    const float width = ui["scrollView"].size().width;
    // Held by pointer, so that `parts` still refers to the same Ui after the entry has moved into
    // entries_.
    Entry entry{.ui = std::make_unique<Ui>()};
    Ui& parts = *entry.ui;
    entry.head = &content.add(loadLayout("start/notice", parts, {.size = {width, 0}}));
    entry.head->setAnchor({0, 1});

    const float size = std::clamp(float(notice["tsize"].toDouble(24)), 16.f, 30.f);
    parts.get<RichText>("titleLabel")
        .setWords({Piece(notice["title"].toString(), colorOf(notice["tcolor"].toString()), size)});

    const std::string status = notice["status"].toString();
    // Just these two have a picture to load. Any other status hides the badge, and "normal" puts
    // the time in the label.
    entry.fresh = status == "hot" || status == "new";
    parts.text("timeLabel", status == "normal" ? notice["showtime"].toString() : "");
    parts.show("stateSprite", entry.fresh);
    if (entry.fresh) parts.picture("stateSprite", "start/notice_" + status);

    auto& body = content.add(bodyOf(notice));
    body.setAnchor({0, 1});
    // An empty result from `offered` means that the link isn't followed.
    body.onLink([](const std::string& link) {
        if (const std::string address = offered(link); !address.empty()) platform().openPage(address);
    });
    entry.body = &body;

    // Taken before the entry is appended, so the size is the place it will have: 0 for the first
    // notice.
    onTap(*entry.head, [this, place = int(entries_.size())] { toggle(place); }, {.look = Tap::Look::None});
    return entry;
}

void NoticeBoard::toggle(int entry) {
    // Tapping the open entry closes it. Tapping another one closes the former too, because there
    // is a single index.
    open_ = open_ == entry ? -1 : entry;
    arrange();
}

// From the top down. What was opened comes into view, and closing leaves the others where they are.
void NoticeBoard::arrange() {
    auto& scroll = ui.get<ScrollView>("scrollView");
    const auto heightOf = [&](int i) {
        const float body = entries_[std::size_t(i)].body->size().height;
        return entries_[std::size_t(i)].head->size().height + gap + (i == open_ && body > 0 ? body + 2 * gap : 0);
    };
    // The sum is needed first: heads are placed from the upper edge downwards, and its height
    // depends on every entry.
    float total = 0;
    for (int i = 0; i < int(entries_.size()); ++i) total += heightOf(i);
    scroll.setContentSize({scroll.size().width, total});
    // Takes the larger height, so a short column hangs from the top of the view: with 200 of heads
    // in a content of 350, the first one is at 350.
    float top = std::max(total, scroll.content().size().height);
    Rect shown;
    for (int i = 0; i < int(entries_.size()); ++i) {
        Entry& entry = entries_[std::size_t(i)];
        entry.head->setPosition({0, top});
        // The body hangs one gap below its head. Closed ones are placed too, but hidden, and
        // heightOf leaves no room for them.
        entry.body->setPosition({inset, top - entry.head->size().height - gap});
        entry.body->setVisible(i == open_);
        entry.ui->picture("arrowSprite", i == open_ ? "arrow/up?w=26&h=26" : "arrow/down?w=26&h=26");
        const float height = heightOf(i);
        top -= height;
        // Here `top` is the bottom of the entry, which is where the rectangle begins, and it
        // reaches up by `height`.
        if (i == open_) shown = {0, top, scroll.size().width, height};
    }
    if (open_ >= 0) scroll.show(shown, false);
}
