#pragma once
#include <SDL_mixer.h>

#include <array>
#include <atomic>
#include <mutex>

#include "platform/os/ogg.h"
#include "platform/os/samples.h"

class Worker;

/// Music and sounds over SDL2_mixer, from the first one that exists. Where there is no device, the same code plays into nothing.
class AudioPlayerManager {
 public:
  explicit AudioPlayerManager(Worker& worker) : worker(worker) {}
  ~AudioPlayerManager();
  AudioPlayerManager(const AudioPlayerManager&) = delete;
  bool silent = false;              // nobody is there to hear: no sound begins
  std::atomic<bool> muted = false;  // all goes on, unheard

  void playBackgroundMusic(const std::string& path, bool loop);
  void pauseBackgroundMusic();
  void resumeBackgroundMusic();
  void stopBackgroundMusic(bool releaseData);
  void setBackgroundMusicVolume(double volume);  // 0 to 1
  double getBackgroundMusicVolume() const { return musicVolume; }
  bool isBackgroundMusicPlaying() const;
  void forget();  // files: better ones may have come since
  void setFadeEnabled(bool enable, double seconds) { fade = enable ? seconds : 0; }
  void passMusic(double delta);  // each frame: one piece fades before the next begins

  /// How one sound stands beside the others, which are all as loud as it is by itself.
  struct Tone {
    double share = 1, speed = 1;
    double lasts = 0;  // seconds at most, or 0: to its end
    double side = 0;   // from -1, left, to 1
  };
  /// Path: an asset's name or a whole path. The handle is above 0 when there is such a file. What is heard for the first time is read
  /// beside the main thread, and begins a moment later.
  int playEffect(int channel, const std::string& path, bool loop, Tone tone = {1, 1, 0, 0});
  void stopEffect(int handle);
  void pauseEffect(int handle);
  void resumeEffect(int handle);
  void stopAllEffects();  // and forgets the sounds' data
  void pauseAllEffectsInChannel(int channel);
  void resumeAllEffectsInChannel(int channel);
  void setChannelVolume(int channel, double volume);
  double getEffectsVolume() const { return volumes[2]; }

  struct Sound {
    int handle, channel;
    std::string path;
    bool paused;
    double share;
  };
  std::vector<Sound> sounds() const;  // what sounds now, paused ones too
  const std::string& music() const { return musicPath; }

 private:
  using Data = std::shared_ptr<const Samples>;
  struct Voice {
    int handle = 0, channel = 0;
    std::string path;
    bool loop = false;
    Tone tone{};
    std::shared_ptr<Mix_Chunk> data;
  };
  void openDevice();
  void load(int at, const std::string& file);
  void begin(int at, const Data& samples);
  void play(int at, Data samples, bool loop);
  void setVoiceVolume(int at);
  void beginMusic();
  void findPart();
  void hear(AudiblePart part);
  void endMusic();
  template <class F> void forChannel(int channel, F&& f);
  template <class F> void forHandle(int handle, F&& f);
  Worker& worker;
  std::shared_ptr<std::mutex> reading = std::make_shared<std::mutex>();  // by the mixer, which must not close meanwhile
  Limiter limiter;                                                       // the mixer's own thread passes it
  std::array<Voice, 32> voices;                                          // by the mixer's own channels
  std::map<std::string, Data> loaded;
  std::array<double, 3> volumes{1, 1, 1};
  double musicVolume = 1, fade = 0;
  std::string musicPath;
  struct Music {
    std::string file;
    bool loop = true;
    bool operator==(const Music&) const = default;
  } wanted, playing;
  std::map<std::string, double> leftAt;  // seconds, by file: who comes back to a land hears its music go on
  std::map<std::string, AudiblePart> parts;
  std::optional<AudiblePart> heard;  // of the one that plays; it is silent until that is known
  double musicShare = 0;             // of its volume, while it comes and goes
  bool musicRests = false;
  Mix_Music* musicData = nullptr;
  int serial = 0;
  bool isOpen = false;
};
