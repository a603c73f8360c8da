#pragma once
#include "data/Json.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RichText.h"
#include "ui/RowList.h"

class Navigator;

enum class MailKind { Battle = 1, System = 3 };

struct LetterRow {
    std::string title, ageText;
    RichString text;
    // Contests are numbered from 1; 0 stands for none.
    int linkedContestKind = 0;
    // This entry is a button that fetches older letters.
    bool isLinkToOlderLetters = false;
};

// Lists the letters to the player, the newest first. Older ones are fetched page by page. The server marks all fetched
// letters as read.
class LettersPage : public Page {
public:
    LettersPage(Size size, const Json& firstPage, MailKind kind);

private:
    void fetchOlder();
    void loadLetters(const Json& page);
    void reportMissingTemplate(const Json& mail);
    List<LetterRow> lettersAndOlderLink() const;

    MailKind kind_;
    List<LetterRow> letters_;
    int receivedCount_ = 0, totalCount_ = 0;
    Json oldestLetterId_;
    RowList<LetterRow> list_;
};

// Has one page for letters about battles and one for letters from the system.
class MailScene : public BaseScene {
public:
    MailScene(int pageNumber, const List<Json>& replies);
};

void registerMailScreen(Navigator& navigator);
