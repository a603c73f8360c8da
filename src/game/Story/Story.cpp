/*
 * Shows story pages over the current screen and decides whether the story before a field or stage
 * is still due. `turn` reads the next row and either runs an animation, whose end turns the page
 * again, or passes the row to `speak`, which places two figures with `stand`. Touches, Enter and
 * the back key lead to `turn` as well, and after the last page it finishes through `end`.
 * `tellOnce` opens a story after comparing its id with the shared `Told` model, which is requested
 * when it is first needed.
 */
#include "game/Story/Story.h"

#include <algorithm>

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Artist.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Soon.h"
#include "engine/Sound.h"
#include "game/Battle/BattleHost.h"
#include "net/requests/Account.h"
#include "ui/Motions.h"

namespace {

const SomeRows someFields{"data_field_field", {"arr_drama"}};
const SomeRows somePages{
    "data_drama_drama",
    {"anim", "isSkip", "intro", "cur_name", "cur_large", "cur_pos", "cur_over", "fur_large", "fur_pos", "fur_over",
     "fur_scale", "fur_offsetX", "fur_offsetY", "cur_scale", "cur_offsetX", "cur_offsetY"}};

const std::string self = "1";  // in the tables: the player

// The player's figure is taken from the costume's `body` list at the card number minus one, as
// cards count from 1. If there is no such entry, the body of the player's card and class is the
// default.
std::string figureOf(const std::string& who) {
    if (who != self) return "hero/large/" + who;
    const Value costume = table("data_item_item").find(player().costume())["body"][player().card() - 1];
    return "hero/large/" + costume.toString(HeroCard(player().card(), player().cls()).ofClass("arr_body").toString());
}

constexpr double appearSeconds = 0.15;  // a speaker, and what he says

// How far the stories of the campaign have been told: the last world, field and stage.
struct Told {
    Value upTo;
};
// These values are indexes into `Told::upTo`. Index 0, the world, is carried along unchanged.
enum Chapter { BeforeField = 1, BeforeStage };

void tellOnce(Scope& asking, Chapter chapter, int id, const Value& pages, const Scope::Handler& next) {
    if (pages.size() == 0) return soon(asking, next);
    Value& upTo = context().model<Told>().upTo;
    if (upTo.isNull())
        return send(asking, request::storyStep, {}, {.then = [=, &asking](const Value& reply) {
                        // After a reply with fewer than two numbers, zeros are stored. Then `upTo`
                        // is no longer null, so the repeated call goes on to the comparison
                        // instead of asking again.
                        context().model<Told>().upTo = reply["1"].size() > 1 ? reply["1"] : Value::array({0, 0, 0});
                        tellOnce(asking, chapter, id, pages, next);
                    }});
    // One number per chapter is enough, since lower ids count as told. With {1, 4, 12}, stage 7
    // goes straight to `next`, while stage 13 is told and leaves {1, 4, 13}.
    if (upTo[chapter].toInt() >= id) return soon(asking, next);
    List<Value> now{upTo[0], upTo[1], upTo[2]};
    now[chapter] = id;
    upTo = Value::array(now);
    send(asking, request::saveStoryStep, {{"param", upTo}}, {.quiet = true});
    openPopup<Story>({.pages = pages, .done = asking.guard([next](bool) { next(); })});
}

}  // namespace

// `ground_` is read before a page has moved the speaker. `stand` adds its offsets to this fixed
// height, so they do not add up from page to page.
Story::Story(Options options)
    : Popup({.layout = "story/page", .size = stage().room(), .shade = {0, 0, 0, 0}, .closers = {}, .grows = false}),
      options_(std::move(options)),
      shade_(make<ColorLayer>(size(), Color{0, 0, 0, 255})),
      ground_(ui["speaker"].position().y) {
    shade_.place({.z = -1});
    shade_.setOpacity(0);
    onTap("skipBtn", [this] { end(true); });
    // `turn` would end an empty story inside the constructor, before the popup has been handed to
    // its owner. `soon` delays that.
    if (options_.pages.size() > 0)
        turn();
    else
        soon(*this, [this] { end(false); });
}

