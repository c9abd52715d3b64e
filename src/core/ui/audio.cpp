#include "core/ui/audio.h"

#include "core/data/config.h"
#include "core/run/game.h"
#include "core/run/profiler.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/view.h"
#include "platform/os/audio.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"

static const Service<Audio> service{Life::Game, 30};

static AudioPlayerManager& native() { return the<AudioPlayerManager>(); }
static std::string fileOf(std::string_view name) { return text("audio/%s.ogg", name); }
/// If the table is faulty, returns an empty one: the client then lacks sounds, but what they accompany goes on.
static const Value& tableOf(std::string_view name) {
  static const Value none;
  const Value* table = &none;
  protect("sounds", [&] { table = &the<ConfigManager>().handWrittenTable(name); });
  return *table;
}
static const Value& soundOf(std::string_view table, i64 id) { return tableOf("audio")[table][id]; }
static std::optional<SoundSettings> settings() { return ask(Ask::getSoundSettings{}); }
static bool wantsMusic() { return settings().value_or(SoundSettings{}).music; }
static bool wantsEffects() { return settings().value_or(SoundSettings{.effects = false}).effects; }

Audio::Audio() {
  constexpr double fade = 0.8;
  native().setFadeEnabled(true, fade);
  listen<&Audio::onBackground, &Audio::onForeground, &Audio::onOpen, &Audio::onClose, &Audio::onPress>();
}

constexpr i64 openingSound = 1, closingSound = 2;  // rows of the table `ui`
static bool isSilent(const ViewRow& view) { return view.isSilent && view.isSilent(); }
void Audio::onOpen(const Event::UIOpen& e) {
  if (e.row.order != UI_ORDER_MAIN && !isSilent(e.row)) playUIEffect(openingSound);
  if (e.row.sound) playNewEffect(e.row.sound);
}
void Audio::onClose(const Event::UIClose& e) {
  if (!isSilent(e.row)) playUIEffect(closingSound);
}

/// Plays a soft tap for each press that makes no other sound at once.
void Audio::onPress(const Event::ClickWidget& e) {
  constexpr double atOnce = 0.02;
  const Widget& w = *e.widget;
  if (w.clicked || w.tapped || w.kind == Widget::Kind::Check)
    press = after(atOnce, [this, before = soundsBegun] {
      if (soundsBegun == before) playEffect("ui_tap");
    });
}

void Audio::playMapMusic(i64 mapId, std::string_view otherwise) {
  const auto& own = soundOf("map", mapId);
  const std::string music = own ? own.toText() : std::string(otherwise);
  mapMusic = music.empty() ? std::nullopt : std::optional(music);
  if (!mapMusic) return pauseMusic();
  resumeMusic();  // the last map may have had no music
  playMusic(fileOf(*mapMusic));
}
void Audio::playLoginMusic() {
  constexpr i64 login = 1;  // the table has the login's music among that of the maps
  playMapMusic(login);
  updateSet();  // gives the music the player's volume, or pauses it
}
void Audio::playMusic(const std::string& path) {
  if (SdkUtil::isShenHe() || path.empty()) return;
  constexpr bool loops = true;
  native().playBackgroundMusic(path, loops);
  if (!wantsMusic()) pauseMusic();
}
void Audio::pauseMusic() { native().pauseBackgroundMusic(); }
void Audio::resumeMusic() { native().resumeBackgroundMusic(); }

