/*
 * Shows when a limited period ends and keeps that end for later checks. show() starts a countdown
 * on a label, while isOn() compares the remembered end with the clock before an action is allowed.
 * All countdowns started by one Period share the flag behind told_, so repeated calls don't repeat
 * the toast at the end. The date functions stand apart and only format values.
 */
#include "ui/Period.h"

#include <fmt/chrono.h>

#include "data/Texts.h"
#include "engine/Text.h"
#include "ui/Toast.h"

void Period::show(Node& label, const Moment& end, Countdown how, std::function<void()> over) {
    // An end that lies ahead arms the toast again. This has to run before end_ is overwritten,
    // because it compares the new end with the former one.
    if (!end.over())
        *told_ = false;
    else if (known_ && !end_.over())
        *told_ = true;  // sooner than was known: he has just read why something was refused
    end_ = end;
    known_ = true;
    const auto ends = [told = told_, shown = Ref<Node>(label), over = std::move(over)] {
        if (auto* text = dynamic_cast<Text*>(shown.get())) text->setText(tr("@ActivityOver"));
        if (!std::exchange(*told, true)) toast(tr("@ActivityOver"));
        if (over) over();
    };
    countDown(label, end, ends, std::move(how));
}

// Until show() has been called no end is known, and the period counts as on.
bool Period::isOn() const {
    const bool over = known_ && end_.over();
    if (over) toast(tr("@ActivityOver"));
    return !over;
}

std::string dateText(const Value& told, bool withTime) {
    constexpr double notANumber = -1;
    // The fallback -1 marks a value that is no number. Such a value, and -1 itself, is returned as
    // its own text.
    if (told.toDouble(notANumber) == notANumber) return told.toString();
    const std::tm date = gameTime().local(dateOf(told));
    return withTime ? fmt::format("{:%Y年%m月%d日%H:%M}", date) : fmt::format("{:%Y年%m月%d日}", date);
}

std::string datesText(const Value& from, const Value& to, bool withTime) {
    return dateText(from, withTime) + "至" + dateText(to, withTime);
}