void Story::turn() {
    if (page_ == int(options_.pages.size())) return end(false);
    if (picture_) picture_->remove();
    const Value page = table("data_drama_drama").find(options_.pages[page_++]);
    const bool moves = page["drama_type"].toInt() == 1;
    waits_ = !moves || page["isSkip"].toInt() == 1;
    run(shade_, fadeTo(0.2, float(page["opacity"].toInt(170))));
    panel().setVisible(!moves);
    if (!moves) {
        sound().play("story_page");
        return speak(page);
    }
    sound().play(page["anim"].toString());
    auto& picture = make<Effect>(page["anim"].toString());
    picture.place({.from = Point{0.5f, 0.5f}});
    picture_ = picture;
    // `now` is the page number after the increment. If the second page started with 2 and a touch
    // has led on to the third, `page_` is 3 and the end of the old animation turns nothing.
    run(picture, play(), [this, now = page_] {
        if (page_ == now) turn();
    });
}

void Story::speak(const Value& page) {
    const std::string name = page["cur_name"].toString(tr("@wumingshi"));
    ui.text("nameLabel", name == self ? player().name() : name);
    ui.text("introLabel", page["intro"].toString());
    ui.show("skipBtn", options_.skips);
    stand("speaker", page, "cur");
    stand("listener", page, "fur");
    // The plate takes its position after `stand` has placed the speaker and before he is moved
    // aside for sliding in.
    ui["namePlate"].setX(ui["speaker"].position().x);
    Node &speaker = ui["speaker"], &text = ui["introLabel"];
    stop(speaker);  // the page before may have been turned at once
    stop(text);
    // The speaker slides in when the figure differs from the last page's. He starts 40 units
    // nearer to the closer side and moves to his place.
    if (const std::string figure = page["cur_large"].toString(); std::exchange(figure_, figure) != figure) {
        const Point rest = speaker.position(), outwards{rest.x < size().width / 2 ? -40.f : 40.f, 0};
        speaker.setPosition(rest + outwards);
        run(speaker, together(moveTo(appearSeconds, rest, Ease::Out), appear(appearSeconds)));
    }
    run(text, appear(appearSeconds));
}

// In one of three places, from the left.
void Story::stand(const char* name, const Value& page, const std::string& who) {
    const auto says = [&](const char* what) { return page[who + what]; };
    const std::string figure = says("_large").toString();
    ui.show(name, !figure.empty());
    if (figure.empty()) return;
    auto& picture = ui.get<Picture>(name);
    picture.setPicture(figureOf(figure) + "?label=");
    // A painted one can face the other way; a written one would read backwards.
    picture.setMirrored(says("_over").toInt() == 1 && artist().isPainted(picture.picture()));
    // The new picture must be set before this, as its width counts. A width of 300 on a screen of
    // 1000 gives the places 142, 500 and 858.
    const float edge = picture.size().width / 2 - 8, places[] = {edge, size().width / 2, size().width - edge};
    const float column = places[std::clamp(says("_pos").toInt(1), 1, 3) - 1];
    const auto share = [&](const char* what) { return float(says(what).toDouble()) / 100'000; };  // of the screen
    picture.setPosition({column + share("_offsetX") * size().width, ground_ + share("_offsetY") * size().height});
    picture.setScale(float(says("_scale").toDouble(1000)) / 1000);
}

void Story::touchEnded(const Touch&) {
    if (waits_) turn();
}

// Going back turns the page like a touch does, so it does not leave out the rest.
void Story::back() {
    if (waits_) turn();
}

bool Story::key(Key key) {
    if (key == Key::Enter && waits_) turn();
    return Popup::key(key);
}

// The handler is copied first, so it can still be called if `close` destroys this popup and its
// options.
void Story::end(bool skipped) {
    const auto done = options_.done;
    close();
    if (done) done(skipped);
}

void tellBattleStories() {
    battleStories().tell = [](Widget& over, const Value& pages, std::function<void(bool)> done) {
        const bool opening = player().id().empty();  // nobody has a role yet
        over.add(std::make_unique<Story>(Story::Options{pages, !opening, std::move(done)}));
    };
}

void tellBeforeField(Scope& asking, int field, Scope::Handler next) {
    tellOnce(asking, BeforeField, field, table("data_field_field").find(field)["arr_drama"], next);
}

void tellBeforeStage(Scope& asking, int stage, Scope::Handler next) {
    const Value field = table("data_field_field").find(table("data_battle_battle").find(stage)["field"]);
    Value pages;
    // `arr_battle` and `arr_npc_drama` run in parallel: the stage found at index 2 has its pages
    // at index 2. For a stage that is not listed, `pages` stays null and `next` follows without a
    // story.
    for (int i = 0; i < int(field["arr_battle"].size()); ++i)
        if (field["arr_battle"][i].toInt() == stage) pages = field["arr_npc_drama"][i];
    tellOnce(asking, BeforeStage, stage, pages.isList() ? pages : Value(), next);
}
