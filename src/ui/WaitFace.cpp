#include "ui/WaitFace.h"

#include "data/Constants.h"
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
}  // namespace

void WaitFace::waiting(bool waits) {
    wait_.end();
    if (!waits) {
        cover_.reset();
        if (spinner_) spinner_->remove();
        return;
    }
    if (!cover_) cover_ = stage().cover();
    wait_.after(
        patience,
        [this] {
            if (spinner_) return;
            spinner_ =
                overlay().add(std::make_unique<Picture>("plate/tip", Size{120, 120}), {.from = Point{0.5f, 0.5f}});
            spinner_->setName("spinner");
            spinner_->add(std::make_unique<Effect>("jiazai"), {.from = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
        },
        {.real = true});
    wait_.after(longest,
                [this] {
                    waiting(false);
                    toast(tr("@stillWaiting"));
                },
                {.real = true});
}

void WaitFace::tip(const std::string& text) {
    toast(text);
}

void WaitFace::sessionOver(const std::string& text) {
    if (std::exchange(alerted_, true)) return;  // all that was under way ends with it
    alert(text, [this] {
        alerted_ = false;
        if (startAnew_) startAnew_();
    });
}

void WaitFace::uncover() {
    post(NoticeKey::REMOVE_MASKLAYER);
}
