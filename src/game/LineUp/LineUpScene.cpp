#include "game/LineUp/LineUpScene.h"

#include <set>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Equip/CostumeInfo.h"
#include "game/Equip/EquipmentInfo.h"
#include "game/Equip/MasterBox.h"
#include "game/Hero/HeroBox.h"
#include "game/LineUp/Choose.h"
#include "game/LineUp/PlacesBox.h"
#include "game/LineUp/SupportersScene.h"
#include "game/Manual/ManualInfo.h"
#include "game/Owned/Growth.h"
#include "game/Pet/PetBox.h"
#include "game/Pet/PetSkillBox.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/Supporters.h"
#include "game/Skill/BookInfo.h"
#include "game/Spirit/SpiritGrowth.h"
#include "net/requests/LineUp.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

using enum ITEM_TYPE;
using enum OPENCHECK_TYPE;

constexpr std::initializer_list<ITEM_TYPE> belongings = {xiake, zhuangbei, wuxue, zhenqi, chongwu, cheats};

// As links number them, from 1; the fourth are the supporters, who have a screen of their own.
constexpr LineUpView::Page linked[] = {LineUpView::Equipment, LineUpView::Spirits, LineUpView::Pet,
                                       LineUpView::Equipment, LineUpView::Manuals};

LineUpView::Page pageOf(const Value& spot) {
    return linked[std::clamp(spot["type"].toInt(1), 1, int(std::size(linked))) - 1];
}

std::set<std::pair<int, ObjectId>> wornBy(const LineUpHero& hero) {
    std::set<std::pair<int, ObjectId>> worn;
    for (const Worn& one : hero.wears) worn.emplace(one.slot, one.object);
    return worn;
}

}  // namespace

LineUpScene::LineUpScene(LineUpView::Page page, int place) : BaseScene({.content = "lineup/line_up"}) {
    Node& room = ui["viewPlace"];
    LineUpView::Rules rules{
        .lineUp = []() -> const LineUp& { return ownLineUp(); },
        .level = [] { return player().level(); },
        .heads = [this] { return heads(); },
        .hasFree = [](const LineUpHero& hero, ITEM_TYPE kind,
                      int slot) { return ownLineUp().hasFree(hero, kind, slot); },
        .known = [](const Worn& worn) { return player().belongings(worn.kind)->find(worn.object); },
        .guided = true,
        .mayTurn =
            [](LineUpView::Page to) {
                return to == LineUpView::Pet ? mayOpen(ChongWu) : to != LineUpView::Manuals || mayOpen(Cheats);
            },
        .onSlot = [this](const LineUpHero& hero, const LineUpView::Slot& slot) { touchSlot(hero, slot); },
        .onFigure = [this](const LineUpHero& hero, LineUpView::Page shown) { touchFigure(hero, shown); },
        .onHead = [this](const LineUpView::Head& head) { touchHead(head); },
        .onShadow = [this] { addHero(); },
        .onPage = [this] { showActions(); },
    };
    if (!player().inReview()) rules.costume = [] { return player().costumes().at(1); };
    view_ = &room.add(std::make_unique<LineUpView>(room.size(), std::move(rules), page, place),
                      {.from = Point{0.5f, 0.5f}});
    onTap("changeHeroBtn", [this] { replace(); });
    onTap("quickEquipBtn", [this] { wearBest(); });
    onTap("heroSettingBtn", [this] { arrangeOwnLineUp(*this, [this] { renew(); }); });
    onTap("btn_culian", [this] { temper(); });
    onTap("qianghua_btn", [this] { openMaster(); });
    onTap("tujianBtn", [] { navigator().changeState(GAME_STATE::STATE_HANDBOOK_CHEATS); });
    showLock(view_->ui["btn_pet"], ChongWu);
    showLock(view_->ui["btn_cheats"], Cheats);
    guide("quickEquipBtn", "quickEquipBtn");
    on(somethingGrew, [this] { renew(); });  // perhaps by an answer that came late
    showActions();
}

Value LineUpScene::spot() const {
    const auto page = std::ranges::find(linked, view_->page());
    return Value::object({{"type", int(page - linked) + 1}, {"pos", view_->place()}});
}

void LineUpScene::goTo(const Value& spot) {
    if (spot.has("type")) view_->turnTo(pageOf(spot));
    if (spot.has("pos")) view_->show(spot["pos"].toInt());
}

// Whatever made a hero better elsewhere shows here, so the line-up is always asked for; meanwhile it is as it was.
void LineUpScene::onEnter() {
    ownLineUp().outdate();
    renew();
}

void LineUpScene::renew() {
    view_->refresh();
    List<Question> questions = ownLineUp().questions(belongings);
    for (Question& question : questions) {
        question.answer.then = [this](const Value&) { view_->refresh(); };
        question.answer.quiet = true;
    }
    sendAll(*this, std::move(questions));
}

// All places that are open, and the next one. Once there are six heroes' places, those of the supporters follow.
List<LineUpView::Head> LineUpScene::heads() const {
    using Head = LineUpView::Head;
    List<Head> all;
    const int level = player().level(), heroes = int(ownLineUp().fighters().size()), open = openPlaces(ZhenRong, level);
    for (int place = 1; place <= std::max(open, heroes); ++place)
        all.push_back({place <= heroes ? Head::Hero : Head::Free, place, 0});
    if (const int next = placeLevel(ZhenRong, open)) {
        all.push_back({Head::Locked, open + 1, next});
        return all;
    }
    for (int place = 0; placeLevel(ZhuZhen, place) > 0; ++place) {
        const int opensAt = placeLevel(ZhuZhen, place);
        const Head::What what = supporters().place(place + 1).open ? Head::Support : Head::Closed;
        all.push_back({opensAt > level ? Head::Locked : what, place + 1, opensAt});
    }
    return all;
}

