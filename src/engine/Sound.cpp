/*
 * Plays sounds through SDL_mixer, from audio files or from WAV data synthesised out of
 * descriptions. Effects and voices are loaded whole into `chunks` and play on one of 16 channels;
 * music has a path of its own, where `music` notes the wish in `current` and `startMusic` polls
 * until the tune is ready and the one before it has faded out. The player's switches are looked up
 * in the settings for each request. `ready` must have returned true before anything is loaded, as
 * it opens the device and reads the descriptions.
 */
#include "engine/Sound.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <fnmatch.h>

#include <future>
#include <unordered_map>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/OwnFile.h"
#include "engine/Scope.h"
#include "engine/Settings.h"
#include "engine/Synth.h"

namespace {
constexpr int channels = 16;
constexpr int fadeInMilliseconds = 400, fadeOutMilliseconds = 250;
constexpr double musicCheckSeconds = 0.05;
constexpr double shortestGap = 0.05;  // six hits at once would be ten times as loud as the loudspeaker can bear
constexpr const char* switches[] = {"enable_music", "enable_sfx", "enable_dub"};  // in the settings, by kind

struct End {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

// Without a dot `rfind` gives `npos`, and the whole name is kept.
std::string_view withoutEnding(std::string_view name) {
    return name.substr(0, name.rfind('.'));
}

// Tries the name as it stands, then with .ogg, .mp3 and .wav in place of its ending, each first as
// a path of its own and then below sounds/. Empty if there is no such file.
std::string audioFile(std::string_view name) {
    const std::string plain(withoutEnding(name));
    for (const std::string& place : {std::string(name), plain + ".ogg", plain + ".mp3", plain + ".wav"})
        for (const char* folder : {"", "sounds/"})
            if (auto path = files().find(folder + place)) return *path;
    return {};
}

std::string wavOf(const Value& description) {
    return description.isNull() ? std::string() : synthesise(description);
}
}  // namespace

struct Sound::Player {
    bool silent = context().options.offscreen;  // then the names are only remembered
    bool open = false;
    std::vector<Value::Entry> written;  // what assets/sounds tells, by name or family
    std::unordered_map<std::string, std::unique_ptr<Mix_Chunk, End>> chunks;
    // WAV files that other threads synthesise. Music plays straight from here. To remove one waits for its thread.
    std::unordered_map<std::string, std::shared_future<std::string>> tunes;
    std::string current, heard;  // the tune that was asked for last, and the one that `music` plays
    bool looping = false;
    std::unique_ptr<Mix_Music, End> music;
    Scope timers;
    Running waitingToStart;                          // until `current` is ready and the music before it has faded out
    std::unordered_map<std::string, double> places;  // where each was left, in seconds
    // The last handle given out. The first is 1, which leaves 0 for silence.
    int count = 0;
    // What was started last on each channel. An entry stays after its sound has ended, until the
    // channel is used again; from then on the old handle matches nothing.
    struct Playing {
        int handle = 0;
        Kind kind = Kind::Effect;
    } playing[channels];
    std::unordered_map<std::string, std::pair<double, int>> begun;  // when, and its handle
    std::vector<std::string> played;

