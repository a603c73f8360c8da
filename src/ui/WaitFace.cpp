#include "ui/WaitFace.h"

#include "data/Notices.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Stage.h"
#include "ui/Ask.h"
#include "ui/Overlay.h"
#include "ui/Toast.h"

namespace {

constexpr double patience = 1.5;  // before anything shows
constexpr double longest = 20;    // a request may take longer; then only the control that asked still waits

struct Wait : Scope {
    Hold cover = stage().cover(), spinner;
};

}  // namespace

// Each request covers the screen for itself, so that one without an answer does not hold up the others.
std::shared_ptr<void> WaitFace::wait() {
    const auto wait = std::make_shared<Wait>();
    wait->after(patience, alive_.guard([this, wait = wait.get()] { wait->spinner = spin(); }), {.real = true});
    wait->after(longest,
                [wait = wait.get()] {
                    wait->cover.reset();
                    wait->spinner.reset();
                    const auto tell = [] { toast(tr("@stillWaiting")); };
                    wait->on("control.held", tell);  // else a live button would do nothing
                    tell();
                },
                {.real = true});
    return wait;
}

// One for all.
Hold WaitFace::spin() {
    if (Hold spinner = spinner_.lock()) return spinner;
    Node& plate = overlay().add(std::make_unique<Picture>("plate/tip", Size{120, 120}), {.from = Point{0.5f, 0.5f}});
    plate.setName("spinner");
    plate.add(std::make_unique<Effect>("jiazai"), {.from = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    const Hold spinner(nullptr, [shown = Ref<Node>(plate)](void*) {
        if (shown) shown->remove();
    });
    spinner_ = spinner;
    return spinner;
}

void WaitFace::tip(const std::string& text) {
    toast(text);
}

void WaitFace::sessionOver(const std::string& text) {
    if (alert_) return;  // all that was under way ends with it
    alert_ = alert(text, [this] {
        if (startAnew_) startAnew_();
    });
}

void WaitFace::uncover() {
    post(NoticeKey::REMOVE_MASKLAYER);
}
