#include "game/Story/Opening.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "engine/Picture.h"
#include "engine/Soon.h"
#include "engine/Stage.h"
#include "game/Battle/BattleHost.h"
#include "game/Story/Story.h"

namespace {

const SomeRows someScenes{"data_drama_scene_drama_scene", {"arr_drama"}};

// Nothing but a story.
class StoryScene : public Scene, public Screen {
public:
    StoryScene(int number, Handler then) : Screen(static_cast<Widget&>(*this)) {
        const Value pages = table("data_drama_scene_drama_scene").find(number)["arr_drama"];
        open<Story>({.pages = pages, .skips = false, .done = [then = std::move(then)](bool) { then(); }});
    }
};

constexpr double fadeSeconds = 0.3;

// Between the story, which ends and begins in the dark, and the bright field.
ColorLayer& darken(Scene& scene, float opacity) {
    auto& dark = scene.make<ColorLayer>(scene.size(), rgb(0x17151c));
    dark.setZ(above::guide);
    dark.setOpacity(opacity);
    return dark;
}

}  // namespace

void playOpening(const Value& battle, Scope::Handler then) {
    if (battle["2"].size() == 0) return soon(*stage().scene(), std::move(then));
    const auto sword = [then] { stage().replace(std::make_unique<StoryScene>(2, then)); };
    const auto fight = [battle, sword, then] {
        auto host = std::make_unique<BattleHost>(Battle{
            .kind = BattleKind::DRAMA_FUBEN,
            .reply = battle,
            .end =
                [sword, then](BattleHost& fought, const Value&) {
                    if (fought.storiesOver()) return then();
                    fought.run(darken(fought, 0), fadeTo(fadeSeconds, 255), sword);
                },
        });
        host->run(darken(*host, 255), sequence(fadeTo(fadeSeconds, 0), removeSelf()));
        stage().replace(std::move(host), 0);
    };
    stage().replace(std::make_unique<StoryScene>(1, fight));
}
