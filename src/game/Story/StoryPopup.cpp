/*
 * Plays a list of story pages as a popup and keeps track of which campaign stories the player has
 * already seen. `turnPage` drives the popup: it loads a row, sets whether touches count, and
 * starts an animation or calls `showSpeech`, which uses `showFigure` for both sides. The end of an
 * animation, a touch, Enter and the back key return to `turnPage`, until it runs out of pages and
 * calls `endStory`. `playOnce` stands before this for campaign stories and relies on the
 * `ShownStories` model, which it fills from the server on first use.
 */
#include "game/Story/StoryPopup.h"

#include <algorithm>

#include "data/FighterDefinition.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/PendingCalls.h"
#include "engine/Picture.h"
#include "engine/PictureRenderer.h"
#include "game/Battle/BattleScene.h"
#include "net/requests/Account.h"
#include "ui/Animations.h"

namespace {

const OptionalColumnsRegistrar someFields{"data_field_field", {"arr_drama"}};
const OptionalColumnsRegistrar somePages{
    "data_drama_drama",
    {"anim", "isSkip", "intro", "cur_name", "cur_large", "cur_pos", "cur_over", "fur_large", "fur_pos", "fur_over",
     "fur_scale", "fur_offsetX", "fur_offsetY", "cur_scale", "cur_offsetX", "cur_offsetY"}};

// The tables use this id for the player.
const std::string playerFigureId = "1";

// An ordinary id is part of the picture's path. For the player, the costume decides: card 3 reads
// entry 2 of its `body` list, and if that is missing, the figure for the card and rank is used.
std::string figurePicture(const std::string& figureId) {
    if (figureId != playerFigureId) return "hero/large/" + figureId;
    const Json costume = table("data_item_item").find(player().costumeId())["body"][player().characterCardId() - 1];
    return "hero/large/" + costume.toString(FighterDefinition(player().characterCardId(), player().characterRank())
                                                .valueAtRank("arr_body")
                                                .toString());
}

constexpr double appearSeconds = 0.15;

// The last world, chapter and stage of the campaign whose stories were shown.
struct ShownStories {
    Json lastIds;
};
// The numbers are positions in `ShownStories::lastIds`, so they must match the order world,
// chapter, stage in which the list is saved.
enum StoryKind { BeforeChapter = 1, BeforeStage };

// There are three ways to `then`: at once if there are no pages or the story was already shown, or
// after the popup. If the saved state is unknown, the function requests it and calls itself again
// with the same arguments.
void playOnce(Scope& owner, StoryKind storyKind, int id, const Json& pages, const Scope::Handler& then) {
    if (pages.listSize() == 0) return callAfterCurrentHandler(owner, then);
    Json& lastIds = context().model<ShownStories>().lastIds;
    if (lastIds.isNull())
        return send(owner, request::savedStoryStep, {}, {.then = [=, &owner](const Json& reply) {
                        // The model must not stay null here, or the call below would send the
                        // request again. A list with fewer than two entries is therefore replaced
                        // by zeros, which count as nothing shown.
                        context().model<ShownStories>().lastIds =
                            reply["1"].listSize() > 1 ? reply["1"] : Json::array({0, 0, 0});
                        playOnce(owner, storyKind, id, pages, then);
                    }});
    // The stored id is a high-water mark, not a list of what was seen. If the last chapter is 4,
    // chapters 1 to 4 are passed over and chapter 5 plays.
    if (lastIds[storyKind].toInt() >= id) return callAfterCurrentHandler(owner, then);
    List<Json> newLastIds{lastIds[0], lastIds[1], lastIds[2]};
    newLastIds[storyKind] = id;
    lastIds = Json::array(newLastIds);
    // The step is stored and sent before the popup opens. A story that is skipped or interrupted
    // thus counts as shown, and asking again meanwhile does not open it twice.
    send(owner, request::saveStoryStep, {{"param", lastIds}}, {.isBackground = true});
    openPopup<StoryPopup>({.pageIds = pages, .onEnd = owner.onlyWhileAlive([then](bool) { then(); })});
}

}  // namespace

// `figureY_` keeps the speaker's height from the layout, because `showFigure` later moves the
// figures and needs an unchanged base for its offsets.
StoryPopup::StoryPopup(Options options)
    : Popup({.layout = "story/page",
             .panelSize = scenes().topSceneSize(),
             .shadeColor = {0, 0, 0, 0},
             .closeButtonNames = {},
             .zoomsIn = false}),
      options_(std::move(options)),
      shade_(makeChild<ColorLayer>(size(), Color{0, 0, 0, 255})),
      figureY_(ui["speaker"].position().y) {
    shade_.place({.zOrder = -1});
    shade_.setOpacity(0);
    onTap("skipBtn", [this] { endStory(true); });
    // With pages, the first one is shown during construction. Without them, the end is put off,
    // because closing the popup here would come before its owner has received it.
    if (options_.pageIds.listSize() > 0)
        turnPage();
    else
        callAfterCurrentHandler(*this, [this] { endStory(false); });
}

