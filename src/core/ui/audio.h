#pragma once
#include "core/ask/ask.h"
#include "core/run/controller.h"
#include "platform/os/audio.h"

/// Which sounds the player wants, and how loud, from 0 to 1. The answer is nothing before the settings exist.
struct SoundSettings {
  bool music = true, effects = true;
  double musicVolume = 1, effectsVolume = 1;
};
namespace Ask {
struct getSoundSettings {
  using Answer = std::optional<SoundSettings>;
};
}  // namespace Ask
namespace Event {
struct EnterBackground;
struct EnterForeground;
struct UIOpen;
struct UIClose;
struct ClickWidget;
}  // namespace Event

/// Plays the game's sounds: what happens in the game leads to sounds of the table "audio", under the player's settings.
/// While a chat voice speaks, everything else is silent.
class Audio : public Owner {
 public:
  using Handle = int;  // above 0 for a sound that plays
  Audio();

  /// Plays the music that the table has for the map, or `otherwise`. If there is neither, the music stops.
  void playMapMusic(i64 mapId, std::string_view otherwise = {});
  void playLoginMusic();
  void playMusic(const std::string& path);
  void pauseMusic();
  void resumeMusic();

  struct How {
    bool loops = false;
    double pitch = 1;
    double pan = 0;            // from -1, left, to 1, right
    std::string_view as = {};  // its name in the table `mix`, if that isn't its own
  };
  Handle playEffect(std::string_view name, const How& how = {.loops = false, .pitch = 1, .pan = 0, .as = {}});
  void playUIEffect(i64 id);                // a sound of the table `ui`; the same one isn't repeated within a second
  void playNewEffect(i64 id);               // a sound of the table `new`
  void playOpSucEffect(i64 operation = 0);  // for a success, by the kind of what has succeeded; 0: the usual sound
  void playWalkEffect(bool hero = false);
  void playSkillEffect(i64 skillId, bool hero = false);
  void playMonsterMusic(i64 monsterId, std::string_view state);

  Handle playVoice(const std::string& path);
  void stopVoice(Handle voice);  // must also be called when the voice has come to its end
  void updateSet();              // to be called after a change of the settings

 private:
  static constexpr int voices = 1, effects = 2;
  void playNamed(std::string_view table, i64 id, std::string_view form = "%s");
  void startVoice();
  void endVoice();
  void onBackground(const Event::EnterBackground&);
  void onForeground(const Event::EnterForeground&);
  void onOpen(const Event::UIOpen& e);
  void onClose(const Event::UIClose& e);
  void onPress(const Event::ClickWidget& e);
  std::optional<AudioPlayerManager::Tone> toneOf(std::string_view name);

  struct Habit {
    double last = 0;   // when it was last played
    double pause = 0;  // seconds before it may be played again
    double often = 0;  // how many times it was played lately: earlier times count less and less
    size_t times = 0;  // how many times it was played in all
  };
  std::map<std::string, Habit> habits;  // how often and when each sound was played lately
  int soundsBegun = 0;                  // how many effects have begun, without those of the game world
  Timer press;
  std::map<i64, i64> playTime;  // when each UI sound was last played, in whole seconds
  int startVoiceRef = 0;        // how many chat voices speak
  int step = 1;                 // 1 or 2, since both feet sound different
  bool mayEffectsBegin = true;  // false from the beginning of a chat voice until one ends
  double heroSilentUntil = 0;   // until that moment the hero's skills make no sound, as the player's drown them
  std::optional<std::string> mapMusic;
};
