#include "game/Story/Opening.h"

#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "engine/CallSoon.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "game/Battle/BattleScene.h"
#include "game/Story/StoryPopup.h"

namespace {

const OptionalColumns someScenes{"data_drama_scene_drama_scene", {"arr_drama"}};

// A scene that contains only a story.
class StoryScene : public Scene, public Screen {
public:
    StoryScene(int number, Handler then) : Screen(static_cast<Widget&>(*this)) {
        const Json pages = table("data_drama_scene_drama_scene").find(number)["arr_drama"];
        open<StoryPopup>(
            {.pageNumbers = pages, .canBeSkipped = false, .onEnd = [then = std::move(then)](bool) { then(); }});
    }
};

constexpr double fadeSeconds = 0.3;

// Covers the scene between the story, which ends and begins in the dark, and the bright battlefield.
ColorLayer& darken(Scene& scene, float opacity) {
    auto& dark = scene.makeChild<ColorLayer>(scene.size(), rgb(0x17151c));
    dark.setZOrder(zLevel::guide);
    dark.setOpacity(opacity);
    return dark;
}

}  // namespace

void playOpeningStory(const Json& battle, Scope::Handler then) {
    if (battle["2"].size() == 0) return callSoon(*scenes().currentScene(), std::move(then));
    const auto sword = [then] { scenes().replace(std::make_unique<StoryScene>(2, then)); };
    const auto fight = [battle, sword, then] {
        auto host = std::make_unique<BattleScene>(BattleOptions{
            .kind = BattleKind::StoryBattle,
            .knownReply = battle,
            .showResult =
                [sword, then](BattleScene& fought, const Json&) {
                    if (fought.skipsStories()) return then();
                    fought.runAction(darken(fought, 0), fadeTo(fadeSeconds, 255), sword);
                },
        });
        host->runAction(darken(*host, 255), sequence(fadeTo(fadeSeconds, 0), destroySelf()));
        scenes().replace(std::move(host), 0);
    };
    scenes().replace(std::make_unique<StoryScene>(1, fight));
}
