#include "game/Story/Opening.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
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

}  // namespace

void playOpening(const Value& battle, Scope::Handler then) {
    if (battle["2"].size() == 0) return soon(*stage().scene(), std::move(then));
    const auto sword = [then] { stage().replace(std::make_unique<StoryScene>(2, then)); };
    const auto fight = [battle, sword, then] {
        stage().replace(std::make_unique<BattleHost>(Battle{
            .kind = BattleKind::DRAMA_FUBEN,
            .reply = battle,
            .end = [sword, then](BattleHost& host, const Value&) { host.storiesOver() ? then() : sword(); },
        }));
    };
    stage().replace(std::make_unique<StoryScene>(1, fight));
}
