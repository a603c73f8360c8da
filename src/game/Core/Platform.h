#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "data/Json.h"
#include "engine/List.h"

class Scope;
class TextField;

// The system that the game runs on, and the shop that it came from. This one is a desktop: it has no accounts, payments
// or reminders of its own. A phone brings another one, by `setPlatform`.
class Platform {
public:
    virtual ~Platform() = default;

    virtual std::string systemName() const;  // windows, mac, linux, android, ios
    virtual std::string packageName() const { return "com.pak.game.qopli"; }
    virtual std::string channelCode() const { return {}; }  // the shop's code, one of those in data_channelid
    virtual int buildKind() const { return 100; }           // for whom it is: one of Connection::Build
    virtual Json deviceInfo() const;                        // what servers hear of it
    virtual bool isReady() { return true; }
    virtual void openWebPage(const std::string& address);
    virtual bool isConnectionMetered() const { return false; }  // whether a download costs the player money
    virtual void confirmExit();  // the player wants to close the game; a shop may have a word to say

    // Accounts. Without them the game asks for a name and a password itself. `done` gets what the login server wants to
    // know, or nothing if there was no login. When the shop logs the player out by itself, it calls `logOut`.
    virtual bool hasAccounts() const { return false; }
    virtual void signIn(std::function<void(const Json& credentials)> onDone) { onDone({}); }
    virtual Json signedInUser() const { return {}; }  // who has signed in: "sessionId", "nickname"
    virtual void signOut() {}
    virtual void setToolbarVisible(bool) {}                  // the shop's own, before the game and on the home screen
    virtual bool hasAdvertisement() const { return false; }  // a page that reviewers see in place of the pets
    virtual void openAdvertisement() {}

    enum class PlayerEvent { RoleCreated, GameEntered, LevelUp };
    virtual void reportPlayerEvent(PlayerEvent) {}        // of the player who is in the game
    virtual void reportStatisticsEvent(int /*event*/) {}  // for statistics, which know the events by number

    // Payments; only `Purchases` begins them. The order tells what, for how much and for whom, and by its "orderId" the
    // shop says later which one it speaks of.
    enum class PaymentOutcome { Success, Cancelled, Failed };
    struct PaymentResult {
        std::string status, orderId;  // "": the shop does not name it
    };
    virtual void startPayment(const Json& /*order*/) { reportPayment(PaymentOutcome::Failed); }
    virtual void setTestPayments(int) {}  // as the game server wants it; 0: they are real

    // Messages that come while the game is closed; they take the place of those before.
    struct Reminder {
        double delaySeconds;  // from now
        std::string title, text;
    };
    virtual void scheduleReminders(const List<Reminder>&) {}

protected:
    static void reportPayment(PaymentOutcome outcome,
                              const std::string& orderId = {});  // tells whoever has started the payment

    // How shops word it: "success|order", and for a login "success|uid|token|name|extend|address".
    static void reportPayment(std::string_view result);
    static Json parseCredentials(std::string_view result);
};

Platform& platform();
void setPlatform(std::unique_ptr<Platform> platform);
bool isDesktop();
void reportToTesters(const std::string& message);  // that what the server or a table says is wrong
void focusOnDesktop(Scope& screen,
                    TextField& field);  // at once, on desktops; phones would open a keyboard over the screen

void forgetAccount();  // so that somebody else may sign in, here and in the shop
void logOut();         // ends the session and leads back to the version check, without the account
