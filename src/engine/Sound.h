#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Context.h"

// Music, effects and voices, by names such as "u_queding" or "sound/title_day.mp3". An audio file of that name is
// played; without one, what assets/sounds/*.json says about the name is synthesised. Without a device all is silent.
class Sound {
public:
    enum class Kind { Music, Effect, Voice };

    Sound();
    ~Sound();

    // Takes the place of what plays, and goes on from where it was. It begins some frames later, once it has been
    // synthesised and the music before it has faded out.
    void music(std::string_view name, bool loop = true);
    void stopMusic();
    const std::string& currentMusic() const;  // "" for none

    int play(std::string_view name, Kind kind = Kind::Effect, bool loop = false);  // a handle to stop it; 0 for silence
    void stop(int handle);
    void preload(std::string_view name, Kind kind = Kind::Effect);

    // The player's switches, which outlast the run. Music that was asked for meanwhile begins when it is on again.
    void setOn(Kind kind, bool on);
    bool isOn(Kind kind) const;

    void reload();  // after an update; the music begins anew

    const std::vector<std::string>& played() const;  // offscreen: every name that would have been heard

private:
    struct Player;
    std::unique_ptr<Player> player_;
};

inline Sound& sound() {
    return context().service<Sound>();
}
