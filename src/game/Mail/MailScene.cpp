/*
 * Fetches the player's letters and shows them on two tabs, one for battle letters and one for
 * system letters. mailPages pairs each tab with the request for its first reply and with the
 * builder that receives it. Later replies come from fetchOlder, which continues from the oldest
 * letter received. Both ways lead through loadLetters, which updates the rows, the counts and that
 * oldest id. lettersAndOlderLink then derives from them what the list shows.
 */
#include "game/Mail/MailScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Mail/MailText.h"
#include "net/requests/Social.h"
#include "ui/Badges.h"
#include "ui/QuestionPopup.h"

namespace {

using enum ScreenId;

// Letters about a contest have a button that leads to its screen. Templates number the contests from 1.
struct Contest {
    const char* title;
    ScreenId screen;
};
constexpr Contest contests[] = {
    {"@Goarena", ArenaScreen}, {"@Gorob", BookVolumesScreen}, {"@Gobiwu", TournamentScreen}};

// A lastId of 0 asks for the first page, and the id of a received letter asks for those that
// follow it. Since the server marks what it sends as read, each successful request also clears the
// badge of that kind, whichever page was fetched.
Request mailRequest(MailKind kind, const Json& lastId) {
    const auto updateModels = [kind](const Json&) {
        player().setBadgeCount(kind == MailKind::Battle ? Badge::BattleMail : Badge::SystemMail, 0);
    };
    return {request::mailList, {{"type", int(kind)}, {"mailId", lastId}}, {.updateModels = updateModels}};
}

void fillLetterRow(Ui& row, const LetterRow& letter) {
    row.setVisible("normal_node", !letter.isLinkToOlderLetters);
    row.setVisible("getMore_tag", letter.isLinkToOlderLetters);
    row.setText("title_lbl", letter.title);
    row.setText("time_lbl", letter.ageText);
    row.get<RichText>("content_tag").setText(letter.text);
    row.setVisible("duobaoBtn", letter.linkedContestKind);
    // Kinds count from 1 and the array from 0, so kind 2 takes contests[1], the title "@Gorob".
    // loadLetters has already replaced kinds beyond the array with 0.
    if (letter.linkedContestKind) row.setText("duobaoBtn", tr(contests[letter.linkedContestKind - 1].title));
}

// The order must match the tabs, because the badges are bound to "tab1" and "tab2" by position:
// battle letters first, then system letters.
List<PageEntry> mailPages() {
    return {{"@BattleMail", {mailRequest(MailKind::Battle, 0)}, pageBuilder<LettersPage>(MailKind::Battle)},
            {"@SystemMail", {mailRequest(MailKind::System, 0)}, pageBuilder<LettersPage>(MailKind::System)}};
}

}  // namespace

MailScene::MailScene(int pageNumber, const List<Json>& replies) : BaseScene({.contentLayout = "public/pages"}) {
    ui.setText("screenLabel", tr("@screen24"));
    addPages(mailPages(), pageNumber, replies);
    bindBadges(*this, ui, {{"tab1", {Badge::BattleMail}}, {"tab2", {Badge::SystemMail}}});
}

LettersPage::LettersPage(Size size, const Json& firstPage, MailKind kind) : Page(size, "mail/letters"), kind_(kind) {
    // The letters are loaded before the list is attached, so that its records are there when it
    // first asks for them.
    loadLetters(firstPage);
    list_.attachTo(ui["listView"],
                   {.records = [this] { return lettersAndOlderLink(); },
                    .layout = "mail/letter_row",
                    .fillRow = fillLetterRow,
                    .onPartTap = {{"duobaoBtn",
                                   [](const LetterRow& letter) {
                                       // fillLetterRow hides this button when the kind is 0, so
                                       // subtracting 1 is meant for letters that do have a
                                       // contest.
                                       navigator().goToScreen(contests[letter.linkedContestKind - 1].screen);
                                   }},
                                  {"getMore_tag", [this](const LetterRow&) { fetchOlder(); }}},
                    .emptyText = tr("@NoMail")});
}

void LettersPage::fetchOlder() {
    Request request = mailRequest(kind_, oldestLetterId_);
    // The count is taken before the reply adds rows. It comes from letters_ and not from
    // receivedCount_, because letters without a template have no row and would shift the scroll
    // position.
    request.handlers.then = [this, letterCountBefore = int(letters_.size())](const Json& reply) {
        loadLetters(reply);
        list_.refresh(ScrollReset::None);
        list_.scrollToRow(list_.rowCount() - 1, ScrollMotion::Instant);
        // If the older letters fill the view, the first of them is now at the top.
        list_.scrollToRow(std::max(letterCountBefore - 1, 0), ScrollMotion::Instant);
    };
    send(request.type, request.values, request.handlers);
}

void LettersPage::loadLetters(const Json& page) {
    // The total is taken from the reply only while nothing has been received. Later pages are
    // measured against that first total.
    if (receivedCount_ == 0) totalCount_ = page["mailCnt"].toInt();
    for (const Json mail : page["mailList"]) {
        // Counting and remembering the id come before the template check, so a skipped letter
        // still moves the paging on. With a total of 3 and one letter without a template, two rows
        // appear, but receivedCount_ reaches 3 and the link goes away. The last letter of a reply
        // must be its oldest, as its id is the one kept.
        ++receivedCount_;
        oldestLetterId_ = mail["mailId"];
        const Json templateRow = mailTemplateRow(mail);
        if (templateRow.isNull()) {
            reportMissingTemplate(mail);
            continue;
        }
        // Only battle letters can lead to a contest. There are three contests, so a battleType of
        // 4 becomes 0 below and the letter has no button. A negative age leaves the time label
        // empty, and 0 stands for today.
        const int ageDays = mail["disDay"].toInt(),
                  contestKind = kind_ == MailKind::Battle ? templateRow["battleType"].toInt() : 0;
        letters_.push_back({.title = templateRow["title"].toString(),
                            .ageText = ageDays > 0    ? tr("@XDay", ageDays)
                                       : ageDays == 0 ? tr("@JinDay")
                                                      : "",
                            .text = mailText(mail),
                            .linkedContestKind = contestKind <= int(std::size(contests)) ? contestKind : 0});
    }
    // The remaining letters have been deleted meanwhile.
    if (page["mailList"].listSize() == 0) totalCount_ = receivedCount_;
}

// A letter without a template is left out of the list, and only developers are told.
void LettersPage::reportMissingTemplate(const Json& mail) {
    // The message names the type and strId because mailTemplateRow searches by this pair.
    const std::string message =
        fmt::format("{}{}, id: {}", tr("@ServerMailError"), mail["type"].toInt(), mail["strId"].toInt());
    logError("{}", message);
    if (isDesktop()) openPopup<QuestionPopup>({.text = tr("@cuowu"), .title = message});
}

// The link is added to a copy, so letters_ holds nothing but letters and the next reply can be
// appended directly. With 20 of 45 letters received the link is shown, with 45 of 45 it is not.
List<LetterRow> LettersPage::lettersAndOlderLink() const {
    List<LetterRow> letters = letters_;
    if (receivedCount_ < totalCount_) letters.push_back({.isLinkToOlderLetters = true});
    return letters;
}

void registerMailScreen(Navigator& navigator) {
    navigator.add(
        MailScreen,
        {.sufficientFeatures = {Feature::Mail},
         .requests = [](const Json& page) { return nearestPageEntry(mailPages(), page).requests; },
         .build = [](const Json& page,
                     const List<Json>& replies) { return std::make_unique<MailScene>(page.toInt(), replies); }});
}