    ~Player();
    bool ready();
    void read();
    Value descriptionOf(std::string_view name) const;
    Mix_Chunk* chunk(std::string_view name);
    const std::shared_future<std::string>& tune(std::string_view name);
    void startMusic();
    void haltMusic();
};

// Chunks and music have to be freed before the mixer closes. If the device was not opened, none
// were loaded.
Sound::Player::~Player() {
    if (!open) return;
    chunks.clear();
    haltMusic();
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// The device is opened for the first sound, not at the start of the program.
bool Sound::Player::ready() {
    if (silent || open) return open;
    read();
    open = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
    // A failure is final: with `silent` set, later calls return false without trying the device
    // again.
    silent = !open;
    if (open) Mix_AllocateChannels(channels);
    if (silent) logWarning("there will be no sound: {}", SDL_GetError());
    return open;
}

void Sound::Player::read() {
    written.clear();
    for (const std::string& name : files().list("sounds", ".json")) {
        for (const Value::Entry& sound : readOwnFile(files().read(name).value_or(""), name).entries())
            written.push_back(sound);
    }
}

// The entry that spells out most of the name tells how it sounds. Null: none does.
Value Sound::Player::descriptionOf(std::string_view name) const {
    const std::string full(withoutEnding(name)), bare = full.substr(full.rfind('/') + 1);
    const Value* told = nullptr;
    std::ptrdiff_t most = -1;
    for (const auto& [key, sound] : written) {
        const std::string family(withoutEnding(key.toString()));
        const std::ptrdiff_t letters = std::ssize(family) - std::count(family.begin(), family.end(), '*');
        const auto fits = [&](const std::string& one) { return ::fnmatch(family.c_str(), one.c_str(), 0) == 0; };
        if (letters > most && (fits(full) || fits(bare))) most = letters, told = &sound;
    }
    if (!told) logMissing("nothing tells how {} sounds", name);
    return told ? *told : Value();
}

Mix_Chunk* Sound::Player::chunk(std::string_view name) {
    // The entry is made before loading, so a name that cannot be played stays as null and is not
    // searched for again until `reload`.
    const auto [place, fresh] = chunks.try_emplace(std::string(name));
    if (!fresh) return place->second.get();
    const std::string file = audioFile(name), wav = file.empty() ? wavOf(descriptionOf(name)) : std::string();
    if (file.empty() && wav.empty()) return nullptr;
    // The mixer decodes the data into memory of its own here, so `wav` may end with this method.
    place->second.reset(file.empty() ? Mix_LoadWAV_RW(SDL_RWFromConstMem(wav.data(), int(wav.size())), 1)
                                     : Mix_LoadWAV(file.c_str()));
    if (!place->second) logWarning("{} cannot be played: {}", name, SDL_GetError());
    return place->second.get();
}

const std::shared_future<std::string>& Sound::Player::tune(std::string_view name) {
    const auto [place, fresh] = tunes.try_emplace(std::string(name));
    // Deferred, that is, synthesised once it is needed: only if the system has no thread left.
    if (fresh) place->second = std::async(std::launch::async | std::launch::deferred, wavOf, descriptionOf(name));
    return place->second;
}

// Begins the tune that was asked for last, as soon as it is ready and nothing is heard any more: to free or replace
// music that fades out would block the game until its end.
void Sound::Player::startMusic() {
    const std::string file = audioFile(current);
    // A deferred tune counts as ready too, since waiting would not bring it any further; `get`
    // below then synthesises it on this thread.
    const bool isReady =
        !file.empty() || tune(current).wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
    if (!isReady || Mix_PlayingMusic()) {
        waitingToStart =
            timers.after(musicCheckSeconds, [this] { startMusic(); }, {.whileCovered = true, .real = true});
        return;
    }
    if (file.empty()) {
        // The music reads from this string while it plays, so the entry must stay in `tunes` until
        // `music` is reset.
        const std::string& wav = tune(current).get();
        if (wav.empty()) return;
        music.reset(Mix_LoadMUS_RW(SDL_RWFromConstMem(wav.data(), int(wav.size())), 1));
    } else {
        music.reset(Mix_LoadMUS(file.c_str()));
    }
    heard = current;
    // Looping music goes on where it was left, or at 0 if it has no place yet. Other music starts
    // from the beginning.
    const double from = looping ? places[current] : 0;
    if (!music || Mix_FadeInMusicPos(music.get(), looping ? -1 : 1, fadeInMilliseconds, from) != 0)
        logWarning("{} cannot be played: {}", current, SDL_GetError());
}

void Sound::Player::haltMusic() {
    waitingToStart.stop();
    // Halting also cuts off a fade-out, for whose end freeing the music would otherwise wait.
    if (open) Mix_HaltMusic();
    music.reset();
}

Sound::Sound() : player_(std::make_unique<Player>()) {}

Sound::~Sound() = default;

void Sound::music(std::string_view name, bool loop) {
    Player& p = *player_;
    // A tune that already plays or waits to start is left alone; one that has ended by itself
    // begins again.
    if (p.current == name && p.looping == loop && (p.silent || p.waitingToStart.going() || Mix_PlayingMusic())) return;
    stopMusic();
    // Set before the switch is tested, so that `setOn` knows later which tune to begin.
    p.current = name;
    p.looping = loop;
    if (!isOn(Kind::Music)) return;
    if (context().options.offscreen) p.played.emplace_back(name);
    if (p.ready()) p.startMusic();
}

void Sound::stopMusic() {
    Player& p = *player_;
    p.current.clear();
    p.waitingToStart.stop();
    // While the music fades out, its place has been stored already and the fade must not start
    // anew.
    if (!p.open || !Mix_PlayingMusic() || Mix_FadingMusic() == MIX_FADING_OUT) return;
    // Stored under `heard`, because `current` may have named a tune that had not begun yet. The
    // position is negative if the mixer cannot tell it, which becomes 0.
    p.places[p.heard] = std::max(0., Mix_GetMusicPosition(p.music.get()));
    Mix_FadeOutMusic(fadeOutMilliseconds);
}

const std::string& Sound::currentMusic() const {
    return player_->current;
}

int Sound::play(std::string_view name, Kind kind, bool loop) {
    Player& p = *player_;
    if (!isOn(kind) || name.empty()) return 0;
    const double now = theClock().real();
    auto& [began, before] = p.begun[std::string(name)];
    // Hits at 10.00 and 10.03 seconds share one sound and one handle; a hit at 10.06 gets its own,
    // as `began` is still 10.00. A loop stores 0 and is not shared, since stopping it must not
    // depend on others.
    if (!loop && before != 0 && now - began < shortestGap) return before;
    const int handle = ++p.count;
    began = now, before = loop ? 0 : handle;
    if (context().options.offscreen) p.played.emplace_back(name);
    Mix_Chunk* const chunk = p.ready() ? p.chunk(name) : nullptr;
    // -1 takes a free channel. If all are busy or there is no chunk, the caller still gets a
    // handle, which stops nothing.
    const int channel = chunk ? Mix_PlayChannel(-1, chunk, loop ? -1 : 0) : -1;
    if (channel < 0) return handle;
    p.playing[channel] = {handle, kind};
    return handle;
}

void Sound::stop(int handle) {
    // Channels that have not been used yet hold 0, hence the test of the handle.
    for (int channel = 0; channel < channels; ++channel)
        if (handle != 0 && player_->playing[channel].handle == handle) Mix_HaltChannel(channel);
}

void Sound::preload(std::string_view name, Kind kind) {
    if (!player_->ready()) return;
    // Chunks are loaded or synthesised at once on this thread, tunes usually on another. Music
    // from a file needs no preparation.
    if (kind != Kind::Music)
        player_->chunk(name);
    else if (audioFile(name).empty())
        player_->tune(name);
}

void Sound::setOn(Kind kind, bool on) {
    if (on == isOn(kind)) return;
    settings().set(switches[int(kind)], on);
    if (kind == Kind::Music) {
        // A copy, because `stopMusic` clears `current`. With the switch off, `music` just notes
        // the name again.
        const std::string wanted = player_->current;
        stopMusic();
        if (!wanted.empty()) music(wanted, player_->looping);
        return;
    }
    for (const Player::Playing& one : player_->playing)
        if (!on && one.kind == kind) stop(one.handle);
}

bool Sound::isOn(Kind kind) const {
    return settings()[switches[int(kind)]].toBool(true);
}

void Sound::reload() {
    const std::string wanted = player_->current;
    // The music must end before `tunes` is cleared, as it may be playing from there. Clearing
    // `places` makes it start from the beginning.
    player_->haltMusic();
    player_->current.clear();
    player_->chunks.clear();
    player_->tunes.clear();
    player_->places.clear();
    if (player_->open) player_->read();
    if (!wanted.empty()) music(wanted, player_->looping);
}

const std::vector<std::string>& Sound::played() const {
    return player_->played;
}
