#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "data/Value.h"

// The system that the game runs on, and the shop that it came from. This one is a desktop: it has no accounts, payments
// or reminders of its own. A phone brings another one, by `setPlatform`.
class Platform {
public:
    virtual ~Platform() = default;

    virtual std::string system() const;  // windows, mac, linux, android, ios
    virtual std::string package() const { return "com.pak.game.qopli"; }
    virtual Value device() const;  // what servers hear of it
    virtual bool ready() { return true; }
    virtual void openPage(const std::string& address);

    // Accounts. Without them the game asks for a name and a password itself. `done` gets what the login server wants to
    // know, or nothing if there was no login.
    virtual bool hasAccounts() const { return false; }
    virtual void signIn(std::function<void(const Value& credentials)> done) { done({}); }
    virtual void signOut() {}

    enum class Role { Created, Entered, LevelUp };
    virtual void report(Role) {}  // of the player who is in the game

    enum class Paid { Success, Cancelled, Failed };
    virtual void pay(const Value& /*order*/) { paid(Paid::Failed); }

    // Messages that come while the game is closed; they take the place of those before.
    struct Reminder {
        double seconds;  // from now
        std::string title, text;
    };
    virtual void remind(const std::vector<Reminder>&) {}

protected:
    static void paid(Paid how);  // tells whoever has started the payment
};

Platform& platform();
void setPlatform(std::unique_ptr<Platform> platform);

// Ends the session, forgets the account and leads back to the version check.
void logOut();