static std::string_view kindOf(std::string_view name) { return name.substr(0, name.find('_')); }
/// The entry of SoundMix for a sound's name, or for the first word of that name.
static const Value& mixOf(std::string_view name) {
  const auto& mix = tableOf("SoundMix");
  const Value& own = mix[name];
  const Value& found = own ? own : mix[kindOf(name)];
  return found ? found : mix["other"];
}
/// Whether a window covers the game world. The bars of a duel don't count: they lie over the fight and hide nothing.
static bool isBehindWindow() {
  return std::ranges::any_of(the<ViewManager>().getTopViews(), [](const BaseView* view) {
    return view->isShow() && view->getRow().isWindow() && view->getRow().style != Style::None;
  });
}
/// How a sound is to be played now; nothing if it comes too soon after the last time. A sound that is heard often gets softer, until it has
/// been quiet for a while. Its pitch differs a little each time. Behind a window, sounds of the game world are softer.
std::optional<AudioPlayerManager::Tone> Audio::toneOf(std::string_view name) {
  constexpr double memory = 8;           // seconds after which a sound is nearly forgotten
  constexpr double playsToSoften = 5;    // how many plays within that time make it clearly softer
  constexpr double goldenRatio = 0.618;  // as a step between two pitches, it keeps each pitch far from the last one
  constexpr double behindWindow = 0.5;   // the share of loudness that is left behind a window
  const Value& row = mixOf(name);
  const auto column = [&row](std::string_view title) { return row[title] ? row[title].fraction() : 0; };
  auto& heard = habits[row["group"] ? row["group"].toText() : std::string(name)];
  const double now = gameTime();
  const double since = now - heard.last;
  if (heard.times && since < heard.pause) return {};
  heard = {.last = now, .pause = column("pause"), .often = heard.often * std::exp(-since / memory) + 1, .times = heard.times + 1};
  const double higher = column("varies") * (2 * std::fmod(double(heard.times) * goldenRatio, 1) - 1);
  const double nearness = row["outside"] && isBehindWindow() ? behindWindow : 1;
  const double loudness = nearness * column("loud") / std::sqrt(1 + heard.often / playsToSoften);
  return AudioPlayerManager::Tone{loudness, 1 + higher, column("lasts")};
}
Audio::Handle Audio::playEffect(std::string_view name, const How& how) {
  if (!mayEffectsBegin) return 0;  // a chat voice speaks
  // While effects are switched off, loops begin paused, and go on once effects are on again. Single sounds don't begin at all, as hundreds
  // of them would then burst out together.
  const bool isMuted = !wantsEffects();
  if (isMuted && !how.loops) return 0;
  auto tone = how.loops ? AudioPlayerManager::Tone{} : toneOf(how.as.empty() ? name : how.as);
  if (!tone) return 0;
  tone->speed *= how.pitch;
  tone->pan = how.pan;
  const Profiler::Span span("Player Audio : ", name);
  const auto begin = [&](std::string_view file) { return native().playEffect(effects, fileOf(file), how.loops, *tone); };
  // A file such as hit.ogg stands for all sounds of its kind: while hit_2.ogg isn't fetched yet, or if the owner has made only hit.ogg.
  const auto isOwners = [](std::string_view file) { return the<Files>().has(fileOf(file)); };
  const bool hasOwnersOfKind = isOwners(kindOf(name)) && !isOwners(name);
  Handle sound = hasOwnersOfKind ? 0 : begin(name);
  if (!sound) sound = begin(kindOf(name));
  if (isMuted) native().pauseAllEffectsInChannel(effects);
  const bool isOfGameWorld = bool(mixOf(name)["outside"]);
  if (!isOfGameWorld) ++soundsBegun;  // so that onPress() adds no tap
  return sound;
}
void Audio::playNamed(std::string_view table, i64 id, std::string_view form) {
  if (const auto& sound = soundOf(table, id)) playEffect(textOf(form, sound.toText()));
}
void Audio::playUIEffect(i64 id) {
  if (!soundOf("ui", id)) return;
  const i64 now = i64(the<Clock>().wallTime());  // whole seconds
  const auto lastPlayed = playTime.find(id);
  const bool isRepeated = lastPlayed != playTime.end() && now - lastPlayed->second < 2;
  if (isRepeated) return;
  playTime[id] = now;
  playNamed("ui", id);
}
void Audio::playNewEffect(i64 id) { playNamed("new", id); }
void Audio::playOpSucEffect(i64 operation) {
  // Each pair has an operation and its sound, which is a row of the table `new` in audio.table. The operations 1 to 11 are the values of
  // TipType (shared/common/GameConsts.h).
  // clang-format off
  static const std::map<i64, i64> sounds{{1, 11}, {2, 12}, {3, 2}, {4, 16}, {5, 16}, {6, 17}, {7, 18}, {8, 19}, {9, 20}, {10, 21}, {11, 21},
                                         {31, 3}, {32, 22}, {33, 22}, {101, 2}};
  // clang-format on
  constexpr i64 usual = 13;  // the sound of all other operations
  const auto sound = sounds.find(operation);
  playNewEffect(sound == sounds.end() ? usual : sound->second);
}
void Audio::playWalkEffect(bool hero) {
  constexpr i64 firstOfPlayer = 303, firstOfHero = 313;  // rows of the table `ui`, each followed by the sound of the other foot
  step = step == 1 ? 2 : 1;
  playNamed("ui", (hero ? firstOfHero : firstOfPlayer) + step - 1);
}
void Audio::playSkillEffect(i64 skillId, bool hero) {
  const double now = gameTime();
  if (hero && heroSilentUntil > now) return;
  constexpr double silence = 5;  // seconds for which the player's skill drowns those of the hero
  if (!hero) heroSilentUntil = now + silence;
  playNamed("skill", skillId, "skill_%s");
}
/// Plays the sound that a monster has for a state. Without a monster or a state, pauses the music instead.
void Audio::playMonsterMusic(i64 monsterId, std::string_view state) {
  if (!mayEffectsBegin) return;  // a chat voice speaks
  if (!monsterId || state.empty()) return pauseMusic();
  const i64 whoseSounds = soundOf("monster", monsterId).number(monsterId);  // some monsters have the sounds of another one
  playEffect(text("%s-%s", whoseSounds, state));
}

Audio::Handle Audio::playVoice(const std::string& path) {
  constexpr bool loops = false;
  const Handle voice = native().playEffect(voices, path, loops);
  if (voice > 0) startVoice();  // silences everything else
  return voice;
}
void Audio::stopVoice(Handle voice) {
  if (voice <= 0) return;  // the voice never began
  native().stopEffect(voice);
  endVoice();
}
/// Silences music and effects while a chat voice speaks.
void Audio::startVoice() {
  native().pauseAllEffectsInChannel(effects);
  pauseMusic();
  ++startVoiceRef;
  mayEffectsBegin = false;
}
void Audio::endVoice() {
  mayEffectsBegin = true;  // even if another voice still speaks
  --startVoiceRef;
  const bool isAnotherVoiceSpeaking = startVoiceRef > 0;
  if (isAnotherVoiceSpeaking) return;
  startVoiceRef = 0;
  if (wantsMusic() && mapMusic) resumeMusic();
  if (wantsEffects()) native().resumeAllEffectsInChannel(effects);
}

/// Makes music and effects obey the player's settings.
void Audio::updateSet() {
  const auto now = settings().value_or(SoundSettings{});
  if (now.music && mapMusic)
    resumeMusic();
  else
    pauseMusic();
  if (now.effects)
    native().resumeAllEffectsInChannel(effects);
  else
    native().pauseAllEffectsInChannel(effects);
  native().setBackgroundMusicVolume(now.musicVolume);
  native().setChannelVolume(effects, now.effectsVolume);
}
void Audio::onBackground(const Event::EnterBackground&) {
  native().pauseAllEffectsInChannel(effects);
  pauseMusic();
}
void Audio::onForeground(const Event::EnterForeground&) { updateSet(); }
