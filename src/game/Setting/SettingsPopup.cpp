/*
 * Connects the settings layout with the audio player, the gift code and invitation popups and the
 * navigator. Each audio kind gets a pair of buttons whose visibility is derived from audio(), so
 * the popup has no copy of the settings that could go stale. registerSettings makes the popup
 * available under PopupId::Settings, and a new one is made each time the callback runs.
 */
#include "game/Setting/SettingsPopup.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Setting/FriendInvitationPopup.h"
#include "game/Setting/GiftCodePopup.h"

namespace {

// Some shops have their own name for the place to which this button returns.
constexpr struct {
    const char *channel, *title;
} returnTitles[] = {{"IOS_91", "@jiuzx"},  {"IOS_PP", "@pizx"}, {"IOS_TB", "@tongbutui"}, {"IOS_ITOOLS", "@aitusi"},
                    {"IOS_XY", "@chawai"}, {"IOS_AS", "@aisi"}, {"IOS_IA", "@aipingguo"}};

std::string returnButtonTitle() {
    // Looks up the code that belongs to a channel name and compares it with the store code. The
    // CHANNELID entry is fetched once, when the lambda is created, and reused for each channel
    // tried.
    const auto isChannel = [codes = table("data_channelid").onlyRow()["CHANNELID"]](const char* channel) {
        return platform().storeCode() == codes[channel].toString();
    };
    if (isChannel("ANDROID_GOOGLE_TW")) return tr("@yonghuzx");
    if (platform().systemCode() != "android")
        for (const auto& [channel, title] : returnTitles)
            if (isChannel(channel)) return tr(title);
    // Reached by Android stores other than ANDROID_GOOGLE_TW and by other systems whose store is
    // not in returnTitles.
    return tr("@Back");
}

}  // namespace

SettingsPopup::SettingsPopup() : Popup({.layout = "setting/settings", .closeButtonNames = {"tag_close"}}) {
    ui.setVisible("baseNode2", !player().isInStoreReview());
    setUpAudioSwitch("music_bg", AudioPlayer::Kind::Music);
    setUpAudioSwitch("music_sfx", AudioPlayer::Kind::Effect);
    setUpAudioSwitch("dubbing_bg", AudioPlayer::Kind::Voice);
    onTap("cdkeyBtn", [this] { open<GiftCodePopup>(); });
    ui.setVisible("promotion_btn", !invitationWebPage().pageUrl.empty());
    onTap("promotion_btn", [this] { open<FriendInvitationPopup>(); });
    ui.setText("returnLoginBtn", returnButtonTitle());
    onTap("returnLoginBtn", [] { navigator().openNewScreen(ScreenId::VersionCheckAndLoginScreen); });
}

// There are two buttons in the same place. Only the one that shows the current state is visible.
void SettingsPopup::setUpAudioSwitch(const std::string& buttonPrefix, AudioPlayer::Kind kind) {
    // The prefix "music_bg" gives "music_bg_open_btn" and "music_bg_close_btn". The first shows
    // that the kind is on, so a tap on it turns the kind off.
    const std::string onButton = buttonPrefix + "_open_btn", offButton = buttonPrefix + "_close_btn";
    const auto showState = [=, this] {
        ui.setVisible(onButton, audio().isEnabled(kind));
        ui.setVisible(offButton, !audio().isEnabled(kind));
    };
    // Captures showState by value, because the tap handlers outlive this call. The state is saved
    // first and drawn last, so the buttons show the new value.
    const auto setEnabled = [=](bool isEnabled) {
        audio().setAndSaveEnabled(kind, isEnabled);
        if (isEnabled) playThemeMusic();
        if (isEnabled && kind == AudioPlayer::Kind::Music) postNotice(NoticeKey::playHomeMusic);
        showState();
    };
    showState();
    onTap(onButton, [=] { setEnabled(false); });
    onTap(offButton, [=] { setEnabled(true); });
}

void registerSettings(Navigator& navigator) {
    navigator.add(PopupId::Settings,
                  {.build = [](const Json&, const List<Json>&) { return std::make_unique<SettingsPopup>(); }});
}
