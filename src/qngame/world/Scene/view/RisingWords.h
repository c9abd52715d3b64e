#pragma once
#include "platform/widget/brush.h"
#include "qngame/world/Scene/Actor.h"

/// What rises from those whom it concerns: the numbers of blows, what somebody says, and what the player picks up.
class RisingWords {
 public:
  struct Writing {
    std::string text;
    Colour colour;
    int size = 20;
  };
  void say(const ActorVo& who, Writing what, double life);          // goes with him
  void gain(const ActorVo& player, Writing what, double isSeenIn);  // the same, beside the names of those who go along with him
  void count(const ActorVo& victim, Writing what, double strikesIn);
  void pass(double seconds);
  void draw(Brush& brush);
  void clear() { words.clear(), blows.clear(); }

 private:
  static constexpr float farthest = 130;  // that they rise
  struct Words : Writing {
    Brush::Place at;  // the middle of their lower edge
    double life = 1, age = 0;
    i64 speaker = 0;  // above whom they stay
    float below = 0;  // or so far below his feet
    bool gained = false;
    float raised = 0, lift = 0;  // so far those above make room, and will
    float highest = farthest;    // that it may rise
    i64 victim = 0;              // of a blow, with whom its number goes
    Brush::Place foot{};         // where he stood last
    float wide() const;
    float rise(double time) const;
    float risen() const { return raised + rise(age); }
  };
  struct Blow {
    Words told;
    double age, life = 0.5;  // in which it is told, unless a window hides the map
  };
  void add(Words told);
  void placeBlows();
  static Rect lineOf(const Words& w);
  static void findRoom(const ActorVo& who, Words& told);
  static void putBelow(const ActorVo& who, Words& told);
  static Brush::Place placeOf(const Words& said, const ActorVo& who);
  void keepOffNames(float delta);
  static float topOf(const Words& w);
  bool isCrowdedOut(const Words& gained) const;
  static void draw(Brush& brush, const Words& w);

  std::vector<Words> words;
  std::vector<Blow> blows;  // whose numbers aren't seen yet
  float aside = 0;          // so far what is gained keeps from the player's middle
};
