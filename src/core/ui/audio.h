#pragma once
#include "core/ask/ask.h"
#include "core/run/controller.h"
#include "platform/os/audio.h"

/// How loud the player wants it, 0 to 1. Nothing before the settings exist.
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

/// What the game sounds like: happenings become sounds of the table "audio", under the player's settings.
/// While a chat voice speaks, everything else is silent.
class Audio : public Owner {
 public:
  using Handle = int;  // above 0: it sounds
  Audio();

  void playMapMusic(i64 mapId, std::string_view otherwise = {});  // that of the table first; a map without any silences the last one's
  void playLoginMusic();
  void playMusic(const std::string& path);
  void pauseMusic();
  void resumeMusic();

  struct How {
    bool loops = false;
    double pitch = 1;
    double side = 0;           // from -1, left, to 1
    std::string_view as = {};  // what it counts for in the mix, where its name doesn't tell
  };
  Handle playEffect(std::string_view name, const How& how = {false, 1, 0, {}});
  void playUIEffect(i64 id);  // the same one not twice within two seconds
  void playNewEffect(i64 id);
  void playOpSucEffect(i64 operation);
  void playWalkEffect(bool hero = false);
  void playSkillEffect(i64 skillId, bool hero = false);
  void playMonsterMusic(i64 monsterId, std::string_view state);

  Handle playVoice(const std::string& path);
  void stopVoice(Handle voice);  // also when it has come to its end
  void updateSet();              // after a change of the settings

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
    double last = 0, rests = 0, often = 0;
    size_t times = 0;
  };
  std::map<std::string, Habit> habits;  // what the player has heard of late
  int begun = 0;                        // effects, but those of the world outside
  Timer press;
  std::map<i64, i64> playTime;  // of UI sounds, in whole seconds
  int startVoiceRef = 0, step = 1;
  bool isPlayVoice = false;
  double heroSilentUntil = 0;  // skills of the player drown those of the hero
  std::optional<std::string> mapMusic;
};
