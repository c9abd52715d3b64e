#include "platform/os/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "base/parts.h"
#include "platform/os/files.h"

static const Service<AudioPlayerManager> service{Life::Process, 30};

/// What an update brought, then what tools/art did: the client's own are short tones that stand in for them.
static std::string found(const std::string& path) {
  if (path.starts_with('/')) return path;
  const auto* files = maybe<Files>();
  if (!files) return {};
  const auto place = files->find(path);
  const auto fetched = files->getWritablePath() / "art" / path;
  const bool isTone = !place || *place == files->getInstalledPath() / path;
  if (isTone && std::filesystem::is_regular_file(fetched)) return fetched;
  return place ? place->string() : std::string();
}

void AudioPlayerManager::openDevice() {
  if (std::exchange(isOpen, true)) return;
  const auto open = [] { return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) == 0; };
  if (!open()) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);  // it may have begun with a driver that has no device
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    if (!open()) throw Error(text("no audio, not even a silent one: %s", SDL_GetError()));
  }
  Mix_AllocateChannels(int(voices.size()));
  Mix_VolumeMusic(int(musicVolume * MIX_MAX_VOLUME));
}
AudioPlayerManager::~AudioPlayerManager() {
  if (!isOpen) return;
  stopAllEffects();
  stopBackgroundMusic(true);
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void AudioPlayerManager::playBackgroundMusic(const std::string& path, bool loop) {
  const std::string file = found(path);
  if (musicData && Mix_PlayingMusic() && file == musicFile) return resumeBackgroundMusic();  // the next land sounds alike: it goes on
  stopBackgroundMusic(true);
  musicPath = path, musicFile = file;
  if (!file.empty() && !silent) openDevice(), musicData = Mix_LoadMUS(file.c_str());
  if (musicData) Mix_FadeInMusic(musicData, loop ? -1 : 1, int(fade * 1000));
}
void AudioPlayerManager::pauseBackgroundMusic() { Mix_PauseMusic(); }
void AudioPlayerManager::resumeBackgroundMusic() { Mix_ResumeMusic(); }
void AudioPlayerManager::stopBackgroundMusic(bool releaseData) {
  if (fade > 0 && !releaseData)
    Mix_FadeOutMusic(int(fade * 1000));
  else
    Mix_HaltMusic();
  if (releaseData) Mix_FreeMusic(std::exchange(musicData, nullptr));
  musicPath.clear();
}
void AudioPlayerManager::setBackgroundMusicVolume(double volume) {
  musicVolume = std::clamp(volume, 0., 1.);
  Mix_VolumeMusic(int(musicVolume * MIX_MAX_VOLUME));
}
bool AudioPlayerManager::isBackgroundMusicPlaying() const { return Mix_PlayingMusic() && !Mix_PausedMusic(); }

void AudioPlayerManager::forget() {
  loaded.clear();
  if (isBackgroundMusicPlaying()) playBackgroundMusic(std::string(musicPath), true);
}

AudioPlayerManager::Data AudioPlayerManager::load(const std::string& path) {
  if (const auto at = loaded.find(path); at != loaded.end()) return at->second;
  const std::string file = silent ? std::string() : found(path);
  if (file.empty()) return {};
  openDevice();
  const std::unique_ptr<SDL_RWops, int (*)(SDL_RWops*)> source(SDL_RWFromFile(file.c_str(), "rb"),
                                                               SDL_RWclose);  // a damaged one stays open, too
  const Data data(Mix_LoadWAV_RW(source.get(), 0), [](Mix_Chunk* c) { Mix_FreeChunk(c); });
  if (loaded.size() >= 64) loaded.clear();  // those that still sound are kept by their voices
  return data ? loaded[path] = data : nullptr;
}
int AudioPlayerManager::playEffect(int channel, const std::string& path, bool loop) {
  const Data data = load(path);
  const int at = data ? Mix_PlayChannel(-1, data.get(), loop ? -1 : 0) : -1;
  if (at < 0) return 0;
  Mix_Volume(at, int(volumes.at(size_t(channel)) * MIX_MAX_VOLUME));
  voices[size_t(at)] = {++serial, channel, path, data};
  return serial;
}

template <class F> void AudioPlayerManager::forChannel(int channel, F&& f) {
  for (size_t i = 0; i < voices.size(); ++i)
    if (voices[i].channel == channel && Mix_Playing(int(i))) f(int(i));
}
template <class F> void AudioPlayerManager::forHandle(int handle, F&& f) {
  for (size_t i = 0; i < voices.size(); ++i)
    if (handle && voices[i].handle == handle && Mix_Playing(int(i))) f(int(i));
}
void AudioPlayerManager::stopEffect(int handle) { forHandle(handle, Mix_HaltChannel); }
void AudioPlayerManager::pauseEffect(int handle) { forHandle(handle, Mix_Pause); }
void AudioPlayerManager::resumeEffect(int handle) { forHandle(handle, Mix_Resume); }
void AudioPlayerManager::pauseAllEffectsInChannel(int channel) { forChannel(channel, Mix_Pause); }
void AudioPlayerManager::resumeAllEffectsInChannel(int channel) { forChannel(channel, Mix_Resume); }
void AudioPlayerManager::stopAllEffects() {
  if (!isOpen) return;
  Mix_HaltChannel(-1);
  voices.fill({});
  loaded.clear();
}
void AudioPlayerManager::setChannelVolume(int channel, double volume) {
  volumes.at(size_t(channel)) = std::clamp(volume, 0., 1.);
  forChannel(channel, [&](int at) { Mix_Volume(at, int(volumes[size_t(channel)] * MIX_MAX_VOLUME)); });
}
std::vector<AudioPlayerManager::Sound> AudioPlayerManager::sounds() const {
  std::vector<Sound> out;
  for (size_t i = 0; isOpen && i < voices.size(); ++i)
    if (Mix_Playing(int(i))) out.push_back({voices[i].handle, voices[i].channel, voices[i].path, Mix_Paused(int(i)) != 0});
  return out;
}
