#include "game/Core/BaseScene.h"

#include "data/GameTime.h"
#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/BottomBar.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Core/WayOut.h"
#include "ui/Wallet.h"

BaseScene::BaseScene(const Frame& frame) : Screen(static_cast<Widget&>(*this)) {
    const float middle = size().width / 2;
    float top = size().height, bottom = 0;
    const auto hang = [&](const std::string& layout, int z) {
        if (layout.empty()) return;
        Node& strip = load(layout, *this, {size().width, 0});
        strip.place({.at = Point{middle, top - strip.size().height / 2}, .z = z});
        top -= strip.size().height;
    };
    hang(frame.top, 3);
    const float under = top;
    hang(frame.subTop, 2);
    if (!frame.bottom.empty()) {
        const bool usual = frame.bottom == Frame().bottom;
        Node& bar = usual ? add(std::make_unique<BottomBar>([this](const Handler& go) { leave(go); }))
                          : load(frame.bottom, *this, {size().width, 0});
        bar.place({.at = Point{middle, 0}, .anchor = Point{0.5f, 0}, .z = 3});
        bottom = bar.size().height;
    }
    content_ = {0, bottom, size().width, top - bottom};

    if (!frame.background.empty()) {
        const char joint = frame.background.find('?') == std::string::npos ? '?' : '&';
        make<Picture>(fmt::format("{}{}w={}&h={}", frame.background, joint, size().width, under - bottom))
            .place({.at = Point{middle, (under + bottom) / 2}, .z = -1});
    }
    fillTop(frame.stamina);  // before the content, which may have a `goldLabel` of its own
    if (!frame.content.empty())
        load(frame.content, *this, {content_.width, content_.height})
            .place({.at = Point{middle, bottom + content_.height / 2}, .z = 1});

    if (ui.has("backBtn")) onTap("backBtn", [this] { leaveBy([this] { back(); }); }, {.sound = sfx::close});
}

void BaseScene::fillTop(bool stamina) {
    for (const auto& [row, shown] : {std::pair{"moneyRow", !stamina}, {"staminaRow", stamina}})
        if (ui.has(row)) ui.show(row, shown);
    showWallet(*this, ui);

    const auto keep = [this](const char* label, const char* notice, std::string (*text)()) {
        if (Node* node = ui.find(label)) follow(*this, *node, notice, text);
    };
    keep("playerNameLabel", NoticeKey::MainMenuScene_Update, [] { return player().name(); });
    keep("playerLevelLabel", NoticeKey::MainMenuScene_Update, [] { return levelText(player().level()); });
    keep("zhandouliLabel", NoticeKey::MainMenuScene_Update, [] { return countText(player().power()); });
    if (ui.has("headSprite")) {
        const auto show = [this] { ui.picture("headSprite", player().avatar() + "?w=54&h=54"); };
        show();
        on(NoticeKey::MainMenuScene_Update, show);
    }
    if (Node* slot = ui.find("broadcast_tag")) slot->make<Ticker>(broadcast(), slot->size(), TextStyle{.size = 18});
    if (ui.has("nowTimeLabel")) {
        const auto show = [this] { ui.text("nowTimeLabel", clockText()); };
        show();
        every(1, show, {.real = true});
    }
}

PageRoom& BaseScene::makeRoom() {
    if (Node* place = ui.find("page")) return place->make<PageRoom>(place->size());
    PageRoom& room = make<PageRoom>(Size{content_.width, content_.height});
    room.place({.at = Point{content_.x, content_.y}, .z = 1});
    return room;
}

PageRoom& BaseScene::pages(List<PageEntry> pages, int first, const List<Value>& replies) {
    PageRoom& room = makeRoom();
    const int start = std::clamp(first, 1, int(pages.size())) - 1;
    if (!replies.empty()) room.show(pages[std::size_t(start)].build, replies);
    List<std::string> titles;
    for (const PageEntry& page : pages) titles.push_back(tr(page.title));
    nameTabs(ui, titles);
    const auto turn = [this, &room, pages = std::move(pages)](int tab) {
        room.turnTo(pages[std::size_t(tab)], [this, tab] { tabs().mark(tab); });
        return false;
    };
    tabs({"tab1", "tab2", "tab3", "tab4"}, turn, room.page() ? start : -1);
    if (!room.page()) turn(start);
    return room;
}

Value BaseScene::spot() const {
    return tabs().current() < 0 ? Value() : Value(tabs().current() + 1);
}

void BaseScene::goTo(const Value& spot) {
    if (const int tab = spot.toInt() - 1; tab >= 0 && tab < tabs().count()) tabs().choose(tab);
}

bool BaseScene::key(Key key) {
    if (key != Key::Back) return false;
    leaveBy([this] { back(); });
    return true;
}

void BaseScene::back() {
    if (navigator().currentState() == GAME_STATE::STATE_MAIN_MENU && stage().depth() == 1) {
        platform().leave();
        return;
    }
    leave([this] { stage().depth() > 1 ? stage().pop(*this) : navigator().changeState(GAME_STATE::STATE_MAIN_MENU); });
}