void StoryPopup::turnPage() {
    // `nextPageIndex_` counts from 0 and is increased when the row is read. While a page is shown,
    // it equals that page's number counted from 1, and on the last page it equals the size of the
    // list.
    if (nextPageIndex_ == int(options_.pageIds.listSize())) return endStory(false);
    if (movingPicture_) movingPicture_->destroy();
    const Json page = table("data_drama_drama").find(options_.pageIds[nextPageIndex_++]);
    const bool isAnimation = page["drama_type"].toInt() == 1;
    // Speeches can be left by touch, and animations only if their row has `isSkip` set to 1.
    canTouchTurnPage_ = !isAnimation || page["isSkip"].toInt() == 1;
    runAction(shade_, fadeTo(0.2, float(page["opacity"].toInt(170))));
    panel().setVisible(!isAnimation);
    if (!isAnimation) {
        audio().play("story_page");
        return showSpeech(page);
    }
    audio().play(page["anim"].toString());
    auto& picture = makeChild<Effect>(page["anim"].toString());
    picture.place({.parentAnchor = Point{0.5f, 0.5f}});
    movingPicture_ = picture;
    // A touch may turn the page before the clip ends. The number captured at the start then
    // differs from `nextPageIndex_`, so a late end cannot skip the page that follows.
    runAction(picture, playClip(), [this, pageNumber = nextPageIndex_] {
        if (nextPageIndex_ == pageNumber) turnPage();
    });
}

void StoryPopup::showSpeech(const Json& page) {
    const std::string name = page["cur_name"].toString(tr("@wumingshi"));
    ui.setText("nameLabel", name == playerFigureId ? player().name() : name);
    ui.setText("introLabel", page["intro"].toString());
    ui.setVisible("skipBtn", options_.hasSkipButton);
    showFigure("speaker", page, "cur");
    showFigure("listener", page, "fur");
    // This must come between placing the speaker and shifting it for the entrance, or the name
    // would be 40 units off.
    ui["namePlate"].setX(ui["speaker"].position().x);
    Node &speaker = ui["speaker"], &text = ui["introLabel"];
    // The animations of the previous page may still be running.
    stopOwnActions(speaker);
    stopOwnActions(text);
    // `std::exchange` stores the new figure and returns the old one. While the same figure goes on
    // speaking, the two are equal and only the text fades in.
    if (const std::string figure = page["cur_large"].toString(); std::exchange(speakerFigureId_, figure) != figure) {
        const Point position = speaker.position(), offset{position.x < size().width / 2 ? -40.f : 40.f, 0};
        speaker.setPosition(position + offset);
        runAction(speaker, together(moveTo(appearSeconds, position, Easing::Out), fadeIn(appearSeconds)));
    }
    runAction(text, fadeIn(appearSeconds));
}

// There are three positions, numbered from the left.
void StoryPopup::showFigure(const char* name, const Json& page, const std::string& columnPrefix) {
    const auto columnOf = [&](const char* suffix) { return page[columnPrefix + suffix]; };
    const std::string figure = columnOf("_large").toString();
    ui.setVisible(name, !figure.empty());
    if (figure.empty()) return;
    auto& picture = ui.get<Picture>(name);
    picture.setPicture(figurePicture(figure) + "?label=");
    // Only image files can be mirrored. Placeholders contain text, which would be reversed.
    picture.setMirrored(columnOf("_over").toInt() == 1 && pictureRenderer().hasImageFile(picture.pictureName()));
    const float leftColumn = picture.size().width / 2 - 8,
                columns[] = {leftColumn, size().width / 2, size().width - leftColumn};
    // A missing position counts as 1, and others are limited to 1 to 3 before the list is indexed,
    // so 7 gives the right column.
    const float column = columns[std::clamp(columnOf("_pos").toInt(1), 1, 3) - 1];
    // The offsets are relative to the size of the screen.
    const auto screenShare = [&](const char* suffix) { return float(columnOf(suffix).toDouble()) / 100'000; };
    picture.setPosition(
        {column + screenShare("_offsetX") * size().width, figureY_ + screenShare("_offsetY") * size().height});
    picture.setScale(float(columnOf("_scale").toDouble(1000)) / 1000);
}

void StoryPopup::touchEnded(const Touch&) {
    if (canTouchTurnPage_) turnPage();
}

// The popup is not closed here. On an animation that cannot be skipped, going back does nothing.
void StoryPopup::goBack() {
    if (canTouchTurnPage_) turnPage();
}

bool StoryPopup::handleKey(Key key) {
    if (key == Key::Enter && canTouchTurnPage_) turnPage();
    return Popup::handleKey(key);
}

void StoryPopup::endStory(bool isSkipped) {
    // `close` may destroy the popup together with `options_`, so the handler is copied before and
    // called after it.
    const auto onEnd = options_.onEnd;
    close();
    if (onEnd) onEnd(isSkipped);
}

void enableBattleStories() {
    // The popup becomes a child of the widget that the battle passes in, and the battle's own
    // handler learns through the flag whether the player skipped.
    storyTeller().showPages = [](Widget& parent, const Json& pages, std::function<void(bool)> then) {
        // Players who have no character yet are watching the opening.
        const bool isOpening = player().id().empty();
        parent.addChild(std::make_unique<StoryPopup>(StoryPopup::Options{pages, !isOpening, std::move(then)}));
    };
}

void playChapterStoryOnce(Scope& owner, int chapterId, Scope::Handler then) {
    playOnce(owner, BeforeChapter, chapterId, table("data_field_field").find(chapterId)["arr_drama"], then);
}

void playStageStoryOnce(Scope& owner, int stageId, Scope::Handler then) {
    const Json field = table("data_field_field").find(table("data_battle_battle").find(stageId)["field"]);
    Json pages;
    // Both lists of the field share their indexes. If stage 12 is the second entry of
    // `arr_battle`, its pages are the second entry of `arr_npc_drama`. An entry that is not a list
    // is treated below as no story.
    for (int i = 0; i < int(field["arr_battle"].listSize()); ++i)
        if (field["arr_battle"][i].toInt() == stageId) pages = field["arr_npc_drama"][i];
    playOnce(owner, BeforeStage, stageId, pages.isList() ? pages : Json(), then);
}
