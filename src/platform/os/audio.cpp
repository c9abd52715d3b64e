#include "platform/os/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <cstring>

#include "base/log.h"
#include "base/parts.h"
#include "platform/os/files.h"
#include "platform/os/worker.h"

static const Service<AudioPlayerManager> service{Life::Process, 30, [](Run& run) { run.add<AudioPlayerManager>(the<Worker>()); }};
static const FrameStep music{FrameStep::Input, "music",
                             [](double delta) { the<AudioPlayerManager>().updateMusic(delta); }};  // also while the window is hidden

constexpr double noTime = 0;  // for updateMusic(): a change counts at once, though no new frame has begun

/// The file of a sound: from an update or assets/audio/, else fetched by tools/art, else one of the client's own short tones.
static std::string fileOf(const std::string& path) {
  if (path.starts_with('/')) return std::filesystem::is_regular_file(path) ? path : std::string();
  const auto* files = maybe<Files>();
  if (!files) return {};
  if (const auto own = files->find(path)) return *own;
  const std::filesystem::path name = path;
  const std::filesystem::path fetched = files->getWritablePath() / "art" / name;
  if (std::filesystem::is_regular_file(fetched)) return fetched;
  return files->find((name.parent_path() / "tones" / name.filename()).string()).value_or("");
}

