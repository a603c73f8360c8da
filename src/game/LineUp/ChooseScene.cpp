#include "game/LineUp/ChooseScene.h"

#include "data/HeroCard.h"
#include "data/Item.h"
#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Wardrobe.h"
#include "game/Hero/HeroRows.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/Supporters.h"
#include "net/Renew.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

namespace {

std::string levelOf(const Owned& thing) {
    if (thing.kind == ITEM_TYPE::cheats) return tr("@CheatsCeng", thing.record["floor"].toInt(1));
    const std::string grade = thing.kind == ITEM_TYPE::zhuangbei ? " " + tr("@Grade", thing.row()["equip_level"]) : "";
    return fmt::format("{}{}", levelText(thing.level), grade);
}

std::string lessonOf(const Teaching& lesson) {
    return fmt::format("{}　{}", lesson.name, lesson.text);
}

std::string giftsOf(const Owned& thing) {
    switch (thing.kind) {
        case ITEM_TYPE::xiake:
            return tr("@Aptitudes", HeroCard(thing.id, thing.cls).ofClass("arr_zizhi"));
        case ITEM_TYPE::chongwu:
            return tr("@Aptitudes", thing.row()["arr_zizhi"]);
        case ITEM_TYPE::cheats:
            return lessonOf(taughtBy(thing.id, thing.record["floor"].toInt(1)));
        default:
            break;
    }
    return thing.kind == ITEM_TYPE::shizhuang ? inLines(thing.properties()) : inOneLine(thing.properties());
}

void bindChoice(Ui& row, const Owned& thing) {
    const bool fights = thing.kind == ITEM_TYPE::xiake || thing.kind == ITEM_TYPE::chongwu;
    row.icon("iconSprite", thing, {.note = gradeNote(thing.refined())});
    row.show("jobSprite", thing.kind == ITEM_TYPE::xiake);
    if (thing.kind == ITEM_TYPE::xiake) row.picture("jobSprite", thing.job());
    row.text("nameLabel", thing.name(), thing.color());
    row.text("clsLabel", gradeNote(thing.cls));
    row.text("levelLabel", levelOf(thing));
    row.show("stars", fights);
    row.get<Stars>("stars").set(thing.quality());
    row.text("dutyLabel", "");
    if (thing.kind == ITEM_TYPE::xiake) showDuty(row, thing);
    row.text("givesLabel", giftsOf(thing));
    row.text("wearerLabel", thing.wearer > 0 ? tr("@EquipAt", Thing::hero(thing.wearer).name()) : "");
}

}  // namespace

ChooseScene::ChooseScene(Options options) : BaseScene({.content = "lineup/choose"}), options_(std::move(options)) {
    ui.text("titleLabel", options_.title);
    list_.open(ui["listView"], {.rows = options_.rows,
                                .layout = "lineup/choice_row",
                                .bind =
                                    [this](Ui& row, const Owned& thing) {
                                        bindChoice(row, thing);
                                        showTimeLeft(row["timeLabel"], thing, [this] { refresh(); });
                                        row.text("chooseBtn", options_.button);
                                    },
                                .touch = {{"chooseBtn", [this](const Owned& thing) { options_.choose(*this, thing); }},
                                          {"iconSprite", [](const Owned& thing) { showInfo(thing); }}},
                                .empty = tr("@NothingToChoose")});
}

void ChooseScene::onEnter() {
    refresh();
    renew();
}

List<Question> ChooseScene::questions() const {
    List<Question> all = ownLineUp().questions({options_.kind});
    if (options_.kind == ITEM_TYPE::xiake && supporters().outdated()) all.push_back(supporters().question());
    return all;
}

void ChooseScene::renew() {
    const auto show = [this] { refresh(); };
    ::renew(*this, questions(), [=, this] {
        show();
        keepAsking(*this, [this] { return questions(); }, show);
    });
}

// Nobody reads that he has nothing while that is not known.
void ChooseScene::refresh() {
    list_.refresh();
    ui.show("listView", list_.count() > 0 || questions().empty());
    if (Ui* first = list_.rowUi(0); first && !options_.guide.empty()) guide(options_.guide, (*first)["chooseBtn"]);
}

void ChooseScene::back() {
    const auto closed = options_.closed;  // this scene ends with the next line
    close();
    if (closed) closed();
}
