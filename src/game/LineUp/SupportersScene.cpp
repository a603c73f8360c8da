/*
 * Draws the support places as heads, figure pages and details, and lets the player open, fill and
 * strengthen them. The shared supporters() model holds what is shown, while the scene itself keeps
 * the chosen place, counted from 1, and the names of the pictures on its pages. Replies are first
 * taken into the model, then the views are drawn again from it. While the model is outdated, a
 * place that seems closed is not shown as locked and cannot be acted on. Choosing a hero goes
 * through a ChooseScene and put(), strengthening through StrengthenPlaceBox.
 */
#include "game/LineUp/SupportersScene.h"

#include <sstream>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Rank.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Hero/HeroBox.h"
#include "game/LineUp/ChooseScene.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "net/requests/LineUp.h"
#include "ui/Ask.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/Paying.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {

constexpr auto rule = OPENCHECK_TYPE::ZhuZhen;
constexpr int charm = 61;
constexpr int shares = 31, bonuses = 81;  // the first of four properties each

// What a place gives, as the tables number it: life, attack, or both defences.
List<int> given(const Support& place) {
    // The result counts from 0 and serves as index into names and base. Kind 2 gives {1}, the
    // attack; a kind below 1 is clamped and counts as life.
    const int kind = std::clamp(int(place.kind()), 1, 3);
    return place.kind() == HelpLineDesType::DefType ? List<int>{2, 3} : List<int>{kind - 1};
}

// names goes by the numbers that given() returns and also sets how many totals refresh() fills.
// kinds, seals and tints go by the clamped kind minus 1.
constexpr const char* names[] = {"@life2", "@Attack2", "@ThingDefense2", "@LawDefense2"};
constexpr const char* kinds[] = {"@zhuzhen_xueliang", "@zhuzhen_gongji", "@zhuzhen_fangyu"};
constexpr const char *seals[] = {"命", "攻", "防"}, *tints[] = {"jade", "lacquer", "indigo"};

// As it is shown everywhere, with one decimal.
double shown(double share) {
    // 12.34 becomes 123.4, is rounded to 123 and gives 12.3.
    return std::round(share * 10) / 10;
}

std::string percent(double share) {
    return fmt::format("{:.1f}", shown(share));
}

std::string shareOf(const Support& place) {
    const List<int> all = given(place);
    if (all.size() > 1) return tr("@zhuzhen_ProDefFrom", percent(place.share()), tr(names[all[0]]), tr(names[all[1]]));
    return tr("@zhuzhen_ProFrom", percent(place.share()), tr(names[all[0]]));
}

std::string gainOf(const Support& place) {
    const auto gain = [&](int property) {
        // The share is a percentage and is used here unrounded, and the cast drops the fraction:
        // 12.5 percent of 1001 is 125.125 and gives 125. The sum can therefore differ a little
        // from what the rounded share suggests.
        return (long long)(place.share() / 100 * place.base[std::size_t(property)]);
    };
    const List<int> all = given(place);
    if (all.size() > 1)
        return tr("@zhuzhen_ProDefAdd", tr(names[all[0]]), gain(all[0]), tr(names[all[1]]), gain(all[1]));
    return tr("@zhuzhen_ProAdd", tr(names[all[0]]), gain(all[0]));
}

// The attacks that he knows together with others: "1301:111" names the attack and the partners.
std::string commonAttacks(const Thing& hero) {
    List<std::string> lines;
    for (const Value& told : hero.row()["groupDes"]) {
        const std::string text = told.toString();
        const std::size_t colon = text.find(':');
        // Exactly one colon is required; entries with none or with several are skipped. From
        // "1301:111,112" the attack is looked up as 1301, and the rest is split at the comma into
        // two partners.
        if (colon == text.npos || text.find(':', colon + 1) != text.npos) continue;
        std::string line = table("data_battleskill_battleskill").find(Value(text.substr(0, colon)))["name"].toString();
        line += "：";
        std::istringstream partners(text.substr(colon + 1));
        for (std::string partner; std::getline(partners, partner, ',');)
            line += Thing::hero(Value(partner).toInt()).name() + " ";
        lines.push_back(line);
    }
    return lines.empty() ? tr("@NoCommonAttack") : fmt::format("{}", fmt::join(lines, "\n"));
}

