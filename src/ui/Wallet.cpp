/*
 * Keeps labels equal to values that change by notices, and can hold them back for a while. A pause
 * is a shared object that is stored only as a weak reference; when its last holder lets go, its
 * destructor posts a notice, on which each bound label compares its text again.
 */
#include "ui/Wallet.h"

#include "data/ItemStack.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "engine/Scope.h"
#include "engine/Text.h"

namespace {

constexpr float swollenScale = 1.3f;

struct WalletPause {
    // By now the weak reference has expired, so the labels that receive this notice no longer see
    // a pause.
    ~WalletPause() { postNotice(NoticeKey::walletResumed); }
};

std::weak_ptr<WalletPause>& currentWalletPause() {
    return context().service<std::weak_ptr<WalletPause>>();
}

bool isWalletPaused() {
    return !currentWalletPause().expired();
}

}  // namespace

std::shared_ptr<void> pauseWalletUpdates() {
    std::shared_ptr<WalletPause> pause = currentWalletPause().lock();
    // Overlapping pauses share one object, so the labels wait for the last holder.
    if (!pause) currentWalletPause() = pause = std::make_shared<WalletPause>();
    return pause;
}

void bindLabel(Widget& screen, Node& label, const char* notice, std::function<std::string()> currentText) {
    auto* text = dynamic_cast<Text*>(&label);
    if (!text) return;
    text->setText(currentText());
    // The reference is weak because the label may be gone before the screen.
    const auto animateChange = [&screen, text = WeakRef<Text>(text), currentText = std::move(currentText)] {
        if (!text || text->text() == currentText() || isWalletPaused()) return;
        // Checks again, since a pause may begin while the label grows. The old text then stays
        // until `walletResumed`.
        const auto updateText = [text, currentText] {
            if (text && !isWalletPaused()) text->setText(currentText());
        };
        screen.runAction(*text, sequence(scaleTo(0.2, swollenScale), call(updateText), scaleTo(0.1, 1)));
    };
    screen.onNotice(notice, animateChange);
    screen.onNotice(NoticeKey::walletResumed, animateChange);
}

// Shows the exact amount if the bar has enough space for it.
static std::string moneyText(long long money) {
    // 99,999,999 is still written out; 100,000,000 is abbreviated.
    constexpr long long maxExactAmount = 99'999'999;
    return money > maxExactAmount ? abbreviateAboveFiveDigits(money) : std::to_string(money);
}

void bindWalletLabels(Widget& screen, NamedNodes& ui) {
    struct WalletEntry {
        const char *label, *notice;
        std::string (*currentText)();
    };
    // Lambdas without captures convert to plain function pointers, which allows a constexpr table.
    static constexpr WalletEntry entries[] = {
        {"goldLabel", NoticeKey::goldChanged, [] { return moneyText(player().gold()); }},
        {"silverLabel", NoticeKey::silverChanged, [] { return moneyText(player().silver()); }},
        {"tili_Label", NoticeKey::staminaChanged, [] { return std::to_string(player().stamina().current); }},
        {"naili_Label", NoticeKey::energyChanged, [] { return std::to_string(player().energy().current); }},
    };
    for (const WalletEntry& entry : entries)
        if (Node* label = ui.find(entry.label)) bindLabel(screen, *label, entry.notice, entry.currentText);
}
