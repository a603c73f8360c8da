#pragma once
#include <string>

#include "engine/Stage.h"
#include "ui/Screen.h"

// The frame of nearly every screen: a bar with name and money on top, perhaps a strip of tabs below it, the content, and
// the bar with the six ways through the game. All names of all its layouts stand in `ui`.
class BaseScene : public Scene, public Screen {
public:
    struct Frame {
        std::string subTop = {};                       // a strip under the top bar
        std::string content = {};                      // fills the room that is left
        std::string top = "public/top_frame";
        std::string bottom = "public/bottom_frame";    // "": none
        std::string background = "scene/inner";        // a picture behind the content
        bool stamina = false;                          // the top bar shows stamina and energy instead of money
    };

    explicit BaseScene(const Frame& frame);

    Rect contentBox() const { return content_; }  // between the bars

protected:
    void onEnter() override;
    bool key(Key key) override;

private:
    Rect content_;
};
