#include "game/Setting/SettingsPopup.h"

#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Setting/GiftCodePopup.h"
#include "game/Setting/PromotionPopup.h"

namespace {

// Some shops have their own name for the place to which this button returns.
constexpr struct {
    const char *channel, *title;
} titles[] = {{"IOS_91", "@jiuzx"},  {"IOS_PP", "@pizx"}, {"IOS_TB", "@tongbutui"}, {"IOS_ITOOLS", "@aitusi"},
              {"IOS_XY", "@chawai"}, {"IOS_AS", "@aisi"}, {"IOS_IA", "@aipingguo"}};

std::string titleOfReturn() {
    const auto isFrom = [codes = table("data_channelid").onlyRow()["CHANNELID"]](const char* channel) {
        return platform().channelCode() == codes[channel].toString();
    };
    if (isFrom("ANDROID_GOOGLE_TW")) return tr("@yonghuzx");
    if (platform().systemName() != "android")
        for (const auto& [channel, title] : titles)
            if (isFrom(channel)) return tr(title);
    return tr("@Back");
}

}  // namespace

SettingsPopup::SettingsPopup() : Popup({.layout = "setting/settings", .closeButtonNames = {"tag_close"}}) {
    ui.setVisible("baseNode2", !player().isInStoreReview());
    addSwitch("music_bg", AudioPlayer::Kind::Music);
    addSwitch("music_sfx", AudioPlayer::Kind::Effect);
    addSwitch("dubbing_bg", AudioPlayer::Kind::Voice);
    onTap("cdkeyBtn", [this] { open<GiftCodePopup>(); });
    ui.setVisible("promotion_btn", !promotion().pageUrl.empty());
    onTap("promotion_btn", [this] { open<PromotionPopup>(); });
    ui.setText("returnLoginBtn", titleOfReturn());
    onTap("returnLoginBtn", [] { navigator().openNewScreen(ScreenId::VersionCheckScreen); });
}

// There are two buttons in the same place. Only the one that shows the current state is visible.
void SettingsPopup::addSwitch(const std::string& name, AudioPlayer::Kind kind) {
    const std::string on = name + "_open_btn", off = name + "_close_btn";
    const auto show = [=, this] {
        ui.setVisible(on, audio().isEnabled(kind));
        ui.setVisible(off, !audio().isEnabled(kind));
    };
    const auto turn = [=](bool wanted) {
        audio().setEnabled(kind, wanted);
        if (wanted) playTitleMusic();
        if (wanted && kind == AudioPlayer::Kind::Music) postNotice(NoticeKey::playHomeMusic);
        show();
    };
    show();
    onTap(on, [=] { turn(false); });
    onTap(off, [=] { turn(true); });
}

void registerSettings(Navigator& navigator) {
    navigator.add(PopupId::Settings,
                  {.build = [](const Json&, const List<Json>&) { return std::make_unique<SettingsPopup>(); }});
}
