#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Context.h"

// Plays music, effects and voices by names such as "u_queding" or "sound/title_day.mp3". If there is no audio file with
// the name, the sound is synthesized from its description in assets/sounds/*.json.
class AudioPlayer {
public:
    enum class Kind { Music, Effect, Voice };

    AudioPlayer();
    ~AudioPlayer();

    // Replaces the current music. Looping music continues at the position where it was interrupted. It starts some
    // frames later, when it has been synthesized and the music before it has faded out.
    void playMusic(std::string_view name, bool isLooping = true);
    void stopMusic();
    const std::string& requestedMusicName() const;  // "" if no music was requested.

    // Returns a handle for `stop`, or 0 if sounds of this kind are switched off or the name is empty.
    int play(std::string_view name, Kind kind = Kind::Effect, bool isLooping = false);
    void stop(int soundHandle);
    void preload(std::string_view name, Kind kind = Kind::Effect);

    // The choice is saved in the settings. Music that was requested while it was disabled starts when it is enabled.
    void setAndSaveEnabled(Kind kind, bool enabled);
    bool isEnabled(Kind kind) const;

    void reloadSounds();  // Called after an update. Restarts the music.

    const std::vector<std::string>& namesPlayedOffscreen() const;  // Recorded only if the program runs offscreen.

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

inline AudioPlayer& audio() {
    return context().service<AudioPlayer>();
}
