#include "ui/Wallet.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Reward.h"
#include "engine/Scope.h"
#include "engine/Text.h"

namespace {

constexpr float swollen = 1.3f;

struct Pause {
    Ref<Node> turns;
};

bool pauses() {
    return bool(context().service<Pause>().turns);
}

}  // namespace

void pauseWallet(Node& turns) {
    context().service<Pause>().turns = turns;
}

void follow(Widget& screen, Node& label, const char* notice, std::function<std::string()> value) {
    auto* text = dynamic_cast<Text*>(&label);
    if (!text) return;
    text->setText(value());
    const auto change = [&screen, text = Ref<Text>(text), value = std::move(value)] {
        if (!text || text->text() == value() || pauses()) return;
        const auto show = [text, value] {
            if (text && !pauses()) text->setText(value());
        };
        screen.run(*text, sequence(scaleTo(0.2, swollen), call(show), scaleTo(0.1, 1)));
    };
    screen.on(notice, change);
    screen.on(walletGoesOn, change);
}

// To the last one, as far as a bar has room.
static std::string amount(long long money) {
    constexpr long long longest = 99'999'999;
    return money > longest ? countText(money) : std::to_string(money);
}

void showWallet(Widget& screen, Names& ui) {
    struct Means {
        const char *label, *notice;
        std::string (*much)();
    };
    static constexpr Means all[] = {
        {"goldLabel", NoticeKey::CommonUpdate_Label_Gold, [] { return amount(player().gold()); }},
        {"silverLabel", NoticeKey::CommonUpdate_Label_Silver, [] { return amount(player().silver()); }},
        {"tili_Label", NoticeKey::CommonUpdate_Label_Tili, [] { return std::to_string(player().stamina().now); }},
        {"naili_Label", NoticeKey::CommonUpdate_Label_Naili, [] { return std::to_string(player().energy().now); }},
    };
    for (const Means& means : all)
        if (Node* label = ui.find(means.label)) follow(screen, *label, means.notice, means.much);
}
