#include "game/Mail/MailScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Mail/MailText.h"
#include "net/requests/Social.h"
#include "ui/Ask.h"
#include "ui/Badges.h"

namespace {

using enum GAME_STATE;

constexpr MailKind kinds[] = {MailKind::Battle, MailKind::System};

// Where the letters about a contest lead, by its number.
struct Contest {
    const char* title;
    GAME_STATE screen;
};
constexpr Contest contests[] = {{"@Goarena", STATE_ARENA}, {"@Gorob", STATE_DUOBAO}, {"@Gobiwu", STATE_BIWU}};

Question page(MailKind kind, const Value& after) {
    const auto keep = [kind](const Value&) {
        player().setBadge(kind == MailKind::Battle ? Badge::BattleMail : Badge::SystemMail, 0);
    };
    return {request::mailList, {{"type", int(kind)}, {"mailId", after}}, {.keep = keep}};
}

void bind(Ui& row, const Letter& letter) {
    row.show("normal_node", !letter.more);
    row.show("getMore_tag", letter.more);
    row.text("title_lbl", letter.title);
    row.text("time_lbl", letter.age);
    row.get<RichText>("content_tag").setWords(letter.text);
    row.show("duobaoBtn", letter.battle);
    if (letter.battle) row.text("duobaoBtn", tr(contests[letter.battle - 1].title));
}

}  // namespace

MailScene::MailScene(const Value& firstPage) : BaseScene({.content = "mail/mail"}) {
    tabs({"tab1", "tab2"}, [this](int tab) {
        ask(kinds[tab], 0);
        return false;  // its mark comes with its letters
    });
    showBadges(*this, ui, {{"tab1", {Badge::BattleMail}}, {"tab2", {Badge::SystemMail}}});
    add(firstPage);
    list_.open(ui["listView"],
               {.rows = [this] { return letters(); },
                .layout = "mail/letter_row",
                .bind = bind,
                .touch = {{"duobaoBtn",
                           [](const Letter& letter) { navigator().changeState(contests[letter.battle - 1].screen); }},
                          {"getMore_tag", [this](const Letter&) { ask(kind_, last_); }}},
                .empty = tr("@NoMail")});
}

void MailScene::ask(MailKind kind, const Value& after) {
    Question question = page(kind, after);
    question.answer.then = [this, kind, more = received_ > 0 && kind == kind_](const Value& reply) {
        const int before = more ? int(letters_.size()) : 0;
        if (!more) {
            kind_ = kind;
            letters_.clear();
            received_ = 0;
            tabs().mark(int(std::ranges::find(kinds, kind) - kinds));
        }
        add(reply);
        list_.refresh(more ? Keep::Place : Keep::Top);
        if (before == 0) return;
        list_.show(list_.count() - 1, false);
        list_.show(before - 1, false);  // on top, if what has come fills the view
    };
    send(question.request, question.values, question.answer);
}

void MailScene::add(const Value& page) {
    if (received_ == 0) all_ = page["mailCnt"].toInt();
    for (const Value mail : page["mailList"]) {
        ++received_;
        last_ = mail["mailId"];
        const Value form = mailForm(mail);
        if (form.isNull()) {
            reportFormless(mail);
            continue;
        }
        const int days = mail["disDay"].toInt(), battle = kind_ == MailKind::Battle ? form["battleType"].toInt() : 0;
        letters_.push_back({.title = form["title"].toString(),
                            .age = days > 0    ? tr("@XDay", days)
                                   : days == 0 ? tr("@JinDay")
                                               : "",
                            .text = mailText(mail),
                            .battle = battle <= int(std::size(contests)) ? battle : 0});
    }
    if (page["mailList"].size() == 0) all_ = received_;  // the others are gone meanwhile
}

// It is missing from the list, which only developers need to hear.
void MailScene::reportFormless(const Value& mail) {
    const std::string what =
        fmt::format("{}{}, id: {}", tr("@ServerMailError"), mail["type"].toInt(), mail["strId"].toInt());
    logError("{}", what);
    if (isDesktop()) open<Ask>({.text = tr("@cuowu"), .title = what});
}

std::vector<Letter> MailScene::letters() const {
    std::vector<Letter> all = letters_;
    if (received_ < all_) all.push_back({.more = true});
    return all;
}

void addMailScreen(Navigator& navigator) {
    navigator.add(STATE_MAIL,
                  {.rules = {OPENCHECK_TYPE::Mail},
                   .fetch = [](const Value&) { return std::vector{page(MailKind::Battle, 0)}; },
                   .build = [](const Value&,
                               const std::vector<Value>& replies) { return std::make_unique<MailScene>(replies[0]); }});
}
