/*
 * Implements the desktop defaults of the platform and the helpers that reach the current platform
 * through one shared holder. Results of stores arrive as text with fields separated by bars; they
 * are split here and become a payment notice or the credentials for a login. Signing out goes
 * through the platform first and then removes the stored account.
 */
#include "game/Core/Platform.h"

#include <SDL_error.h>
#include <SDL_misc.h>
#include <SDL_platform.h>

#include <algorithm>
#include <ranges>

#include "data/NoticeNames.h"
#include "data/Texts.h"
#include "engine/App.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/SceneManager.h"
#include "engine/Scope.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "game/Core/Navigator.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

// Starts with the desktop platform, so `platform()` works before `setPlatform` has been called.
struct PlatformHolder {
    std::unique_ptr<Platform> platform = std::make_unique<Platform>();
};

List<std::string> splitResult(std::string_view result) {
    List<std::string> parts;
    for (const auto part : std::views::split(result, '|')) parts.emplace_back(part.begin(), part.end());
    // There is at least one part, even for an empty result, so callers may read `parts[0]`
    // unchecked.
    return parts.empty() ? List<std::string>(1) : parts;
}

// The ID is random, so that it contains no information about the device.
std::string deviceId() {
    std::string id = settings()["device"].toString();
    if (!id.empty()) return id;
    // Padding keeps the length at 24 digits: 255 becomes 0000ff.
    for (int i = 0; i < 4; ++i) id += fmt::format("{:06x}", theRandom().between(0, 0xffffff));
    settings().set("device", id);
    return id;
}

}  // namespace

std::string Platform::systemCode() const {
    std::string name = SDL_GetPlatform();
    std::ranges::transform(name, name.begin(), ::tolower);
    // SDL's name for the Mac has more than one word, so only its beginning is compared.
    return name.starts_with("mac") ? "mac" : name;
}

Json Platform::deviceInfo() const {
    return Json::object({{"deviceUUID", deviceId()}});
}

void Platform::openWebPage(const std::string& address) {
    if (!address.starts_with("http://") && !address.starts_with("https://")) return;
    if (SDL_OpenURL(address.c_str()) != 0) logWarning("cannot open {} in a browser: {}", address, SDL_GetError());
}

void Platform::confirmExit() {
    openPopup<QuestionPopup>({.text = tr("@ExitGame"), .onConfirmed = [] { app().quitIfAllowed(); }});
}

void Platform::reportPayment(PaymentOutcome outcome, const std::string& orderId) {
    // A cancelled payment is stored as "error" too; only the notice tells it from a failed one.
    // The setting is written first, so handlers of the notice already find it.
    settings().set("payback", outcome == PaymentOutcome::Success ? "success" : "error");
    postNotice(NoticeKey::purchaseEnded, PaymentResult{outcome, orderId});
}

void Platform::reportPayment(std::string_view result) {
    const List<std::string> parts = splitResult(result);
    reportPayment(parts[0] == "success" ? PaymentOutcome::Success : PaymentOutcome::Failed,
                  parts.size() > 1 ? parts[1] : "");
}

Json Platform::parseCredentials(std::string_view result) {
    static constexpr const char* keys[] = {"uid", "token", "unmame", "extend", "loginip"};
    const List<std::string> parts = splitResult(result);
    if (parts[0] != "success") return {};
    List<Json::Entry> entries;
    // Part 0 is the outcome, so key `i` belongs to part `i + 1`. "success|7|abc||x" gives uid 7,
    // token abc and extend x; empty or absent fields get no entry.
    for (std::size_t i = 0; i < std::size(keys) && i + 1 < parts.size(); ++i)
        if (!parts[i + 1].empty()) entries.push_back({keys[i], parts[i + 1]});
    return Json::object(entries);
}

Platform& platform() {
    return *context().service<PlatformHolder>().platform;
}

// This destroys the previous platform, so references from `platform()` must not be kept across the
// call. The new one must not be null, as `platform()` dereferences it.
void setPlatform(std::unique_ptr<Platform> platform) {
    context().service<PlatformHolder>().platform = std::move(platform);
}

bool isDesktop() {
    const std::string system = platform().systemCode();
    return system != "android" && system != "ios";
}

void logDataError(const std::string& message) {
    // The message is passed as an argument, so braces in it are not read as placeholders.
    logError("{}", message);
    if (isDesktop()) showToast(message);
}

void focusOnDesktop(Scope& screen, TextField& field) {
    // The field is captured by reference and must still exist when the task runs.
    if (isDesktop()) screen.runAfter(0, [&field] { scenes().setFocus(&field); });
}

void signOutAndForgetAccount() {
    platform().signOut();
    settings().remove("accid");
}

void logOut() {
    signOutAndForgetAccount();
    // The login screen is built anew even if it is already open, after the account has been
    // forgotten.
    navigator().openNewScreen(ScreenId::VersionCheckAndLoginScreen);
}
