/*
 * Plays music and sounds through SDL_mixer, from audio files or else synthesized from
 * descriptions. The device is opened when first needed; offscreen or after a failure the player
 * stays silent but still hands out handles and remembers the requested music. Sounds are loaded
 * once and go to a free channel. Music is requested first, and `startMusic` then checks on a timer
 * until the new piece is ready and the old one has faded out.
 */
#include "engine/AudioPlayer.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <fnmatch.h>

#include <future>
#include <unordered_map>

#include "engine/AssetJson.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Scope.h"
#include "engine/Settings.h"
#include "engine/SoundSynthesis.h"

namespace {
// Channel numbers from the mixer index `soundByChannel`, so the mixer must get exactly this many.
constexpr int channelCount = 16;
constexpr int fadeInMilliseconds = 400, fadeOutMilliseconds = 250;
constexpr double musicCheckSeconds = 0.05;
constexpr double minRepeatSeconds = 0.05;  // Several copies of a sound at the same time would be distorted.
constexpr const char* settingKeys[] = {"enable_music", "enable_sfx", "enable_dub"};  // In the order of `Kind`.

struct MixerDeleter {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

std::string_view withoutExtension(std::string_view name) {
    return name.substr(0, name.rfind('.'));
}

// Tries the exact name first, then .ogg, .mp3 and .wav, each as given and under "sounds/". An
// empty result tells callers to synthesize.
std::string findAudioFile(std::string_view name) {
    const std::string baseName(withoutExtension(name));
    for (const std::string& fileName : {std::string(name), baseName + ".ogg", baseName + ".mp3", baseName + ".wav"})
        for (const char* folder : {"", "sounds/"})
            if (auto path = files().findPath(folder + fileName)) return *path;
    return {};
}

std::string synthesizeOrEmpty(const Json& description) {
    return description.isNull() ? std::string() : synthesizeWav(description);
}
}  // namespace

struct AudioPlayer::Impl {
    // Also set when the device cannot be opened, so that this is tried only once.
    bool isSilent = context().options.isOffscreen;
    bool isOpen = false;
    std::vector<Json::Entry> descriptions;  // From assets/sounds. The keys may contain the wildcard "*".
    std::unordered_map<std::string, std::unique_ptr<Mix_Chunk, MixerDeleter>> chunks;
    // WAV files that other threads synthesize. `music` refers to their memory. Removing an entry waits for its thread.
    std::unordered_map<std::string, std::shared_future<std::string>> synthesizedMusic;
    std::string requestedMusic;  // The latest request, which may still wait to be started.
    std::string playingMusic;    // The name of `music`.
    bool isMusicLooping = false;
    std::unique_ptr<Mix_Music, MixerDeleter> music;
    Scope timers;
    TaskHandle musicStartTask;  // Waits until `requestedMusic` is ready and the music before it has faded out.
    std::unordered_map<std::string, double> musicPositions;  // In seconds, for continuing interrupted music.
    int lastHandle = 0;
    struct PlayingSound {
        int handle = 0;
        Kind kind = Kind::Effect;
    } soundByChannel[channelCount];
    std::unordered_map<std::string, std::pair<double, int>> lastStartByName;  // The time and the handle.
    std::vector<std::string> playedNames;