// Nobody who fights, and of each card only one.
List<Owned> candidates() {
    List<Owned> all;
    std::ranges::copy_if(player().heroes().all(), std::back_inserter(all), [](const Owned& hero) {
        // This compares the id and not the object, so a second copy of a hero who fights is left
        // out too.
        const bool fights = std::ranges::any_of(ownLineUp().fighters(),
                                                [&](const LineUpHero& fighter) { return fighter.id == hero.id; });
        return hero.place == 0 && !fights && !supporters().of(hero.id);
    });
    return ranked(std::move(all), Fates::LeaveOut);
}

void put(ChooseScene& scene, int place, const Owned& hero) {
    if (supporters().of(hero.id)) return toast(tr("@zhuzhen_InBattle"));  // since the list was made
    // keep touches only the shared models, while then and failed need the scene. The hero list is
    // outdated here because a change of supporter also changes the owned heroes that candidates()
    // filters.
    const auto keep = [](const Value& reply) {
        supporters().changed(reply);
        player().outdate(ITEM_TYPE::xiake);
    };
    const auto then = [&scene](const Value&) { scene.close(); };
    // The answer may have got lost after all was done.
    const auto failed = [=, &scene](const Refusal&) {
        // The supporters are asked for once more, and the place then tells what happened: if the
        // chosen hero stands there, the change went through and the scene closes, otherwise the
        // list is refreshed. The comparison needs the object, as two copies of a card share their
        // id.
        sendAll(scene, {supporters().question()}, [=, &scene](const auto&) {
            supporters().place(place).object == hero.object ? scene.close() : scene.refresh();
        });
    };
    send(scene, request::changeSupporter, {{"id", hero.object}, {"pos", place}},
         {.keep = keep, .then = then, .failed = failed});
}

}  // namespace

SupportersScene::SupportersScene(int place) : BaseScene({.content = "lineup/supporters"}), place_(place) {
    const Size room = ui["stage"].size();
    ui.picture("backSprite", fmt::format("formation_bg.jpg?w={}&h={}", room.width, room.height));
    auto& figures = ui.get<PageView>("figures");
    // A tap on a head only turns the page; the choice itself follows in onTurn, so tapping and
    // turning by hand end in the same code. Head 3 turns to page 2, which sets place_ to 3 again.
    for (int number = 1; number <= supporters().count(); ++number)
        onTap(fmt::format("place{}_head", number), [&figures, number] { figures.turnTo(number - 1); },
              {.sound = sfx::tab});
    figures.onTurn([this](int page) {
        place_ = page + 1;
        showHeads();
        showPlace();
    });
    onTap("actionBtn", [this] { act(); });
    onTap("strengthenBtn", [this] { strengthen(); });
    refresh();
}

void SupportersScene::onEnter() {
    // What the model already holds is drawn at once, and again when the answer to renew() arrives.
    refresh();
    renew();
}

void SupportersScene::renew() {
    fetch(*this, request::supporters, {}, [this](const Value& reply) {
        supporters().load(reply);
        refresh();
    });
}

void SupportersScene::refresh() {
    showHeads();
    showFigures();
    showPlace();
    const List<long long> totals = supporters().totals();
    // Totals that the model does not have are shown as +0, so the labels are filled before the
    // first answer too.
    for (std::size_t i = 0; i < std::size(names); ++i)
        ui.text(fmt::format("total{}", i + 1), fmt::format("+{}", i < totals.size() ? totals[i] : 0));
}

