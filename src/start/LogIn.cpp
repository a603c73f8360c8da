#include "start/LogIn.h"

#include "engine/Pilot.h"

void logIn(Pilot& pilot, std::string_view account) {
    const std::string name = fmt::format("type {}", account);
    for (const char* line : {"until btn_know 9", "tap btn_know", "tap loginBtn", "tap nameField", name.c_str(),
                             "tap passwordField", "type 123", "tap confirmBtn", "until enterGameBtn 9",
                             "gone confirmBtn", "tap enterGameBtn", "until tag_xiake 20"})
        pilot.command(line);
    if (pilot.sees("confirmBtn")) pilot.command("tap confirmBtn");
}
