#pragma once
#include "platform/widget/brush.h"
#include "qngame/world/Scene/Actor.h"

/// Words that rise over actors: the damage of blows, what an actor says, and what the player picks up.
class RisingWords {
 public:
  struct Writing {
    std::string text;
    Colour colour;
    int size = 20;
  };
  void say(const ActorVo& who, Writing what, double life);  // shows words that move along with the speaker
  // shows what the player has picked up, beside the names of the player's companions; the words move along with the player
  void showGain(const ActorVo& player, Writing what, double secondsUntilSeen);
  void showDamage(const ActorVo& victim, Writing number, double secondsToStrike);  // shows the number when the blow is seen to hit
  void pass(double seconds);                                                       // moves all words on
  void draw(Brush& brush);
  void clear() {
    words.clear();
    blows.clear();
  }

 private:
  static constexpr float farthest = 130;  // how far words rise at most
  struct Words : Writing {
    Brush::Place at;             // the middle of their lower edge
    double life = 1, age = 0;    // seconds; age: below 0 the words can't be seen yet
    i64 owner = 0;               // whoever speaks the words, or the player for a gain: the words stay above them. 0: a damage number
    float below = 0;             // if set, how far below the owner's feet the words stand instead
    bool gained = false;         // whether they name something that the player has picked up
    float raised = 0, lift = 0;  // raised: how far they have moved up for newer words; lift: how far they are going to
    float room = farthest;       // how far they may rise
    i64 victim = 0;              // the actor who was struck, with whom the number moves along
    Brush::Place foot{};         // where the victim stood last
    bool isDamage() const { return !owner; }
    float wide() const;
    float rise(double time) const;
    float risen() const { return raised + rise(age); }
  };
  struct Blow {
    Words number;
    double age, life = 0.5;  // life: a blow that isn't seen in this time, since a window hides the map, is dropped
  };
  void add(Words fresh);
  void placeBlows();
  static Rect lineOf(const Words& w);
  static void placeNumber(const ActorVo& victim, Words& number);
  static void putBelow(const ActorVo& who, Words& said);
  static Brush::Place placeOf(const Words& said, const ActorVo& who);
  void keepOffNames(float delta);
  static float topOf(const Words& w);
  bool isCrowdedOut(const Words& gain) const;
  static void draw(Brush& brush, const Words& w);

  std::vector<Words> words;
  std::vector<Blow> blows;  // blows whose numbers aren't shown yet
  float aside = 0;          // how far from the player's middle the gains rise
};
