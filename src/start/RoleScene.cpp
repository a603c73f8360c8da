/*
 * Lets a new player become one of two characters under a drawn or written name, and brings that
 * role into the game. Choosing a character refreshes the picture, the description and a drawn
 * name. Creating the role leads directly to the login, and the flags remember how far an attempt
 * got, so that a later tap resumes there.
 */
#include "start/RoleScene.h"

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "game/Core/Daytime.h"
#include "net/requests/Account.h"
#include "start/Entry.h"
#include "start/RoleNames.h"
#include "ui/Toast.h"

RoleScene::RoleScene() {
    make<Picture>(fmt::format("start/grove?w={}&h={}", size().width, size().height))
        .setPosition({size().width / 2, size().height / 2});
    load("start/role", *this, size());
    playTitleMusic();
    choose(Woman);
    ui.get<TextField>("nameField").onChange([this] { drawn_ = false; });
    onTap("boyBtn", [this] { choose(Man); });
    onTap("girlBtn", [this] { choose(Woman); });
    onTap("randomBtn", [this] { proposeName(); });
    // What a tap does depends on the earlier attempts: a role that exists just needs the login, a
    // lost answer needs a look at the server, and otherwise the role is still to be created.
    onTap("createBtn", [this] { created_ ? enter() : unsure_ ? lookFirst() : create(); });
}

std::unique_ptr<Scene> RoleScene::anew() const {
    auto next = std::make_unique<RoleScene>();
    next->choose(card_);
    next->drawn_ = drawn_;
    // The progress moves to the new scene; otherwise a resize after the creation would make the
    // button ask for a second role.
    next->created_ = created_;
    next->unsure_ = unsure_;
    return next;
}

// A name that the player wrote stays; a drawn one would not fit any more.
void RoleScene::choose(Card card) {
    // Must come before proposeName(), which draws the name for card_.
    card_ = card;
    const HeroCard hero(card);
    ui.picture("playerIcon", fmt::format("hero/large/{}", hero.ofClass("arr_body").toString()));
    ui.text("describeLabel", hero.describe());
    ui.get<Button>("boyBtn").setSelected(card == Man);
    ui.get<Button>("girlBtn").setSelected(card == Woman);
    // The choice made in the constructor gets no effect, since the scene has not been entered yet.
    if (entered()) showEffect(*this, ui["playerIcon"], "huanren");
    if (drawn_) proposeName();
}

void RoleScene::proposeName() {
    ui.get<TextField>("nameField").setText(drawName(card_));
    drawn_ = true;
}

void RoleScene::create() {
    const std::string name = ui.get<TextField>("nameField").text();
    if (const std::string problem = nameProblem(name, drawn_); !problem.empty()) return toast(problem);
    List<Value::Entry> values = aboutAccount();
    values.insert(values.end(), {{"name", name}, {"rid", card_}});
    const auto then = [this, name](const Value& reply) {
        // An error returns before created_ is set, so the player can change the name and create
        // again.
        if (const Value error = reply["0"]; error.toInt()) return toast(errorText(error));  // here also as a number
        // From here on the button leads to enter(), even if the login that follows fails.
        created_ = true;
        settings().set("playerName", name);
        player().session.loginName = name;
        enter();
    };
    send(request::createRole, values, {.then = then, .doubtful = [this] { unsure_ = true; }});
}

// A second role would be refused for ever.
void RoleScene::lookFirst() {
    send(request::login, aboutAccount(), harmless([this](const Value& reply) {
             // The value 1 under "3" is taken as "no role yet". Any other value means that the
             // lost request did succeed, and the same reply is used to enter.
             if (reply["3"].toInt() != 1) return enterWithRole(reply, true);
             // Cleared before create(), which can stop at a name problem. The next tap then tries
             // the creation directly.
             unsure_ = false;
             create();
         }));
}

// Should this fail, the same button tries it again.
void RoleScene::enter() {
    send(request::login, aboutAccount(), harmless([](const Value& reply) { enterWithRole(reply, true); }));
}
