#pragma once
#include "engine/Control.h"
#include "engine/Scope.h"
#include "net/NetFace.h"

// What the player sees of requests: nothing at first, though the screen takes no touches; a spinner once it takes long;
// and a word about what went wrong. It is for `setNetFace`.
class WaitFace : public NetFace {
public:
    explicit WaitFace(Scope::Handler startAnew) : startAnew_(std::move(startAnew)) {}  // once the session is over

    std::shared_ptr<void> wait() override;
    void tip(const std::string& text) override;
    void sessionOver(const std::string& text) override;
    void uncover() override;

private:
    Hold spin();

    Scope::Handler startAnew_;
    Scope alive_;
    std::weak_ptr<void> spinner_;
    Ref<Node> alert_;
};
