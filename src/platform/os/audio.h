#pragma once
#include <SDL_mixer.h>

#include <array>
#include <atomic>
#include <mutex>

#include "platform/os/ogg.h"
#include "platform/os/samples.h"

class Worker;

/// Plays music and sounds through SDL2_mixer. Without a sound device all of it goes on, unheard.
class AudioPlayerManager {
 public:
  explicit AudioPlayerManager(Worker& worker) : worker(worker) {}
  ~AudioPlayerManager();
  AudioPlayerManager(const AudioPlayerManager&) = delete;
  bool silent = false;              // no sound begins, as nobody could hear it
  std::atomic<bool> muted = false;  // everything plays on, unheard

  void playBackgroundMusic(const std::string& path, bool loop);
  void pauseBackgroundMusic();
  void resumeBackgroundMusic();
  void stopBackgroundMusic(bool releaseData);    // true: at once; otherwise it fades out
  void setBackgroundMusicVolume(double volume);  // 0 to 1
  double getBackgroundMusicVolume() const { return musicVolume; }
  bool isBackgroundMusicPlaying() const;
  void findFilesAnew();  // after tools/art has fetched better ones
  void setFadeEnabled(bool enable, double seconds) { fade = enable ? seconds : 0; }
  void updateMusic(double delta);  // called each frame: fades a piece out before the next one begins

  /// How a sound is played. By themselves, all sounds are equally loud.
  struct Tone {
    double share = 1, speed = 1;  // share: how much of its channel's volume
    double lasts = 0;             // seconds after which it has faded away; 0: it plays to its end
    double pan = 0;               // from -1, left, to 1, right
  };
  /// Plays a sound. `group` is a group of sounds with one volume, `path` an asset's name or an absolute path. Returns a handle, or 0 if
  /// the sound can't be played. A sound that is heard for the first time is read beside the main thread, and begins a moment later.
  int playEffect(int group, const std::string& path, bool loop, Tone tone = {1, 1, 0, 0});
  void stopEffect(int handle);
  void pauseEffect(int handle);
  void resumeEffect(int handle);
  void stopAllEffects();  // also drops the data of all sounds
  void pauseAllEffectsInChannel(int group);
  void resumeAllEffectsInChannel(int group);
  void setChannelVolume(int group, double volume);
  double getEffectsVolume() const { return volumes[2]; }  // the volume of group 2, to which the game's effects belong

  struct Sound {
    int handle, group;
    std::string path;
    bool paused;
    double share;
  };
  std::vector<Sound> sounds() const;  // the sounds that play now, and the paused ones
  const std::string& music() const { return musicPath; }

 private:
  using Data = std::shared_ptr<const Samples>;
  struct Voice {
    int handle = 0, group = 0;
    std::string path;
    bool loop = false;
    Tone tone{};
    std::shared_ptr<Mix_Chunk> data;
  };
  void openDevice();
  // `at` is a place in `voices`, and the number of the mixer's channel that plays this voice.
  void load(int at, const std::string& file);
  void playToned(int at, const Data& samples);
  void play(int at, Data samples, bool loop);
  void setVoiceVolume(int at);
  void beginMusic();
  void playAudiblePart();
  void playPart(AudiblePart part);
  void endMusic();
  template <class F> void forGroup(int group, F&& f);
  template <class F> void forHandle(int handle, F&& f);
  Worker& worker;
  // Held while a worker reads a file by the mixer, which must not be closed meanwhile.
  std::shared_ptr<std::mutex> reading = std::make_shared<std::mutex>();
  Limiter limiter;                         // used by the mixer's own thread
  std::array<Voice, 32> voices;            // one for each of the mixer's channels
  std::map<std::string, Data> loaded;      // by the path of the sound; null for a damaged file
  std::array<double, 3> volumes{1, 1, 1};  // of each group
  double musicVolume = 1;
  double fade = 0;  // seconds in which music fades in or out
  std::string musicPath;
  struct Music {
    std::string file;
    bool loop = true;
    bool operator==(const Music&) const = default;
  } wanted, playing;
  std::map<std::string, double> leftAt;  // where each file was left, in seconds: when the player comes back to a land, its music goes on
  std::map<std::string, AudiblePart> knownParts;  // of each file that has played in this run
  std::optional<AudiblePart> audiblePart;         // of the piece that plays. Until this part is known, the piece is silent
  double musicShare = 0;                          // how much of its volume the music has while it fades in or out
  bool musicRests = false;
  Mix_Music* musicData = nullptr;
  int serial = 0;  // the latest handle of a sound
  bool isOpen = false;
};