void AudioPlayerManager::openDevice() {
  if (isOpen) return;
  isOpen = true;
  const auto open = [] {  // always 16 bits in stereo: SDL converts it for devices that take something else
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudioDevice(samplesPerSecond, AUDIO_S16SYS, 2, 1024, nullptr, 0) == 0;
  };
  if (!open()) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);  // SDL may have begun with a driver that has no device
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    if (!open()) throw Error(text("no audio, not even a silent one: %s", SDL_GetError()));
  }
  Mix_Init(MIX_INIT_OGG);  // must come before several threads read files
  // the clock must not be at 0: the mixer notes when a sound was paused, and takes 0 for "not paused"
  while (!SDL_GetTicks()) SDL_Delay(1);
  Mix_AllocateChannels(int(voices.size()));
  const auto finishMix = [](void* player, Uint8* mix, int bytes) {
    auto& own = *static_cast<AudioPlayerManager*>(player);
    own.limiter.pass({reinterpret_cast<std::int16_t*>(mix), size_t(bytes) / sizeof(std::int16_t)});
    if (own.muted) std::memset(mix, 0, size_t(bytes));
  };
  Mix_SetPostMix(finishMix, this);
}
AudioPlayerManager::~AudioPlayerManager() {
  if (!isOpen) return;
  stopAllEffects();
  stopBackgroundMusic(true);
  const std::lock_guard lock(*reading);
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void AudioPlayerManager::playBackgroundMusic(const std::string& path, bool loop) {
  musicPath = path;
  wanted = {fileOf(path), loop};
  musicRests = false;
  updateMusic(noTime);
}
void AudioPlayerManager::pauseBackgroundMusic() {
  musicRests = true;
  updateMusic(noTime);
}
void AudioPlayerManager::resumeBackgroundMusic() {
  musicRests = false;
  updateMusic(noTime);
}
void AudioPlayerManager::stopBackgroundMusic(bool releaseData) {
  wanted = {};  // updateMusic() now fades the music out
  musicPath.clear();
  if (releaseData) endMusic();
}
void AudioPlayerManager::updateMusic(double delta) {
  const bool mustChange = wanted != playing;
  const bool isIdle = !musicData && (musicRests || !mustChange);
  if (isIdle) return;
  const bool repeatsPart = audiblePart && audiblePart->to > 0;
  const bool isAtEnd = repeatsPart && Mix_GetMusicPosition(musicData) >= audiblePart->to - fade;
  const bool fadesOut = musicRests || mustChange || isAtEnd;
  constexpr double longest = 0.05;  // seconds: while a map loads, a frame takes longer, and the volume would jump, with a click
  const double step = fade > 0 ? std::min(delta, longest) / fade : 1;
  const bool isAudiblePartKnown = audiblePart.has_value();  // until it is, the piece is silent
  musicShare = isAudiblePartKnown ? std::clamp(musicShare + (fadesOut ? -step : step), 0., 1.) : 0;
  const bool hasFaded = musicShare <= 0;
  if (hasFaded && mustChange) {
    endMusic();
    beginMusic();
  } else if (hasFaded && isAtEnd) {
    Mix_SetMusicPosition(audiblePart->from);
  }
  if (!musicData) return;
  if (musicRests && hasFaded)
    Mix_PauseMusic();
  else
    Mix_ResumeMusic();
  Mix_VolumeMusic(int(std::lround(musicShare * musicVolume * MIX_MAX_VOLUME)));
}
/// Plays the audible part of the music that has begun. Finding that part takes longer than a frame, as many places of the piece are read
/// for it. So this is done beside the main thread, and the part plays as soon as it is found.
void AudioPlayerManager::playAudiblePart() {
  if (const auto known = knownParts.find(playing.file); known != knownParts.end()) return playPart(known->second);
  const auto part = std::make_shared<AudiblePart>();
  worker.run([part, file = playing.file] { *part = findAudible(file); },
             [this, part, file = playing.file] {
               knownParts[file] = *part;
               if (musicData && !audiblePart && playing.file == file) playPart(*part);
             });
}
/// Begins to play the audible part of a piece. If the piece is repeated, the silence behind that part is left out, except where it is
/// short.
void AudioPlayerManager::playPart(AudiblePart part) {
  constexpr double noticed = 1;                                                        // seconds: players notice a longer silence
  if (!playing.loop || Mix_MusicDuration(musicData) - part.to < noticed) part.to = 0;  // 0: plays to the end of the file
  audiblePart = part;
  const auto lastPlace = leftAt.find(playing.file);  // a piece that has played before goes on there
  Mix_SetMusicPosition(lastPlace == leftAt.end() ? part.from : lastPlace->second);
}
void AudioPlayerManager::beginMusic() {
  playing = wanted;
  if (playing.file.empty() || silent) return;
  openDevice();
  musicData = Mix_LoadMUS(playing.file.c_str());
  if (!musicData) return log_error(text("%s can't be played: %s", playing.file, Mix_GetError()));
  Mix_VolumeMusic(0);  // updateMusic() raises the volume once the audible part is known
  Mix_PlayMusic(musicData, playing.loop ? -1 : 1);
  playAudiblePart();
}
void AudioPlayerManager::endMusic() {
  const bool wasHeard = audiblePart.has_value();  // until this part is known, the piece is silent
  if (wasHeard) leftAt[playing.file] = std::max(0., Mix_GetMusicPosition(musicData));
  if (musicData) Mix_HaltMusic();
  Mix_FreeMusic(std::exchange(musicData, nullptr));
  playing = {};
  audiblePart = {};
}
void AudioPlayerManager::setBackgroundMusicVolume(double volume) {
  musicVolume = std::clamp(volume, 0., 1.);
  updateMusic(noTime);
}
bool AudioPlayerManager::isBackgroundMusicPlaying() const { return musicData && !musicRests && !wanted.file.empty() && Mix_PlayingMusic(); }

void AudioPlayerManager::findFilesAnew() {
  loaded.clear();
  wanted.file = fileOf(musicPath);  // if this is another file now, updateMusic() changes to it
}

/// Null where the file is damaged.
static std::shared_ptr<const Samples> readSound(const std::string& file) {
  const std::unique_ptr<SDL_RWops, int (*)(SDL_RWops*)> source(SDL_RWFromFile(file.c_str(), "rb"),
                                                               SDL_RWclose);  // closes the file, as the mixer leaves a damaged one open
  const std::unique_ptr<Mix_Chunk, void (*)(Mix_Chunk*)> chunk(Mix_LoadWAV_RW(source.get(), 0), Mix_FreeChunk);
  if (!chunk) return {};
  Samples sound(chunk->alen / sizeof(Samples::value_type));
  std::memcpy(sound.data(), chunk->abuf, sound.size() * sizeof(Samples::value_type));
  normalise(sound);
  return std::make_shared<const Samples>(std::move(sound));
}
void AudioPlayerManager::load(int at, const std::string& file) {
  const auto sound = std::make_shared<Data>();
  worker.run(
      [sound, file, reading = reading] {
        const std::lock_guard lock(*reading);
        *sound = readSound(file);
      },
      [this, sound, at, file, path = voices[size_t(at)].path, handle = voices[size_t(at)].handle] {
        constexpr size_t most = 64;
        if (loaded.size() >= most) loaded.clear();  // sounds that still play stay in memory: their voices hold them
        loaded[path] = *sound;                      // null for a damaged file, which isn't read again
        if (!*sound) log_error(text("%s can't be played", file));
        // While the file was read, the voice has played silence. Now another sound may have the voice, or the silence was stopped.
        const bool isStillWanted = voices[size_t(at)].handle == handle && Mix_Playing(at);
        if (!isStillWanted) return;
        if (*sound)
          playToned(at, *sound);
        else
          stopEffect(handle);
      });
}
/// A sound as the mixer plays it. The chunk keeps the samples in memory.
static std::shared_ptr<Mix_Chunk> chunkOf(std::shared_ptr<const Samples> samples) {
  struct Chunk {
    std::shared_ptr<const Samples> samples;
    Mix_Chunk chunk;
  };
  auto* const bytes = reinterpret_cast<Uint8*>(const_cast<std::int16_t*>(samples->data()));  // the mixer only reads them
  const auto length = Uint32(samples->size() * sizeof(Samples::value_type));
  const auto made = std::make_shared<Chunk>(std::move(samples), Mix_Chunk{0, bytes, length, MIX_MAX_VOLUME});
  return {made, &made->chunk};
}
int AudioPlayerManager::playEffect(int group, const std::string& path, bool loop, Tone tone) {
  const std::string file = silent ? std::string() : fileOf(path);
  const auto known = loaded.find(path);
  const bool isDamaged = known != loaded.end() && !known->second;
  if (file.empty() || isDamaged) return 0;
  openDevice();
  const int at = Mix_GroupAvailable(-1);
  if (at < 0) return 0;
  voices[size_t(at)] = {.handle = ++serial, .group = group, .path = path, .loop = loop, .tone = tone, .data = {}};
  if (known != loaded.end()) {
    playToned(at, known->second);
    return serial;
  }
  // Silence until the sound is read: it can be stopped and paused like the sound itself.
  play(at, std::make_shared<const Samples>(samplesPerSecond), true);
  load(at, file);
  return serial;
}
/// Plays a sound with the tone that its voice asks for.
void AudioPlayerManager::playToned(int at, const Data& samples) {
  const Voice& voice = voices[size_t(at)];
  Data toned = samples;
  if (voice.tone.lasts > 0) toned = std::make_shared<const Samples>(shortened(voice.tone.lasts, *toned));
  if (voice.tone.speed != 1) toned = std::make_shared<const Samples>(atSpeed(*toned, voice.tone.speed));
  const bool isPaused = Mix_Playing(at) && Mix_Paused(at);
  play(at, std::move(toned), voice.loop);
  if (isPaused) Mix_Pause(at);
}
void AudioPlayerManager::play(int at, Data samples, bool loop) {
  Mix_HaltChannel(at);
  Voice& voice = voices[size_t(at)];
  voice.data = chunkOf(std::move(samples));
  // Volume and panning are set before the sound begins: the mixer may take its first moment at once, which would be as loud as the last
  // sound on this channel, and end in a click.
  setVoiceVolume(at);
  // The volume of one side, up to 255: the farther the sound is from that side, the softer.
  const auto sideVolume = [](double away) { return Uint8(std::lround(255 * (1 - std::clamp(away, 0., 1.)))); };
  const Uint8 left = sideVolume(voice.tone.pan);
  const Uint8 right = sideVolume(-voice.tone.pan);
  Mix_SetPanning(at, left, right);
  Mix_PlayChannel(at, voice.data.get(), loop ? -1 : 0);
}
void AudioPlayerManager::setVoiceVolume(int at) {
  const Voice& voice = voices[size_t(at)];
  Mix_Volume(at, int(std::lround(volumes.at(size_t(voice.group)) * voice.tone.share * MIX_MAX_VOLUME)));
}

template <class F> void AudioPlayerManager::forGroup(int group, F&& f) {
  for (size_t i = 0; i < voices.size(); ++i)
    if (voices[i].group == group && Mix_Playing(int(i))) f(int(i));
}
template <class F> void AudioPlayerManager::forHandle(int handle, F&& f) {
  for (size_t i = 0; i < voices.size(); ++i)
    if (handle && voices[i].handle == handle && Mix_Playing(int(i))) f(int(i));
}
void AudioPlayerManager::stopEffect(int handle) { forHandle(handle, Mix_HaltChannel); }
void AudioPlayerManager::pauseEffect(int handle) { forHandle(handle, Mix_Pause); }
void AudioPlayerManager::resumeEffect(int handle) { forHandle(handle, Mix_Resume); }
void AudioPlayerManager::pauseAllEffectsInChannel(int group) { forGroup(group, Mix_Pause); }
void AudioPlayerManager::resumeAllEffectsInChannel(int group) { forGroup(group, Mix_Resume); }
void AudioPlayerManager::stopAllEffects() {
  if (!isOpen) return;
  Mix_HaltChannel(-1);
  voices.fill({});
  loaded.clear();
}
void AudioPlayerManager::setChannelVolume(int group, double volume) {
  volumes.at(size_t(group)) = std::clamp(volume, 0., 1.);
  forGroup(group, [this](int at) { setVoiceVolume(at); });
}
std::vector<AudioPlayerManager::Sound> AudioPlayerManager::sounds() const {
  std::vector<Sound> out;
  for (size_t i = 0; isOpen && i < voices.size(); ++i)
    if (Mix_Playing(int(i)))
      out.push_back({.handle = voices[i].handle,
                     .group = voices[i].group,
                     .path = voices[i].path,
                     .paused = Mix_Paused(int(i)) != 0,
                     .share = voices[i].tone.share});
  return out;
}
