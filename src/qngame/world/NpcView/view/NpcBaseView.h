#pragma once
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"

/// A window that belongs to the player's map. It closes when the player goes to another map, but not after a lost connection, when the
/// server sends the same map again.
class LocalView : public BaseView {
 public:
  LocalView() { listen<&LocalView::onMap>(); }

 private:
  void onMap(const Event::MapChange& e) {
    const bool isOtherMap = std::exchange(map, e.mapId) != e.mapId;
    if (isOtherMap) close();
  }
  i64 map = the<MainPlayData>().mapId;
};

/// One of several places to which an NPC can lead.
struct NpcPlace {
  W back, item_name;
  void show(std::string_view name, bool selected) {
    back->setPictureName(selected ? "common_fugu_s.png" : "common_fugu_n.png");
    item_name->setText(text("<font align = center color='%s'>%s</font>", selected ? "#fff7e4" : "#887956", name));
  }
};

/// For an NpcSpeaker: opens the window `Dialog`.
template <class Dialog> bool talk(i64 npc) {
  open(Dialog{npc});
  return true;
}

/// A dialog with an NPC. A derived class fills it part by part:
///   begin(how.npcId, "神医");
///   addATitleItem("活动规则");
///   addALabItem(lang(485));
///   addDefualBtn("前往押镖", [this] { go(); });
///   updateUI();
///   const View<shenyi_Npc> doctor{NpcBaseView::row};
///   const NpcSpeaker doctors{[](i64 npc) { return npc == homeDoctor && talk<Open::shenyi_Npc>(npc); }};
class NpcBaseView : public LocalView {
 public:
  static constexpr ViewRow row{.layout = "NpcBaseView"};

 protected:
  /// Clears the window and shows the NPC. The title is written as text if there is no picture of it.
  void begin(i64 npc, std::string_view title, std::string_view picture = "Npc_title");
  /// The same for an NPC with whom players only talk: the owner may bring a background for these windows.
  void beginTalk(i64 npc, std::string_view title);
  void addATitleItem(std::string_view heading);
  Widget& addNameItem(std::string_view name);
  void addALabItem(std::string text);
  void addNewAlable(std::string text);  // adds a text in a frame
  void addAwards(std::span<const Item> awards);
  void addAwardItem(std::span<const i64> types, std::span<const i64> amounts);  // the same for what an announcement lists
  void addNullItem(float height);                                               // leaves a gap
  struct EnterButton {
    W condition, refreshTime, lab_state, btnEnter, lab;
  };
  EnterButton addDefualBtn(std::string label, std::function<void()> fn, std::string condition = {});
  void addHealing(std::string price, std::function<void()> fn);
  void updateUI();  // called after the last part; adapts the window's height to its parts

 private:
  struct {
    W background, figure, title, showList, items, parts;
  } ui = bound();
  Widget& add(std::string_view part);
};