    ~Impl();
    bool openDevice();
    void loadDescriptions();
    Json descriptionOf(std::string_view name) const;
    Mix_Chunk* loadChunk(std::string_view name);
    const std::shared_future<std::string>& synthesizeMusic(std::string_view name);
    void startMusic();
    void haltMusic();
};

AudioPlayer::Impl::~Impl() {
    if (!isOpen) return;
    // Chunks and music must be freed while the mixer is still open.
    chunks.clear();
    haltMusic();
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// Called before each sound, so that the device is opened when the first one is played. Returns whether it is open.
bool AudioPlayer::Impl::openDevice() {
    // A silent player returns false here and an open one true, both without touching the device.
    if (isSilent || isOpen) return isOpen;
    loadDescriptions();
    isOpen = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
    isSilent = !isOpen;
    if (isOpen) Mix_AllocateChannels(channelCount);
    if (isSilent) logWarning("could not open the sound device: {}", SDL_GetError());
    return isOpen;
}

void AudioPlayer::Impl::loadDescriptions() {
    descriptions.clear();
    for (const std::string& name : files().relativePathsDirectlyIn("sounds", ".json")) {
        for (const Json::Entry& sound : readAssetJson(name).entries()) descriptions.push_back(sound);
    }
}

// Finds the matching description whose key has the most characters besides wildcards. Returns null if there is none.
Json AudioPlayer::Impl::descriptionOf(std::string_view name) const {
    // Without a slash, `npos` + 1 is 0 and the file name is the whole path.
    const std::string path(withoutExtension(name)), fileName = path.substr(path.rfind('/') + 1);
    const Json* description = nullptr;
    std::ptrdiff_t bestLetterCount = -1;
    for (const auto& [key, sound] : descriptions) {
        const std::string pattern(withoutExtension(key.toString()));
        const std::ptrdiff_t letterCount = std::ssize(pattern) - std::count(pattern.begin(), pattern.end(), '*');
        const auto matches = [&](const std::string& text) { return ::fnmatch(pattern.c_str(), text.c_str(), 0) == 0; };
        // For "ui/click_big" the key "ui/click_*" with 9 letters beats "click*" with 5. Between
        // equals the earlier one stays. Starting from -1 lets a bare "*" match with 0 letters.
        if (letterCount > bestLetterCount && (matches(path) || matches(fileName))) {
            bestLetterCount = letterCount;
            description = &sound;
        }
    }
    if (!description) logDefect("there is no sound {}", name);
    return description ? *description : Json();
}

Mix_Chunk* AudioPlayer::Impl::loadChunk(std::string_view name) {
    const auto [entry, isNew] = chunks.try_emplace(std::string(name));
    auto& chunk = entry->second;
    // A sound that failed to load keeps its null entry, so it is neither tried nor logged again
    // until `reloadSounds`.
    if (!isNew) return chunk.get();
    if (const std::string file = findAudioFile(name); !file.empty()) {
        chunk.reset(Mix_LoadWAV(file.c_str()));
    } else {
        const std::string wav = synthesizeOrEmpty(descriptionOf(name));
        if (wav.empty()) return nullptr;
        // The mixer decodes the WAV into its own buffer, so `wav` may go when this returns. Music
        // differs, see `startMusic`.
        chunk.reset(Mix_LoadWAV_RW(SDL_RWFromConstMem(wav.data(), int(wav.size())), 1));
    }
    if (!chunk) logWarning("could not play {}: {}", name, SDL_GetError());
    return chunk.get();
}

const std::shared_future<std::string>& AudioPlayer::Impl::synthesizeMusic(std::string_view name) {
    const auto [entry, isNew] = synthesizedMusic.try_emplace(std::string(name));
    // `deferred` is the fallback for a system without free threads.
    if (isNew)
        entry->second = std::async(std::launch::async | std::launch::deferred, synthesizeOrEmpty, descriptionOf(name));
    return entry->second;
}

// Starts the requested music as soon as it is ready and the previous music has faded out. SDL_mixer would block the
// game if music were replaced while it fades out.
void AudioPlayer::Impl::startMusic() {
    const std::string file = findAudioFile(requestedMusic);
    // A deferred task counts as ready, since it never runs by itself; `get` then does the work
    // right here.
    const bool isReady = !file.empty() || synthesizeMusic(requestedMusic).wait_for(std::chrono::seconds(0)) !=
                                              std::future_status::timeout;
    if (!isReady || Mix_PlayingMusic()) {
        musicStartTask = timers.runAfter(musicCheckSeconds, [this] { startMusic(); },
                                         {.runsBelowOtherScenes = true, .usesRealTime = true});
        return;
    }
    if (file.empty()) {
        // A reference, not a copy: the music is streamed from these bytes while it plays, so the
        // entry must outlive `music`.
        const std::string& wav = synthesizeMusic(requestedMusic).get();
        if (wav.empty()) return;
        music.reset(Mix_LoadMUS_RW(SDL_RWFromConstMem(wav.data(), int(wav.size())), 1));
    } else {
        music.reset(Mix_LoadMUS(file.c_str()));
    }
    // Kept apart from `requestedMusic`, which may already name the next piece while this one fades
    // out. `stopMusic` needs the right name to file the position under.
    playingMusic = requestedMusic;
    // Looping music continues where it was interrupted, or at 0 the first time. Other music starts
    // from the beginning.
    const double from = isMusicLooping ? musicPositions[requestedMusic] : 0;
    if (!music || Mix_FadeInMusicPos(music.get(), isMusicLooping ? -1 : 1, fadeInMilliseconds, from) != 0)
        logWarning("could not play {}: {}", requestedMusic, SDL_GetError());
}

// Stops without fading. The task goes first, or it could start the music again later.
void AudioPlayer::Impl::haltMusic() {
    musicStartTask.stop();
    if (isOpen) Mix_HaltMusic();
    music.reset();
}

AudioPlayer::AudioPlayer() : impl_(std::make_unique<Impl>()) {}

AudioPlayer::~AudioPlayer() = default;

void AudioPlayer::playMusic(std::string_view name, bool isLooping) {
    Impl& impl = *impl_;
    // Repeating a request changes nothing while the piece is pending or playing. One that has
    // played to its end starts again.
    if (impl.requestedMusic == name && impl.isMusicLooping == isLooping &&
        (impl.isSilent || impl.musicStartTask.isRunning() || Mix_PlayingMusic()))
        return;
    std::string newMusic(name);  // `name` may be `requestedMusicName()`, which `stopMusic` clears.
    stopMusic();
    impl.requestedMusic = std::move(newMusic);
    impl.isMusicLooping = isLooping;
    // The request is kept even if music is switched off, so `setAndSaveEnabled` can start it
    // later.
    if (!isEnabled(Kind::Music)) return;
    if (context().options.isOffscreen) impl.playedNames.push_back(impl.requestedMusic);
    if (impl.openDevice()) impl.startMusic();
}

void AudioPlayer::stopMusic() {
    Impl& impl = *impl_;
    impl.requestedMusic.clear();
    impl.musicStartTask.stop();
    // If it is already fading out, the position was saved when the fade began.
    if (!impl.isOpen || !Mix_PlayingMusic() || Mix_FadingMusic() == MIX_FADING_OUT) return;
    // SDL_mixer returns -1 for formats whose position it does not know; such music restarts at 0.
    // `music` is not freed here because it is still fading.
    impl.musicPositions[impl.playingMusic] = std::max(0., Mix_GetMusicPosition(impl.music.get()));
    Mix_FadeOutMusic(fadeOutMilliseconds);
}

const std::string& AudioPlayer::requestedMusicName() const {
    return impl_->requestedMusic;
}

// Returns 0 only if the kind is switched off or the name is empty. Otherwise there is a handle,
// even when nothing can be heard.
int AudioPlayer::play(std::string_view name, Kind kind, bool isLooping) {
    Impl& impl = *impl_;
    if (!isEnabled(kind) || name.empty()) return 0;
    const double now = theClock().realSecondsSinceStart();
    auto& [startedAt, previousHandle] = impl.lastStartByName[std::string(name)];
    // A sound started at 10.00 s and again at 10.03 s plays once, and both calls get the same
    // handle. Looping sounds store 0 and so are never merged.
    if (!isLooping && previousHandle != 0 && now - startedAt < minRepeatSeconds) return previousHandle;
    const int handle = ++impl.lastHandle;
    startedAt = now;
    previousHandle = isLooping ? 0 : handle;
    if (context().options.isOffscreen) impl.playedNames.emplace_back(name);
    Mix_Chunk* const chunk = impl.openDevice() ? impl.loadChunk(name) : nullptr;
    // -1 picks a free channel and fails if all are busy. For channels 0 repeats means playing
    // once, whereas music uses 1 for that.
    const int channel = chunk ? Mix_PlayChannel(-1, chunk, isLooping ? -1 : 0) : -1;
    if (channel < 0) return handle;
    // Overwrites the sound that used this channel before, so its old handle can no longer stop the
    // new one.
    impl.soundByChannel[channel] = {handle, kind};
    return handle;
}

void AudioPlayer::stop(int soundHandle) {
    for (int channel = 0; channel < channelCount; ++channel)
        if (soundHandle != 0 && impl_->soundByChannel[channel].handle == soundHandle) Mix_HaltChannel(channel);
}

void AudioPlayer::preload(std::string_view name, Kind kind) {
    if (!impl_->openDevice()) return;
    if (kind != Kind::Music)
        impl_->loadChunk(name);
    else if (findAudioFile(name).empty())
        impl_->synthesizeMusic(name);
}

void AudioPlayer::setAndSaveEnabled(Kind kind, bool enabled) {
    if (enabled == isEnabled(kind)) return;
    // Saved first, because `playMusic` below reads the setting again through `isEnabled`.
    settings().set(settingKeys[int(kind)], enabled);
    if (kind == Kind::Music) {
        // A copy, since `stopMusic` clears the original. When music is switched off, `playMusic`
        // merely records the request.
        const std::string requestedMusic = impl_->requestedMusic;
        stopMusic();
        if (!requestedMusic.empty()) playMusic(requestedMusic, impl_->isMusicLooping);
        return;
    }
    for (const Impl::PlayingSound& sound : impl_->soundByChannel)
        if (!enabled && sound.kind == kind) stop(sound.handle);
}

bool AudioPlayer::isEnabled(Kind kind) const {
    // A kind counts as enabled until a setting says otherwise.
    return settings()[settingKeys[int(kind)]].toBool(true);
}

void AudioPlayer::reloadSounds() {
    const std::string requestedMusic = impl_->requestedMusic;
    // Must come before `synthesizedMusic` is cleared, as the playing music may read from there.
    impl_->haltMusic();
    // Otherwise a silent player would take the call below for a repeated request and ignore it.
    impl_->requestedMusic.clear();
    impl_->chunks.clear();
    impl_->synthesizedMusic.clear();
    impl_->musicPositions.clear();
    // If the device is not open, `openDevice` will load the descriptions later.
    if (impl_->isOpen) impl_->loadDescriptions();
    if (!requestedMusic.empty()) playMusic(requestedMusic, impl_->isMusicLooping);
}

const std::vector<std::string>& AudioPlayer::namesPlayedOffscreen() const {
    return impl_->playedNames;
}
