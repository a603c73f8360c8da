#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Context.h"

// Music, effects and voices, by names such as "u_queding" or "sound/title_day.mp3". An audio file of that name is
// played; without one, what assets/sounds/*.json says about the name is synthesised. Without a device all is silent.
class AudioPlayer {
public:
    enum class Kind { Music, Effect, Voice };

    AudioPlayer();
    ~AudioPlayer();

    // Takes the place of what plays, and goes on from where it was. It begins some frames later, once it has been
    // synthesised and the music before it has faded out.
    void playMusic(std::string_view name, bool isLooping = true);
    void stopMusic();
    const std::string& currentMusicName() const;  // "" for none

    int play(std::string_view name, Kind kind = Kind::Effect,
             bool isLooping = false);  // a handle to stop it; 0 for silence
    void stop(int soundHandle);
    void preload(std::string_view name, Kind kind = Kind::Effect);

    // The player's switches, which outlast the run. Music that was asked for meanwhile begins when it is on again.
    void setEnabled(Kind kind, bool enabled);
    bool isEnabled(Kind kind) const;

    void reloadSounds();  // after an update; the music begins anew

    const std::vector<std::string>& playedNames() const;  // offscreen: every name that would have been heard

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

inline AudioPlayer& audio() {
    return context().service<AudioPlayer>();
}
