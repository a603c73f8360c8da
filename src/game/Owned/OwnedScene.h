#pragma once
#include <map>
#include <optional>

#include "data/Destination.h"
#include "data/Item.h"
#include "data/Player.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Sale.h"
#include "net/Sender.h"
#include "ui/RowList.h"

// A page of things that the player owns.
struct OwnedPage {
    std::string title;  // on its tab
    std::function<RowListBase(Node& list)> rows;
    std::function<List<Question>()> outdated;  // what has to be asked before it is up to date
    std::function<int()> held = {};            // places that are taken; without it nothing is said of room
    BAG_TYPE bag = {};                         // whose places they are,
    int places = 0;                            // or so many for ever
    std::optional<Sale> sale = {};
    std::function<void()> shown = {};  // it is up to date, and there to be seen

    template <class T>
    static std::function<RowListBase(Node& list)> listOf(typename RowList<T>::Rows rows) {
        return [rows = std::move(rows)](Node& list) {
            RowList<T> opened;
            opened.open(list, rows);
            return RowListBase(opened);
        };
    }
};

// What the player owns of one sort: a list a page, how many places are taken, more room for gold, and selling. The
// bag, heroes, equipment, pets and manuals are such screens; each of them says what its pages are, in `setPages`.
class OwnedScene : public BaseScene {
protected:
    OwnedScene() : BaseScene({.content = "public/owned"}) {}
    void setPages(List<OwnedPage> pages, int first = 0);

    void onEnter() override { renew(); }  // other screens may have been over it
    void renew() override;                // the page as it is now, after whatever is outdated has been asked for
    void refresh();                       // the same without asking

    // A page of fragments or souls: how many there are of each, where others are found, and the whole that enough of
    // them make.
    struct Fragments {
        ITEM_TYPE kind;
        std::string title;     // of the page
        std::string compound;  // on the button that makes a whole
        std::string made;      // said of the new one,
        std::string full;      // and if there is no place for it
        Badge badge;           // counts the kinds that are complete
        bool dropped = true;   // stages have them, and it is told which
    };
    OwnedPage fragmentPage(const Fragments& fragments);

    // Beside the tabs, what else there is about such things: their collection book, and as a rule the furnace.
    struct Way {
        std::string title;
        GAME_STATE to;
    };
    void leadTo(GAME_STATE book, const Way& more = {"@Smelt", GAME_STATE::STATE_LIANHUALU});

    RowListBase& list() { return list_; }
    int page() const { return page_; }

private:
    void show(int page);
    void ask(bool again);
    void display();
    void sell();
    void compound(const Item& part, const Fragments& fragments);

    List<OwnedPage> pages_;
    RowListBase list_;
    int page_ = 0;
    std::map<int, Point> offsets_;  // where the player left the list of each page
    Running asking_;  // once more, for what could not be had
};