void LineUpScene::touchHead(const LineUpView::Head& head) {
    if (head.what == LineUpView::Head::Free) return view_->showFree(head.number);
    if (head.what == LineUpView::Head::Locked) return toast(tr("@LevelOpen", head.opensAt));
    stage().push(*this, std::make_unique<SupportersScene>(head.number));
}

void LineUpScene::touchSlot(const LineUpHero& hero, const LineUpView::Slot& slot) {
    const int place = hero.place, number = slot.number;
    if (slot.kind == chongwu_jineng) {
        if (slot.worn)
            open<PetSkillBox>({.pet = *hero.worn(chongwu, LineUp::Pet), .skill = slot.worn->id}).onClosed([this] {
                renew();
            });
        return;
    }
    if (slot.kind == shizhuang && !mayOpen(Fashion)) return;
    const auto change = [=, this] { chooseFor(*this, slot.kind, place, number); };
    if (!slot.worn) {
        if (slot.kind == shizhuang && player().costumes().all().empty())
            return toast(tr(player().costumes().outdated() ? "@DataInRequest" : "@fashionNoChange"));
        return change();
    }
    const Maybe<const Owned> own = player().belongings(slot.kind)->find(slot.worn->object);
    Owned worn = own ? *own : *slot.worn;
    worn.place = place;  // which the line-up knows best
    worn.slot = number;
    const auto changed = [this] { renew(); };
    if (slot.kind == zhuangbei)
        return void(open<EquipmentInfo>({.piece = worn, .wearer = hero, .change = change, .changed = changed}));
    if (slot.kind == wuxue) return void(open<BookInfo>({.book = worn, .change = change, .changed = changed}));
    if (slot.kind == cheats) return void(open<ManualInfo>({.manual = worn, .change = change, .changed = changed}));
    if (slot.kind == shizhuang) return void(open<CostumeInfo>({.costume = worn, .change = change, .changed = changed}));
    showOwnSpirit(*this, worn, change);
}

void LineUpScene::touchFigure(const LineUpHero& hero, LineUpView::Page page) {
    if (page != LineUpView::Pet) {
        const std::function<void()> replacing = hero.place > 1 ? guard([this] { replace(); }) : Handler();
        open<HeroBox>({.hero = hero.object, .replace = replacing, .from = HEROINFOLAYER_FROM::FROM_NORMAL})
            .onClosed([this] { renew(); });
        return;
    }
    const Maybe<const Worn> pet = hero.worn(chongwu, LineUp::Pet);
    if (!pet) return replace();
    open<PetBox>({.pet = pet->object, .replace = [this] { replace(); }}).onClosed([this] { renew(); });
}

void LineUpScene::showActions() {
    if (!view_) return;  // it is being built
    const Maybe<const LineUpHero> hero = view_->hero();
    const LineUpView::Page page = view_->page();
    ui.show("changeHeroBtn", hero && (page == LineUpView::Pet || hero->place > 1));
    ui.text("changeHeroBtn", tr(page == LineUpView::Pet ? "@ReplacePet" : "@ReplaceHero"));
    ui.show("quickEquipBtn", hero);
    ui.show("temperOrBook", page == LineUpView::Equipment || page == LineUpView::Manuals);
    ui.show("btn_culian", page == LineUpView::Equipment);
    ui.show("qianghua_btn", page == LineUpView::Equipment);
    showLock(ui["btn_culian"], ZHUANGBEICULIAN);
    showLock(ui["qianghua_btn"], QIANGHUADASHI);
    ui.show("tujianBtn", page == LineUpView::Manuals);
}

void LineUpScene::addHero() {
    chooseFor(*this, xiake, 0, 0, guard([this](bool chosen) {
        if (chosen) view_->show(int(ownLineUp().fighters().size()));
    }));
}

void LineUpScene::replace() {
    if (const Maybe<const LineUpHero> hero = view_->hero())
        chooseFor(*this, view_->page() == LineUpView::Pet ? chongwu : xiake, hero->place,
                  view_->page() == LineUpView::Pet ? int(LineUp::Pet) : 0);
}

void LineUpScene::wearBest() {
    const Maybe<const LineUpHero> hero = view_->hero();
    if (!hero) return;
    const auto over = [this, place = hero->place, before = wornBy(*hero)](bool done) {
        view_->refresh();
        const Maybe<const LineUpHero> now = ownLineUp().at(place);
        if (done && now && wornBy(*now) == before) toast(tr("@WearsBestAlready"));
    };
    ownLineUp().change(*this, request::putOnBest,
                       {{"pos", hero->place}, {"cardId", hero->id}, {"type", int(view_->page())}}, over);
}

// Where nobody is yet they tell what is missing.
void LineUpScene::temper() {
    openTempering(view_->hero() ? view_->place() : 0);
}

void LineUpScene::openMaster() {
    openMasters(view_->hero() ? view_->place() : 0, guard([this] { renew(); }));
}

void addLineUpScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) { return ownLineUp().questions(); };
    const auto build = [](const Value& to, const List<Value>&) {
        return std::make_unique<LineUpScene>(pageOf(to), to["pos"].toInt(1));
    };
    navigator.add(GAME_STATE::STATE_ZHENRONG, {.rules = {ZhenRong_XiTong}, .fetch = fetch, .build = build});
}
