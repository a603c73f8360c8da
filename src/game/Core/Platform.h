#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "data/Value.h"
#include "engine/List.h"

class Scope;
class TextField;

// The system that the game runs on, and the shop that it came from. This one is a desktop: it has no accounts, payments
// or reminders of its own. A phone brings another one, by `setPlatform`.
class Platform {
public:
    virtual ~Platform() = default;

    virtual std::string system() const;  // windows, mac, linux, android, ios
    virtual std::string package() const { return "com.pak.game.qopli"; }
    virtual std::string channel() const { return {}; }  // the shop's code, one of those in data_channelid
    virtual int build() const { return 100; }           // for whom it is: one of Connection::Build
    virtual Value device() const;                       // what servers hear of it
    virtual bool ready() { return true; }
    virtual void openPage(const std::string& address);
    virtual bool metered() const { return false; }  // whether a download costs the player money
    virtual void leave();                           // the player wants to close the game; a shop may have a word to say

    // Accounts. Without them the game asks for a name and a password itself. `done` gets what the login server wants to
    // know, or nothing if there was no login. When the shop logs the player out by itself, it calls `logOut`.
    virtual bool hasAccounts() const { return false; }
    virtual void signIn(std::function<void(const Value& credentials)> done) { done({}); }
    virtual Value user() const { return {}; }  // who has signed in: "sessionId", "nickname"
    virtual void signOut() {}
    virtual void showToolbar(bool) {}                        // the shop's own, before the game and on the home screen
    virtual bool hasAdvertisement() const { return false; }  // a page that reviewers see in place of the pets
    virtual void openAdvertisement() {}

    enum class Role { Created, Entered, LevelUp };
    virtual void report(Role) {}            // of the player who is in the game
    virtual void reached(int /*event*/) {}  // for statistics, which know the events by number

    // Payments; only `Purchases` begins them. The order tells what, for how much and for whom, and by its "orderId" the
    // shop says later which one it speaks of.
    enum class Paid { Success, Cancelled, Failed };
    struct PaymentResult {
        std::string status, order;  // "": the shop does not name it
    };
    virtual void pay(const Value& /*order*/) { paid(Paid::Failed); }
    virtual void testPayments(int) {}  // as the game server wants it; 0: they are real

    // Messages that come while the game is closed; they take the place of those before.
    struct Reminder {
        double seconds;  // from now
        std::string title, text;
    };
    virtual void remind(const List<Reminder>&) {}

protected:
    static void paid(Paid how, const std::string& order = {});  // tells whoever has started the payment

    // How shops word it: "success|order", and for a login "success|uid|token|name|extend|address".
    static void paid(std::string_view result);
    static Value credentials(std::string_view result);
};

Platform& platform();
void setPlatform(std::unique_ptr<Platform> platform);
bool isDesktop();
void tellTesters(const std::string& what);      // that what the server or a table says is wrong
void writeIn(Scope& screen, TextField& field);  // at once, on desktops; phones would open a keyboard over the screen

void forgetAccount();  // so that somebody else may sign in, here and in the shop
void logOut();         // ends the session and leads back to the version check, without the account
