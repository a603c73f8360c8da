/*
 * Chains the opening: story 1, a battle built from the server's reply, story 2, and then the
 * caller's `then`. The stages replace one another as scenes, and each receives what follows it as
 * a handler, so no state about the progress is kept outside these handlers. Story 2 is left out
 * when the finished battle reports that stories are skipped.
 */
#include "game/Story/Opening.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "engine/PendingCalls.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "game/Battle/BattleScene.h"
#include "game/Story/StoryPopup.h"

namespace {

const OptionalColumnsRegistrar someScenes{"data_drama_scene_drama_scene", {"arr_drama"}};

// A scene that contains only a story.
class StoryScene : public Scene, public UiController {
public:
    StoryScene(int number, Handler then) : UiController(static_cast<Widget&>(*this)) {
        const Json pages = table("data_drama_scene_drama_scene").find(number)["arr_drama"];
        open<StoryPopup>(
            {.pageIds = pages, .hasSkipButton = false, .onEnd = [then = std::move(then)](bool) { then(); }});
    }
};

constexpr double fadeSeconds = 0.3;

// Covers the scene between the story, which ends and begins in the dark, and the bright battlefield.
ColorLayer& darken(Scene& scene, float opacity) {
    auto& layer = scene.makeChild<ColorLayer>(scene.size(), rgb(0x17151c));
    layer.setZOrder(zLevel::guide);
    layer.setOpacity(opacity);
    return layer;
}

}  // namespace

void playOpeningStory(const Json& battleReply, Scope::Handler then) {
    if (battleReply["2"].listSize() == 0) return callAfterCurrentHandler(*scenes().topScene(), std::move(then));
    const auto playSwordStory = [then] { scenes().replaceAll(std::make_unique<StoryScene>(2, then)); };
    // The reply is captured as a copy because it is used when story 1 has ended, and by then the
    // caller's reference may no longer be valid.
    const auto startBattle = [battleReply, playSwordStory, then] {
        auto scene = std::make_unique<BattleScene>(BattleOptions{
            .kind = BattleKind::StoryBattle,
            .firstWaveReply = battleReply,
            .showResult =
                [playSwordStory, then](BattleScene& finishedScene, const Json&) {
                    if (finishedScene.skipsStories()) return then();
                    // The layer starts invisible, and the scene is replaced once it is opaque, so
                    // that the cut is hidden.
                    finishedScene.runAction(darken(finishedScene, 0), fadeTo(fadeSeconds, 255), playSwordStory);
                },
        });
        scene->runAction(darken(*scene, 255), sequence(fadeTo(fadeSeconds, 0), destroySelf()));
        scenes().replaceAll(std::move(scene), 0);
    };
    scenes().replaceAll(std::make_unique<StoryScene>(1, startBattle));
}
