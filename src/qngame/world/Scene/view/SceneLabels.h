#pragma once
#include "qngame/world/Scene/view/SceneLoot.h"
#include "qngame/world/Scene/view/SceneNames.h"

/// Writes names and life bars over all actors on the map, and names below drops.
class SceneLabels {
 public:
  SceneLabels(const SeenMap& seen, const SceneFigures& figures, const SceneLoot& loot) : seen(seen), figures(figures), loot(loot) {}
  void draw(Brush& brush);

 private:
  /// The label over an actor: a title, a name, a life bar, and icons of statuses.
  struct Label {
    const ActorSo& owner;
    std::string title;  // only the player's hero has one here: draw() writes that of the player
    std::string name;
    bool hasBar;
    Rect overHead;  // the label's place over its owner's head
  };
  Label labelOf(const ActorSo& a, bool important) const;
  void drawLabel(Brush& brush, const Label& label, Rect at);
  void drawOthers(Brush& brush);
  void drawOther(Brush& brush, const ActorSo& a, bool important);
  Rect homeOf(const Label& label);
  bool belongsBelow(const Label& label, Rect under) const;
  bool isSeen(const Brush& brush, const ActorSo& a) const {
    return brush.sees(seen.figureOf(a)) && (!a.isDie() || figures.isAboutToFall(a));
  }
  bool liesOnPlayer(Rect label) const;
  bool liesOnCompanion(Rect label, i64 owner) const;
  bool isBehindPlayer(const ActorSo& a) const;
  void drawLootNames(Brush& brush);
  void drawBoxTips(Brush& brush, Rect box);

  const SeenMap& seen;
  const SceneFigures& figures;
  const SceneLoot& loot;
  SceneNames& names = the<SceneNames>();
  double titleReturns = 0;  // when the title of the player's hero may be shown again
};
