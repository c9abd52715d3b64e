#include "platform/os/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <cstring>

#include "base/parts.h"
#include "platform/os/files.h"

static const Service<AudioPlayerManager> service{Life::Process, 30};
static const FrameStep music{FrameStep::Input, "music",
                             [](double delta) { the<AudioPlayerManager>().passMusic(delta); }};  // also while hidden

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
  const auto open = [] {  // in our own form, whatever the device takes
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudioDevice(samplesPerSecond, AUDIO_S16SYS, 2, 1024, nullptr, 0) == 0;
  };
  if (!open()) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);  // it may have begun with a driver that has no device
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    if (!open()) throw Error(text("no audio, not even a silent one: %s", SDL_GetError()));
  }
  Mix_AllocateChannels(int(voices.size()));
  const auto limit = [](void* limiter, Uint8* mix, int bytes) {
    static_cast<Limiter*>(limiter)->pass({reinterpret_cast<std::int16_t*>(mix), size_t(bytes) / sizeof(std::int16_t)});
  };
  Mix_SetPostMix(limit, &limiter);
}
AudioPlayerManager::~AudioPlayerManager() {
  if (!isOpen) return;
  stopAllEffects();
  stopBackgroundMusic(true);
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void AudioPlayerManager::playBackgroundMusic(const std::string& path, bool loop) {
  musicPath = path;
  wanted = {found(path), loop};
  musicRests = false;
  passMusic(0);
}
void AudioPlayerManager::pauseBackgroundMusic() {
  musicRests = true;
  passMusic(0);
}
void AudioPlayerManager::resumeBackgroundMusic() {
  musicRests = false;
  passMusic(0);
}
void AudioPlayerManager::stopBackgroundMusic(bool releaseData) {
  wanted = {};
  musicPath.clear();
  if (releaseData) endMusic();
}
void AudioPlayerManager::passMusic(double delta) {
  if (!musicData && (musicRests || wanted == playing)) return;
  const bool isOver = heard.to > 0 && Mix_GetMusicPosition(musicData) >= heard.to - fade;
  const bool stays = !musicRests && wanted == playing && !isOver;
  constexpr double longest = 0.05;  // while a map loads a frame takes longer: the music would jump, and click
  const double step = fade > 0 ? std::min(delta, longest) / fade : 1;
  musicShare = musicData ? std::clamp(musicShare + (stays ? step : -step), 0., 1.) : 0;
  if (musicShare <= 0 && wanted != playing)
    endMusic(), beginMusic();
  else if (musicShare <= 0 && isOver)
    Mix_SetMusicPosition(heard.from);
  if (!musicData) return;
  musicRests&& musicShare <= 0 ? Mix_PauseMusic() : Mix_ResumeMusic();
  Mix_VolumeMusic(int(std::lround(musicShare * musicVolume * MIX_MAX_VOLUME)));
}
/// Without an end where a piece may be played through: no long silence follows.
AudiblePart AudioPlayerManager::partOf(const Music& music) {
  constexpr double noticed = 1;
  const auto [known, fresh] = parts.try_emplace(music.file);
  if (fresh) known->second = findAudible(music.file);
  AudiblePart part = known->second;
  if (!music.loop || Mix_MusicDuration(musicData) - part.to < noticed) part.to = 0;
  return part;
}
void AudioPlayerManager::beginMusic() {
  playing = wanted;
  if (playing.file.empty() || silent) return;
  openDevice();
  musicData = Mix_LoadMUS(playing.file.c_str());
  if (!musicData) return;
  heard = partOf(playing);
  musicShare = fade > 0 || musicRests ? 0 : 1;
  Mix_VolumeMusic(0);
  Mix_PlayMusic(musicData, playing.loop ? -1 : 1);
  const auto left = leftAt.find(playing.file);
  Mix_SetMusicPosition(left == leftAt.end() ? heard.from : left->second);
}
void AudioPlayerManager::endMusic() {
  if (musicData) leftAt[playing.file] = std::max(0., Mix_GetMusicPosition(musicData)), Mix_HaltMusic();
  Mix_FreeMusic(std::exchange(musicData, nullptr));
  playing = {}, heard = {};
}
void AudioPlayerManager::setBackgroundMusicVolume(double volume) {
  musicVolume = std::clamp(volume, 0., 1.);
  passMusic(0);
}
bool AudioPlayerManager::isBackgroundMusicPlaying() const { return musicData && !musicRests && !wanted.file.empty() && Mix_PlayingMusic(); }

void AudioPlayerManager::forget() {
  loaded.clear();
  wanted.file = found(musicPath);
}

AudioPlayerManager::Data AudioPlayerManager::load(const std::string& path) {
  if (const auto at = loaded.find(path); at != loaded.end()) return at->second;
  const std::string file = silent ? std::string() : found(path);
  if (file.empty()) return {};
  openDevice();
  const std::unique_ptr<SDL_RWops, int (*)(SDL_RWops*)> source(SDL_RWFromFile(file.c_str(), "rb"),
                                                               SDL_RWclose);  // a damaged one stays open, too
  const std::unique_ptr<Mix_Chunk, void (*)(Mix_Chunk*)> chunk(Mix_LoadWAV_RW(source.get(), 0), Mix_FreeChunk);
  if (!chunk) return {};
  Samples sound(chunk->alen / sizeof(Samples::value_type));
  std::memcpy(sound.data(), chunk->abuf, sound.size() * sizeof(Samples::value_type));
  level(sound);
  if (loaded.size() >= 64) loaded.clear();  // those that still sound are kept by their voices
  return loaded[path] = std::make_shared<const Samples>(std::move(sound));
}
/// What the mixer plays, and the samples that it plays from.
static std::shared_ptr<Mix_Chunk> chunkOf(std::shared_ptr<const Samples> samples) {
  struct Chunk {
    std::shared_ptr<const Samples> samples;
    Mix_Chunk chunk;
  };
  auto* const bytes = reinterpret_cast<Uint8*>(const_cast<std::int16_t*>(samples->data()));  // it only reads them
  const auto length = Uint32(samples->size() * sizeof(Samples::value_type));
  const auto made = std::make_shared<Chunk>(std::move(samples), Mix_Chunk{0, bytes, length, MIX_MAX_VOLUME});
  return {made, &made->chunk};
}
int AudioPlayerManager::playEffect(int channel, const std::string& path, bool loop, Tone tone) {
  Data samples = load(path);
  if (!samples) return 0;
  if (tone.lasts > 0) samples = std::make_shared<const Samples>(within(tone.lasts, *samples));
  if (tone.speed != 1) samples = std::make_shared<const Samples>(atSpeed(*samples, tone.speed));
  const auto chunk = chunkOf(std::move(samples));
  const int at = Mix_GroupAvailable(-1);
  if (at < 0) return 0;
  // All before it begins: the mixer may take its first moment at once, which would be as loud as the last sound there, and end in a click.
  voices[size_t(at)] = {++serial, channel, path, tone.share, chunk};
  setVoiceVolume(at);
  const auto heardFrom = [&](double side) { return Uint8(std::lround(255 * (1 - std::clamp(side, 0., 1.)))); };
  Mix_SetPanning(at, heardFrom(tone.side), heardFrom(-tone.side));
  Mix_PlayChannel(at, chunk.get(), loop ? -1 : 0);
  return serial;
}
void AudioPlayerManager::setVoiceVolume(int at) {
  const Voice& voice = voices[size_t(at)];
  Mix_Volume(at, int(std::lround(volumes.at(size_t(voice.channel)) * voice.share * MIX_MAX_VOLUME)));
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
  forChannel(channel, [this](int at) { setVoiceVolume(at); });
}
std::vector<AudioPlayerManager::Sound> AudioPlayerManager::sounds() const {
  std::vector<Sound> out;
  for (size_t i = 0; isOpen && i < voices.size(); ++i)
    if (Mix_Playing(int(i))) out.push_back({voices[i].handle, voices[i].channel, voices[i].path, Mix_Paused(int(i)) != 0, voices[i].share});
  return out;
}
