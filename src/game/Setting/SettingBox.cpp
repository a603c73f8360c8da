/*
 * Builds the settings box: three sound switches, the ways to gift codes and the promotion, and the
 * return to the login. The switches keep no state of their own but read it from sound() each time
 * they are drawn. The title of the return button depends on the channel and the system.
 */
#include "game/Setting/SettingBox.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Setting/GiftCodeBox.h"
#include "game/Setting/PromotionBox.h"

namespace {

// Shops call the place where their players sign in by a name of their own.
constexpr struct {
    const char *channel, *title;
} titles[] = {{"IOS_91", "@jiuzx"},  {"IOS_PP", "@pizx"}, {"IOS_TB", "@tongbutui"}, {"IOS_ITOOLS", "@aitusi"},
              {"IOS_XY", "@chawai"}, {"IOS_AS", "@aisi"}, {"IOS_IA", "@aipingguo"}};

std::string titleOfReturn() {
    // The table maps channel names to codes, and the platform's channel is compared with the code,
    // not with the name.
    const auto isFrom = [codes = table("data_channelid").one()["CHANNELID"]](const char* channel) {
        return platform().channel() == codes[channel].toString();
    };
    // Stands outside the loop below, which is skipped when the system is "android".
    if (isFrom("ANDROID_GOOGLE_TW")) return tr("@yonghuzx");
    if (platform().system() != "android")
        for (const auto& [channel, title] : titles)
            if (isFrom(channel)) return tr(title);
    return tr("@Back");
}

}  // namespace

SettingBox::SettingBox() : Popup({.layout = "setting/settings", .closers = {"tag_close"}}) {
    ui.show("baseNode2", !player().inReview());
    addSwitch("music_bg", Sound::Kind::Music);
    addSwitch("music_sfx", Sound::Kind::Effect);
    addSwitch("dubbing_bg", Sound::Kind::Voice);
    onTap("cdkeyBtn", [this] { open<GiftCodeBox>(); });
    // Without a page there is nothing to open, so the button is hidden.
    ui.show("promotion_btn", !promotion().page.empty());
    onTap("promotion_btn", [this] { open<PromotionBox>(); });
    ui.text("returnLoginBtn", titleOfReturn());
    onTap("returnLoginBtn", [] { navigator().setState(GAME_STATE::STATE_VERSIONCHECK); });
}

// Two buttons in one place, of which the one that tells how it is can be touched.
void SettingBox::addSwitch(const std::string& name, Sound::Kind kind) {
    const std::string on = name + "_open_btn", off = name + "_close_btn";
    const auto show = [=, this] {
        ui.show(on, sound().isOn(kind));
        ui.show(off, !sound().isOn(kind));
    };
    const auto turn = [=](bool wanted) {
        sound().setOn(kind, wanted);
        if (wanted) playTitleMusic();
        if (wanted && kind == Sound::Kind::Music) post(NoticeKey::MainMenuScene_Music);
        // Comes after setOn, since show() reads the state back from sound().
        show();
    };
    // Sets the two buttons right before the first tap; otherwise they would stay as the layout has
    // them.
    show();
    onTap(on, [=] { turn(false); });
    onTap(off, [=] { turn(true); });
}

void addSettings(Navigator& navigator) {
    navigator.add(RewardLayerMgrType::settings,
                  {.build = [](const Value&, const List<Value>&) { return std::make_unique<SettingBox>(); }});
}
