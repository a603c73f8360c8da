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

// Where the letters about a contest lead, by its number.
struct Contest {
    const char* title;
    GAME_STATE screen;
};
constexpr Contest contests[] = {{"@Goarena", STATE_ARENA}, {"@Gorob", STATE_DUOBAO}, {"@Gobiwu", STATE_BIWU}};

Question question(MailKind kind, const Value& after) {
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

List<PageEntry> mailPages() {
    return {{"@BattleMail", {question(MailKind::Battle, 0)}, makePage<Letters>(MailKind::Battle)},
            {"@SystemMail", {question(MailKind::System, 0)}, makePage<Letters>(MailKind::System)}};
}

}  // namespace

MailScene::MailScene(int page, const List<Value>& replies) : BaseScene({.content = "public/pages"}) {
    ui.text("screenLabel", tr("@screen24"));
    pages(mailPages(), page, replies);
    showBadges(*this, ui, {{"tab1", {Badge::BattleMail}}, {"tab2", {Badge::SystemMail}}});
}

Letters::Letters(Size size, const Value& newest, MailKind kind) : Page(size, "mail/letters"), kind_(kind) {
    add(newest);
    list_.open(ui["listView"],
               {.rows = [this] { return letters(); },
                .layout = "mail/letter_row",
                .bind = bind,
                .touch = {{"duobaoBtn",
                           [](const Letter& letter) { navigator().changeState(contests[letter.battle - 1].screen); }},
                          {"getMore_tag", [this](const Letter&) { askForOlder(); }}},
                .empty = tr("@NoMail")});
}

void Letters::askForOlder() {
    Question older = question(kind_, last_);
    older.answer.then = [this, before = int(letters_.size())](const Value& reply) {
        add(reply);
        list_.refresh(Keep::Place);
        list_.show(list_.count() - 1, false);
        list_.show(std::max(before - 1, 0), false);  // on top, if what has come fills the view
    };
    send(older.request, older.values, older.answer);
}

void Letters::add(const Value& page) {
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
void Letters::reportFormless(const Value& mail) {
    const std::string what =
        fmt::format("{}{}, id: {}", tr("@ServerMailError"), mail["type"].toInt(), mail["strId"].toInt());
    logError("{}", what);
    if (isDesktop()) openPopup<Ask>({.text = tr("@cuowu"), .title = what});
}

List<Letter> Letters::letters() const {
    List<Letter> all = letters_;
    if (received_ < all_) all.push_back({.more = true});
    return all;
}

void addMailScreen(Navigator& navigator) {
    navigator.add(STATE_MAIL, {.rules = {OPENCHECK_TYPE::Mail},
                               .fetch = [](const Value& page) { return firstOf(mailPages(), page).fetch; },
                               .build =
                                   [](const Value& page, const List<Value>& replies) {
                                       return std::make_unique<MailScene>(page.toInt(), replies);
                                   }});
}
