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
constexpr int channelCount = 16;
constexpr int fadeInMilliseconds = 400, fadeOutMilliseconds = 250;
constexpr double musicCheckSeconds = 0.05;
constexpr double minRepeatSeconds = 0.05;  // six hits at once would be ten times as loud as the loudspeaker can bear
constexpr const char* settingKeys[] = {"enable_music", "enable_sfx", "enable_dub"};  // in the settings, by kind

struct MixerDeleter {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

std::string_view withoutExtension(std::string_view name) {
    return name.substr(0, name.rfind('.'));
}

std::string findAudioFile(std::string_view name) {
    const std::string plain(withoutExtension(name));
    for (const std::string& place : {std::string(name), plain + ".ogg", plain + ".mp3", plain + ".wav"})
        for (const char* folder : {"", "sounds/"})
            if (auto path = files().findPath(folder + place)) return *path;
    return {};
}

std::string synthesizeOrEmpty(const Json& description) {
    return description.isNull() ? std::string() : synthesizeWav(description);
}
}  // namespace

struct AudioPlayer::Impl {
    bool isSilent = context().options.isOffscreen;  // then the names are only remembered
    bool isOpen = false;
    std::vector<Json::Entry> descriptions;  // what assets/sounds tells, by name or family
    std::unordered_map<std::string, std::unique_ptr<Mix_Chunk, MixerDeleter>> chunks;
    // WAV files that other threads synthesise. Music plays straight from here. To remove one waits for its thread.
    std::unordered_map<std::string, std::shared_future<std::string>> synthesizedMusic;
    std::string requestedMusic, playingMusic;  // the tune that was asked for last, and the one that `playMusic` plays
    bool isMusicLooping = false;
    std::unique_ptr<Mix_Music, MixerDeleter> music;
    Scope timers;
    TaskHandle musicStartTask;  // until `current` is ready and the music before it has faded out
    std::unordered_map<std::string, double> musicPositions;  // where each was left, in seconds
    int lastHandle = 0;
    struct PlayingSound {
        int handle = 0;
        Kind kind = Kind::Effect;
    } soundByChannel[channelCount];
    std::unordered_map<std::string, std::pair<double, int>> lastStartByName;  // when, and its handle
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
    chunks.clear();
    haltMusic();
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// The device is opened for the first sound, not at the start of the program.
bool AudioPlayer::Impl::openDevice() {
    if (isSilent || isOpen) return isOpen;
    loadDescriptions();
    isOpen = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
    isSilent = !isOpen;
    if (isOpen) Mix_AllocateChannels(channelCount);
    if (isSilent) logWarning("there will be no sound: {}", SDL_GetError());
    return isOpen;
}

void AudioPlayer::Impl::loadDescriptions() {
    descriptions.clear();
    for (const std::string& name : files().listFiles("sounds", ".json")) {
        for (const Json::Entry& sound : parseAssetJson(files().read(name).value_or(""), name).entries())
            descriptions.push_back(sound);
    }
}

// The entry that spells out most of the name tells how it sounds. Null: none does.
Json AudioPlayer::Impl::descriptionOf(std::string_view name) const {
    const std::string full(withoutExtension(name)), bare = full.substr(full.rfind('/') + 1);
    const Json* description = nullptr;
    std::ptrdiff_t bestLetterCount = -1;
    for (const auto& [key, sound] : descriptions) {
        const std::string pattern(withoutExtension(key.toString()));
        const std::ptrdiff_t letterCount = std::ssize(pattern) - std::count(pattern.begin(), pattern.end(), '*');
        const auto matches = [&](const std::string& one) { return ::fnmatch(pattern.c_str(), one.c_str(), 0) == 0; };
        if (letterCount > bestLetterCount && (matches(full) || matches(bare)))
            bestLetterCount = letterCount, description = &sound;
    }
    if (!description) logMissing("nothing tells how {} sounds", name);
    return description ? *description : Json();
}

Mix_Chunk* AudioPlayer::Impl::loadChunk(std::string_view name) {
    const auto [place, fresh] = chunks.try_emplace(std::string(name));
    if (!fresh) return place->second.get();
    const std::string file = findAudioFile(name),
                      wav = file.empty() ? synthesizeOrEmpty(descriptionOf(name)) : std::string();
    if (file.empty() && wav.empty()) return nullptr;
    place->second.reset(file.empty() ? Mix_LoadWAV_RW(SDL_RWFromConstMem(wav.data(), int(wav.size())), 1)
                                     : Mix_LoadWAV(file.c_str()));
    if (!place->second) logWarning("{} cannot be played: {}", name, SDL_GetError());
    return place->second.get();
}

const std::shared_future<std::string>& AudioPlayer::Impl::synthesizeMusic(std::string_view name) {
    const auto [place, fresh] = synthesizedMusic.try_emplace(std::string(name));
    // Deferred, that is, synthesised once it is needed: only if the system has no thread left.
    if (fresh)
        place->second = std::async(std::launch::async | std::launch::deferred, synthesizeOrEmpty, descriptionOf(name));
    return place->second;
}

// Begins the tune that was asked for last, as soon as it is ready and nothing is heard any more: to free or replace
// music that fades out would block the game until its end.
void AudioPlayer::Impl::startMusic() {
    const std::string file = findAudioFile(requestedMusic);
    const bool isReady = !file.empty() || synthesizeMusic(requestedMusic).wait_for(std::chrono::seconds(0)) !=
                                              std::future_status::timeout;
    if (!isReady || Mix_PlayingMusic()) {
        musicStartTask = timers.runAfter(musicCheckSeconds, [this] { startMusic(); },
                                         {.runsWhileCovered = true, .usesRealTime = true});
        return;
    }
    if (file.empty()) {
        const std::string& wav = synthesizeMusic(requestedMusic).get();
        if (wav.empty()) return;
        music.reset(Mix_LoadMUS_RW(SDL_RWFromConstMem(wav.data(), int(wav.size())), 1));
    } else {
        music.reset(Mix_LoadMUS(file.c_str()));
    }
    playingMusic = requestedMusic;
    const double from = isMusicLooping ? musicPositions[requestedMusic] : 0;
    if (!music || Mix_FadeInMusicPos(music.get(), isMusicLooping ? -1 : 1, fadeInMilliseconds, from) != 0)
        logWarning("{} cannot be played: {}", requestedMusic, SDL_GetError());
}

void AudioPlayer::Impl::haltMusic() {
    musicStartTask.stop();
    if (isOpen) Mix_HaltMusic();
    music.reset();
}

AudioPlayer::AudioPlayer() : impl_(std::make_unique<Impl>()) {}

AudioPlayer::~AudioPlayer() = default;

void AudioPlayer::playMusic(std::string_view name, bool isLooping) {
    Impl& p = *impl_;
    if (p.requestedMusic == name && p.isMusicLooping == isLooping &&
        (p.isSilent || p.musicStartTask.isRunning() || Mix_PlayingMusic()))
        return;
    stopMusic();
    p.requestedMusic = name;
    p.isMusicLooping = isLooping;
    if (!isEnabled(Kind::Music)) return;
    if (context().options.isOffscreen) p.playedNames.emplace_back(name);
    if (p.openDevice()) p.startMusic();
}

void AudioPlayer::stopMusic() {
    Impl& p = *impl_;
    p.requestedMusic.clear();
    p.musicStartTask.stop();
    if (!p.isOpen || !Mix_PlayingMusic() || Mix_FadingMusic() == MIX_FADING_OUT) return;
    p.musicPositions[p.playingMusic] = std::max(0., Mix_GetMusicPosition(p.music.get()));
    Mix_FadeOutMusic(fadeOutMilliseconds);
}

const std::string& AudioPlayer::currentMusicName() const {
    return impl_->requestedMusic;
}

int AudioPlayer::play(std::string_view name, Kind kind, bool isLooping) {
    Impl& p = *impl_;
    if (!isEnabled(kind) || name.empty()) return 0;
    const double now = theClock().realSeconds();
    auto& [startedAt, previousHandle] = p.lastStartByName[std::string(name)];
    if (!isLooping && previousHandle != 0 && now - startedAt < minRepeatSeconds) return previousHandle;
    const int handle = ++p.lastHandle;
    startedAt = now, previousHandle = isLooping ? 0 : handle;
    if (context().options.isOffscreen) p.playedNames.emplace_back(name);
    Mix_Chunk* const chunk = p.openDevice() ? p.loadChunk(name) : nullptr;
    const int channel = chunk ? Mix_PlayChannel(-1, chunk, isLooping ? -1 : 0) : -1;
    if (channel < 0) return handle;
    p.soundByChannel[channel] = {handle, kind};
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

void AudioPlayer::setEnabled(Kind kind, bool enabled) {
    if (enabled == isEnabled(kind)) return;
    settings().set(settingKeys[int(kind)], enabled);
    if (kind == Kind::Music) {
        const std::string requestedMusic = impl_->requestedMusic;
        stopMusic();
        if (!requestedMusic.empty()) playMusic(requestedMusic, impl_->isMusicLooping);
        return;
    }
    for (const Impl::PlayingSound& one : impl_->soundByChannel)
        if (!enabled && one.kind == kind) stop(one.handle);
}

bool AudioPlayer::isEnabled(Kind kind) const {
    return settings()[settingKeys[int(kind)]].toBool(true);
}

void AudioPlayer::reloadSounds() {
    const std::string requestedMusic = impl_->requestedMusic;
    impl_->haltMusic();
    impl_->requestedMusic.clear();
    impl_->chunks.clear();
    impl_->synthesizedMusic.clear();
    impl_->musicPositions.clear();
    if (impl_->isOpen) impl_->loadDescriptions();
    if (!requestedMusic.empty()) playMusic(requestedMusic, impl_->isMusicLooping);
}

const std::vector<std::string>& AudioPlayer::playedNames() const {
    return impl_->playedNames;
}