void SupportersScene::showHeads() {
    for (int number = 1; number <= supporters().count(); ++number) {
        const Support place = supporters().place(number);
        const std::string head = fmt::format("place{}_", number);
        const int opensAt = placeLevel(rule, number - 1);
        // With an outdated model a closed place may have been opened meanwhile, so it gets the
        // plus sign instead of the lock until the answer is there.
        const bool locked = !place.open && !supporters().outdated();
        ui.show(head + "iconSprite", place.taken());
        ui.show(head + "emptySprite", !place.taken());
        ui.show(head + "addSprite", !place.taken() && !locked);
        ui.show(head + "lockSprite", locked);
        // The level comes before the price: a place that opens at 40 shows the level to a player
        // of 39 and its price from 40 on.
        const std::string needed = opensAt > player().level() ? tr("@LevelOpen", opensAt) : place.price();
        ui.text(head + "openLabel", locked ? needed : "");
        ui.show(head + "selectSprite", number == place_);
        if (place.taken()) ui.icon(head + "iconSprite", place.hero, {.note = gradeNote(place.hero.cls)});
    }
}

void SupportersScene::showFigures() {
    auto& figures = ui.get<PageView>("figures");
    List<std::string> pictures;
    for (int number = 1; number <= supporters().count(); ++number) {
        const Support place = supporters().place(number);
        pictures.push_back(place.taken() ? place.hero.large() : "lineup/nobody");
    }
    // exchange stores the new names and returns the old ones. If they are equal, the pages stay as
    // they are, so a refresh without a change of heroes neither loads the pictures again nor turns
    // the page.
    if (const std::string now = fmt::format("{}", fmt::join(pictures, "\n")); std::exchange(figures_, now) == now)
        return;
    const Size room = figures.size();
    const bool low = room.height < 300;  // there the name stands over the figure's edge
    const float top = low ? 50 : 84, under = low ? 6 : 24;
    const float high = room.height - top - under;
    figures.content().removeChildren();
    for (const std::string& picture : pictures) {
        Node& page = figures.addPage(std::make_unique<Node>(room));
        auto& figure = page.make<Picture>(picture);
        const Size drawn = figure.size();
        // The smaller ratio wins, so the whole figure fits. In a room of 400 by 600, high is 600 -
        // 84 - 24 = 492; a picture of 500 by 984 allows 0.5 by height and 0.8 by width and is
        // drawn at 0.5, with its middle at 24 + 246 = 270.
        figure.setScale(std::min(high / drawn.height, room.width / drawn.width));
        figure.place({.at = Point{room.width / 2, under + high / 2}, .anchor = Point{0.5f, 0.5f}});
        onTap(figure, [this] { touchFigure(); });
    }
    // The old pages were removed above, so the chosen place has to be turned to again.
    figures.turnTo(place_ - 1, false);
}

void SupportersScene::showPlace() {
    const Support place = supporters().place(place_);
    const bool known = !supporters().outdated();  // else it may be open already
    // This is the same clamp as in given(), less 1 for the index, so an unexpected kind still
    // finds a seal, a tint and a text.
    const std::size_t kind = std::size_t(std::clamp(int(place.kind()), 1, 3)) - 1;
    ui.picture("kindSprite", fmt::format("seal/red?w=64&h=66&tint={}&glyph={}", tints[kind], seals[kind]));
    // An empty place has three cases: open without a hero, closed, and not yet known, where the
    // label stays blank.
    const std::string nobody = place.open ? tr("@SupportEmpty") : known ? tr("@SupportClosed") : "";
    ui.text("nameLabel", place.taken() ? place.hero.name() : nobody,
            place.taken() ? place.hero.color() : palette("text"));
    ui.text("levelLabel", place.taken() ? levelText(place.heroLevel) : "");
    ui.text("placeLabel", place.open ? tr("@SupportLevel", place.level) : "");
    // Without a hero there is no share to tell, so the text for the kind of place stands here
    // instead.
    ui.text("shareLabel", place.taken() ? shareOf(place) : tr(kinds[kind]));
    ui.text("gainLabel", place.taken() ? gainOf(place) : "");
    ui.get<RichText>("skillsLabel").setWords(place.taken() ? Words(commonAttacks(place.hero)) : Words());
    ui.text("priceLabel", place.open || !known ? "" : place.price());
    ui.enable("actionBtn", known);
    ui.text("actionBtn", tr(!place.open ? "@zhuzhen_open" : place.taken() ? "@genghuan" : "@GoFight"));
    ui.show("strengthenBtn", place.open);
}

