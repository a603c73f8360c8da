#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "data/Json.h"
#include "engine/List.h"
#include "net/ConnectionDetails.h"

class Scope;
class TextField;

// The operating system and the app store that the game runs on. This base class is a desktop, which has no accounts,
// payments or reminders; phones replace it with `setPlatform`.
class Platform {
public:
    virtual ~Platform() = default;

    // Returns windows, mac, linux, android or ios.
    virtual std::string systemCode() const;
    virtual std::string packageName() const { return "com.pak.game.qopli"; }
    // Returns the store's code from the table data_channelid.
    virtual std::string storeCode() const { return {}; }
    virtual ConnectionDetails::BuildKind buildKind() const { return ConnectionDetails::PublicBuild; }
    // Returns what the servers are told about the device.
    virtual Json deviceInfo() const;
    virtual bool isReadyToStart() { return true; }
    virtual void openWebPage(const std::string& address);
    virtual bool isConnectionMetered() const { return false; }
    // Asks the player whether to close the game.
    virtual void confirmExit();

    // Without accounts of the platform, the game asks for a name and a password.
    virtual bool providesAccounts() const { return false; }
    // `onDone` receives what the login server needs, or null if the player did not sign in.
    virtual void signIn(std::function<void(const Json& credentialsOrNull)> onDone) { onDone({}); }
    // Returns "sessionId" and "nickname".
    virtual Json signedInUser() const { return {}; }
    virtual void signOut() {}
    // The store's toolbar is shown before the game and on the home screen.
    virtual void setToolbarVisible(bool) {}
    // Versions for reviewers show an advertisement in place of the pets.
    virtual bool hasAdvertisementForReviewers() const { return false; }
    virtual void openAdvertisement() {}

    enum class PlayerEvent { RoleCreated, GameEntered, LevelUp };
    virtual void reportPlayerEvent(PlayerEvent) {}
    // The numbers are those of the store's statistics.
    virtual void reportStatisticsEvent(int /*event*/) {}

    // The numbers are those of the payment server.
    enum class PaymentOutcome { Success = 1, Failed, Cancelled };
    struct PaymentResult {
        PaymentOutcome outcome;
        // This is empty if the store does not name the order.
        std::string orderId;
    };
    // Only `RealMoneyPurchases` calls this. The store later reports the result with the "orderId" of the order.
    virtual void startPayment(const Json& /*order*/) { reportPayment(PaymentOutcome::Failed); }
    // The number comes from the game server; 0 means that payments are real.
    virtual void setTestPaymentMode(int) {}

    // A notification while the game is closed.
    struct Reminder {
        double delaySeconds;
        std::string title, text;
    };
    // Replaces all earlier reminders.
    virtual void replaceReminders(const List<Reminder>&) {}

protected:
    // Passes the result on to `RealMoneyPurchases`.
    static void reportPayment(PaymentOutcome outcome, const std::string& orderId = {});

    // Reads a result as stores write it: "success|order".
    static void reportPayment(std::string_view result);
    // Reads the result of a login as stores write it: "success|uid|token|name|extend|address".
    static Json parseCredentials(std::string_view result);
};

Platform& platform();
void setPlatform(std::unique_ptr<Platform> platform);
bool isDesktop();
// Logs wrong data of a server or a table. On desktops, a toast shows the message as well.
void logDataError(const std::string& message);
// Phones would cover the screen with a keyboard.
void focusOnDesktop(Scope& screen, TextField& field);

// Signs out, so that the player can use another account.
void signOutAndForgetAccount();
// Ends the session and returns to the version check.
void logOut();
