#include "game/Treasure/TreasureScene.h"

#include <numbers>

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "game/Treasure/TruceBox.h"
#include "game/Treasure/VolumeBox.h"
#include "net/Renew.h"
#include "net/requests/Contest.h"
#include "ui/Celebration.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Sweep.h"
#include "ui/Toast.h"

namespace {

constexpr float square = 250;          // around the book: a tap there tells about it
constexpr int most = 6;                // volumes of a book
constexpr Point around{0.36f, 0.35f};  // how far from the book they lie, as shares of the stage

}  // namespace

TreasureScene::TreasureScene(const Value& spot)
    : BaseScene({.content = "treasure/treasures", .background = "treasure/scene", .stamina = true}) {
    const int art = spot[0].toInt() == Treasures::Outer ? Treasures::Outer : Treasures::Inner;
    tabs(
        {"tab1", "tab2"}, [this](int chosen) { showArt(chosen); }, art);
    onSweep(ui["sweepNode"], {.turn =
                                  [this](int way) {
                                      const int next = book_ + way;
                                      if (next < 0 || next >= int(treasures().of(art_).size())) return false;
                                      turnTo(next);
                                      return true;
                                  },
                              .tap =
                                  [this] {
                                      if (now()) showInfo(now()->book);
                                  },
                              .target = square,
                              .figure = &ui["bookNode"]});
    strip_.open(ui["iconListView"], {.rows = [this] { return treasures().of(art_); },
                                     .layout = "treasure/book",
                                     .bind =
                                         [this](Ui& cell, const Treasure& one) {
                                             cell.icon("iconSprite", one.book, {.grey = one.copies() == 0});
                                             cell.show("chosenSprite", now() && one.book == now()->book);
                                         },
                                     .tap =
                                         [this](const Treasure& one) {
                                             const auto& all = treasures().of(art_);
                                             const auto place = std::ranges::find(all, one.book, &Treasure::book);
                                             turnTo(int(place - all.begin()));
                                         },
                                     .gap = 4});
    onTap("mixBtn", [this] { combine(false); });
    onTap("mixAllBtn", [this] { combine(true); });
    onTap("avoidWarBtn", [this] {
        open<TruceBox>({.changed = [this] {
            showTruce();
            renew();
        }});
    });
    guide("waigong_tag", "tab2");
    showArt(art);
    if (const int book = spot[1].toInt(); book > 0 && book < int(treasures().of(art).size())) turnTo(book);
    showTruce();
}

void TreasureScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    if (std::exchange(entered_, true)) renew();
}

void TreasureScene::back() {
    navigator().changeState(GAME_STATE::STATE_HUODONG);
}

Maybe<const Treasure> TreasureScene::now() const {
    const auto& all = treasures().of(art_);
    return book_ < int(all.size()) ? &all[std::size_t(book_)] : nullptr;
}

void TreasureScene::showArt(int art) {
    art_ = art;
    book_ = 0;
    strip_.refresh(Keep::Top);
    showBook();
}

void TreasureScene::turnTo(int book) {
    book_ = book;
    strip_.refresh();
    showBook();
}

void TreasureScene::showBook() {
    const Maybe<const Treasure> treasure = now();
    ui.show("bookNode", treasure);
    ui.enable("mixBtn", treasure);
    ui.show("mixAllBtn", treasure && treasure->copies() > 1);
    if (!treasure) return;
    if (treasure->copies() > 0) guide("duobao_hecheng_btn", "mixBtn");  // no beginner is led to it before it works
    ui.text("nameLabel", treasure->book.name(), treasure->book.color());
    ui.icon("icon", treasure->book);
    for (int place = 0; place < most; ++place) {
        const bool there = place < int(treasure->volumes.size());
        ui.show(fmt::format("volume{}", place + 1), there);
        if (there) showVolume(place, treasure->volumes[std::size_t(place)], treasure->volumes.size());
    }
}

// They lie around the book, the first one above it.
void TreasureScene::showVolume(int place, const Item& volume, std::size_t of) {
    const std::string number = std::to_string(place + 1);
    Node& slot = ui["volume" + number];
    const Size room = slot.parent()->size();
    const float angle = 2 * std::numbers::pi_v<float> * float(place) / float(of);
    slot.setPosition(
        {room.width * (0.5f + around.x * std::sin(angle)), room.height * (0.5f + around.y * std::cos(angle))});
    ui.icon("volumeIcon" + number, volume, {.grey = volume.count == 0, .mark = false});
    ui.text("volumeLabel" + number, volume.count > 0 ? fmt::format("×{}", volume.count) : tr("@Snatch"),
            palette(volume.count > 0 ? "good" : "bad"));
    onTap(slot, [this, volume] { open<VolumeBox>({volume}); });
    if (place == 1) guide("duobao_item", slot);
    if (place < 3) guide("waigong_item" + number, slot);
}

void TreasureScene::showTruce() {
    const bool runs = !treasures().truce.over();
    ui.show("truce", runs);
    if (!runs) return stopCountdown(ui["mianzhanLbl"]);
    countDown(ui["mianzhanLbl"], treasures().truce, [this] { ui.show("truce", false); }, {.text = tr("@SurplusTime")});
}

// How many volumes there are now. The book that was in sight stays there.
void TreasureScene::renew() {
    const auto show = [this](const Value& reply) {
        const Thing shown = now() ? now()->book : Thing();
        treasures().load(reply);
        const auto& all = treasures().of(art_);
        const auto place = std::ranges::find(all, shown, &Treasure::book);
        turnTo(place == all.end() ? 0 : int(place - all.begin()));
        showTruce();
    };
    fetch(*this, request::snatching, {}, show);
}

void TreasureScene::combine(bool all) {
    if (now()->copies() == 0) return toast(tr("@FragmentEnough"));
    const auto keep = [used = *now()](const Value& reply) {
        const long long copies = reply["2"].toLong(1);
        won({{Thing::item(reply["1"].toInt()), copies}});
        treasures().spend(used.book, copies);
        for (const Item& volume : used.volumes) player().outdate(volume.kind);
    };
    send(request::combineVolumes, {{"id", now()->book.id}, {"t", all ? "2" : "1"}},
         {.keep = keep,
          .then = [this](const Value& reply) { combined(reply); },
          .failed = [this](const Refusal&) { renew(); }});
}

void TreasureScene::combined(const Value& reply) {
    const Thing book = Thing::item(reply["1"].toInt());
    turnTo(book_);
    celebrate(*this, ui["icon"], "lianhuatexiao", "u_duobaohecheng", [=, this] {
        banner(tr("@SuccessSynth"));
        ::renew(*this, {ITEM_TYPE::wuxue}, [=, this] {
            const List<Owned> own = sparesOf(book, player().books().all());  // what is new was trained least
            const InfoLook look{.closed = guard([this] { renew(); })};
            own.empty() ? showInfo(book, look) : showInfo(own.front(), look);
        });
    });
}

void addTreasures(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        const auto keep = [](const Value& reply) { treasures().load(reply); };
        return List<Question>{{request::snatching, {}, {.keep = keep}}};
    };
    const auto build = [](const Value& spot, const List<Value>&) { return std::make_unique<TreasureScene>(spot); };
    navigator.add(GAME_STATE::STATE_DUOBAO, {.rules = {OPENCHECK_TYPE::DuoBao}, .fetch = fetch, .build = build});
}