void SupportersScene::act() {
    // The disabled button alone is not enough, because a tap on a figure comes here through
    // touchFigure().
    if (supporters().outdated()) return;
    supporters().place(place_).open ? choose() : openPlace();
}

void SupportersScene::touchFigure() {
    const Support place = supporters().place(place_);
    // The box needs a hero that is found among the player's own. Without one the tap does the same
    // as the button: it opens the place or lets a hero be chosen.
    if (!place.taken() || !player().heroes().find(place.object)) return act();
    open<HeroBox>(
        {.hero = place.object, .replace = guard([this] { choose(); }), .from = HEROINFOLAYER_FROM::FROM_ZHENWEI})
        .onClosed([this] { renew(); });
}

// One after the other.
void SupportersScene::openPlace() {
    const Support place = supporters().place(place_);
    const int level = placeLevel(rule, place_ - 1);
    // The first place has no predecessor, so the check starts with the second. It comes before the
    // level check: for place 3 with place 2 closed, the player hears about the order first.
    if (place_ > 1 && !supporters().place(place_ - 1).open) return toast(tr("@SupportBefore"));
    if (player().level() < level) return toast(tr("@SupportTooYoung", level));
    const Value row = place.row();
    const int price = row["expend"].toInt();
    // A goldType of 1 means silver, anything else is paid in gold; the question and the payment
    // both follow this flag.
    const bool silver = row["goldType"].toInt() == 1;
    const auto keep = [](const Value& reply) { supporters().opened(reply); };
    const auto then = [this](const Value&) {
        refresh();
        toast(tr("@zhuzhen_open") + tr("@SuccessLabel"));
    };
    // This runs when the player says yes, so the money is checked at that moment and not when the
    // question opens. After a refusal the places are fetched again, since the model may no longer
    // match.
    const auto buy = [=, this] {
        if (!mayPay({silver ? Currency::Silver : Currency::Gold, price})) return;
        send(request::openSupport, {{"pos", place_}},
             {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
    };
    open<Ask>(
        {.text = Words{tr("@IsCost"),
                       {fmt::format(" {}{} ", price, tr(silver ? "@SilverLabel" : "@Goldlabel")), palette("gold")},
                       tr("@zhuzhen_open") + tr("@zhuzhen_open_name")},
         .yes = buy});
}

void SupportersScene::choose() {
    // The place number is copied into the callback, so the hero goes to the place that was chosen
    // when the list opened. The rows are given as the function candidates, not as a finished list.
    stage().push(*this,
                 std::make_unique<ChooseScene>(ChooseScene::Options{
                     .kind = ITEM_TYPE::xiake,
                     .title = tr("@SelectHero1"),
                     .button = tr("@GoSupport"),
                     .rows = candidates,
                     .choose = [place = place_](ChooseScene& scene, const Owned& hero) { put(scene, place, hero); }}));
}

void SupportersScene::strengthen() {
    open<StrengthenPlaceBox>({.place = place_}).onClosed([this] {
        // The model already holds the raised level if strengthening succeeded, so it is drawn
        // right away; renew() then brings the figures of the answer.
        refresh();
        renew();
    });
}

StrengthenPlaceBox::StrengthenPlaceBox(Options options)
    : Popup({.layout = "lineup/strengthen_place"}), place_(options.place) {
    onTap("confirmBtn", [this] { strengthen(); });
    show(false);
}

void StrengthenPlaceBox::show(bool grows) {
    const Support place = supporters().place(place_);
    // The step is the row of the level to be reached, so level 4 reads step 5. A null step means
    // that there is no higher level; next then stays at the present level and both sides of each
    // change are equal.
    const Value step = supportStep(place.level + 1);
    const int next = step.isNull() ? place.level : place.level + 1;
    List<Change> changes{{double(place.level), double(next), 0, tr("@LevelInfo")}};
    // A defence place adds two rows here, with the numbers 31 + 2 = 33 and 31 + 3 = 34. The shares
    // are rounded as in the scene before they are multiplied, so 12.34 goes in as 1230.
    for (const int property : given(place))
        changes.push_back({shown(place.share()) * 100, shown(place.share(next)) * 100, shares + property});
    auto& view = ui.get<ChangeView>("changes");
    grows ? view.grow(std::move(changes)) : view.set(std::move(changes));

    ui.show("costs", !step.isNull());
    ui.show("fullLabel", step.isNull());
    ui.get<CostView>("costs").set({{Thing::item(Cost::silver), step["expend"].toLong()},
                                   {Thing::item(charm), step["itemNum"].toLong(), supporters().charms()}});

    // Those that are reached stand out.
    const Value row = place.row(), levels = row["unlockLevel"];
    // The lists for level, property and value run in parallel. With levels 5, 5, 10 and a place of
    // level 7, the two bonuses of level 5 share one line in the "good" colour, and level 10 gets
    // its own in "note".
    Words words;
    for (int i = 0; i < int(levels.size()); ++i) {
        // The table numbers the properties from 81, so 83 becomes 2. The clamp keeps other numbers
        // within names.
        const int property = std::clamp(row["unlockproperty"][i].toInt() - bonuses, 0, 3);
        const std::string bonus = tr("@zhuzhen_wei_des2", tr(names[property]), row["value"][i]);
        // Only neighbours are compared, so bonuses of one level have to follow each other in the
        // table to share a line. The check for i > 0 also makes sure that pieces has a last entry.
        if (i > 0 && levels[i].toInt() == levels[i - 1].toInt()) {
            words.pieces.back().text += "　" + bonus;
            continue;
        }
        const std::string start = (i ? "\n" : "") + tr("@zhuzhen_wei_des", levels[i]);
        words.pieces.push_back({start + "　" + bonus, palette(levels[i].toInt() <= place.level ? "good" : "note")});
    }
    ui.get<RichText>("bonusLabel").setWords(std::move(words));
}

void StrengthenPlaceBox::strengthen() {
    const Support place = supporters().place(place_);
    const Value step = supportStep(place.level + 1);
    // Each condition stands with what it needs or the text that goes with it. Exactly as many
    // charms as the step asks for are enough.
    const List<Gate> gates{{!step.isNull(), tr("@zhuzhen_full_level")},
                           Price{Currency::Silver, step["expend"].toLong()},
                           {supporters().charms() >= step["itemNum"].toInt(), tr("@zhuzhen_use_empty")}};
    const auto keep = [](const Value& reply) {
        // Strengthening uses up items and changes what the fighters receive, so the item list and
        // the strength are outdated along with the new level.
        supporters().raised(reply);
        player().outdate(ITEM_TYPE::daoju);
        player().outdateStrength();
    };
    const auto then = [this](const Value&) {
        // show() reads the new level from the model, so keep has to be done before this.
        show(true);
        celebrate(*this, ui["changes"], "zhuangbeiqianghua", "u_xiakeqianghua");
        toast(tr("@Intensify") + tr("@SuccessLabel"));
    };
    const auto failed = [this](const Refusal&) {
        // After a failure the level is asked for again and set without the growing, whether or not
        // it has risen.
        sendAll(*this, {supporters().question()}, [this](const auto&) { show(false); });
    };
    grow(*this, gates, request::strengthenSupport, {{"pos", place_}}, {.keep = keep, .then = then, .failed = failed});
}
