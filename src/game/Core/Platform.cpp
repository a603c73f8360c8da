#include "game/Core/Platform.h"

#include <SDL_error.h>
#include <SDL_misc.h>
#include <SDL_platform.h>

#include <algorithm>
#include <ranges>

#include "data/Notices.h"
#include "data/Texts.h"
#include "engine/App.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Scope.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "engine/TextField.h"
#include "game/Core/Navigator.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

struct Holder {
    std::unique_ptr<Platform> platform = std::make_unique<Platform>();
};

List<std::string> fields(std::string_view result) {
    List<std::string> all;
    for (const auto part : std::views::split(result, '|')) all.emplace_back(part.begin(), part.end());
    return all.empty() ? List<std::string>(1) : all;
}

// Made up once, so that servers can tell devices apart without knowing anything of them.
std::string deviceId() {
    std::string id = settings()["device"].toString();
    if (!id.empty()) return id;
    for (int i = 0; i < 4; ++i) id += fmt::format("{:06x}", theRandom().between(0, 0xffffff));
    settings().set("device", id);
    return id;
}

}  // namespace

std::string Platform::system() const {
    std::string name = SDL_GetPlatform();
    std::ranges::transform(name, name.begin(), ::tolower);
    return name.starts_with("mac") ? "mac" : name;
}

Value Platform::device() const {
    return Value::object({{"deviceUUID", deviceId()}});
}

void Platform::openPage(const std::string& address) {
    if (!address.starts_with("http://") && !address.starts_with("https://")) return;
    if (SDL_OpenURL(address.c_str()) != 0) logWarning("no browser opens {}: {}", address, SDL_GetError());
}

void Platform::leave() {
    openPopup<Ask>({.text = tr("@ExitGame"), .yes = [] { app().close(); }});
}

void Platform::paid(Paid how, const std::string& order) {
    static constexpr const char* texts[] = {"SDKDOSDKCOM_PAY_SUCCESS", "SDKDOSDKCOM_PAY_CANCEL",
                                            "SDKDOSDKCOM_PAY_FAILED"};
    settings().set("payback", how == Paid::Success ? "success" : "error");
    post(NoticeKey::CommonUpdate_PAY_RESULT, PaymentResult{texts[int(how)], order});
}

void Platform::paid(std::string_view result) {
    const List<std::string> told = fields(result);
    paid(told[0] == "success" ? Paid::Success : Paid::Failed, told.size() > 1 ? told[1] : "");
}

Value Platform::credentials(std::string_view result) {
    static constexpr const char* keys[] = {"uid", "token", "unmame", "extend", "loginip"};
    const List<std::string> told = fields(result);
    if (told[0] != "success") return {};
    List<Value::Entry> known;
    for (std::size_t i = 0; i < std::size(keys) && i + 1 < told.size(); ++i)
        if (!told[i + 1].empty()) known.push_back({keys[i], told[i + 1]});
    return Value::object(known);
}

Platform& platform() {
    return *context().service<Holder>().platform;
}

void setPlatform(std::unique_ptr<Platform> platform) {
    context().service<Holder>().platform = std::move(platform);
}

bool isDesktop() {
    const std::string system = platform().system();
    return system != "android" && system != "ios";
}

void tellTesters(const std::string& what) {
    logError("{}", what);
    if (isDesktop()) toast(what);
}

void writeIn(Scope& screen, TextField& field) {
    if (isDesktop()) screen.after(0, [&field] { stage().setFocus(&field); });
}

void forgetAccount() {
    platform().signOut();
    settings().remove("accid");
}

void logOut() {
    forgetAccount();
    navigator().setState(GAME_STATE::STATE_VERSIONCHECK);
}
