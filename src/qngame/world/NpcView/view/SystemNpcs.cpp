#include "core/data/language.h"
#include "core/ui/format.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/NpcView/view/NpcBaseView.h"
#include "qngame/world/Scene/SceneController.h"

/// The windows of NPCs who serve a system of the game, and of those who only talk.
namespace {
/// The link to the window of the game for which the NPC stands; "" if there is none.
std::string_view serviceOf(i64 npc) {
  const auto service = std::ranges::find(NpcViewConst::services, npc, &std::pair<i64, std::string_view>::first);
  return service == std::end(NpcViewConst::services) ? "" : service->second;
}
/// Says when the window for which the NPC stands opens, such as "练功房90级开启"; "" if it is open, or if the NPC stands for none.
std::string whyServiceIsClosed(i64 npc) {
  const auto service = serviceOf(npc);
  return service.empty() ? "" : TransportUtil::whyClosed(service);
}
/// A short talk with an NPC who has no other window, or whose window isn't open to the player yet.
class NpcDefaultView : public NpcBaseView {
 public:
  NpcDefaultView() { listen<&NpcDefaultView::onWalk>(); }
  void updateView(const Open::NpcDefaultView& how) {
    const auto npc = getNpc(how.npcId);
    if (!npc) return close();
    beginTalk(how.npcId, "对  话");
    addNameItem(npc->name);
    addNullItem(8);
    addALabItem(text("<font align = 'center'>%s</font>", npc->chat));
    if (const std::string when = whyServiceIsClosed(how.npcId); !when.empty())
      addALabItem(text("<font align = 'center' color='#ff0000'>%s</font>", when));
    updateUI();
  }

 private:
  void onWalk(const Event::MainPlayerMove&) { close(); }  // a player who walks away ends the talk
};
const View<NpcDefaultView> chat{NpcBaseView::row};

/// The window of the smith who forges and raises dragon-slayer gear.
class NpcFuncTL : public NpcBaseView {
 public:
  void updateView(const Open::NpcFuncTL& how) {
    const i64 stones = the<BagController>().getItemCount(NpcViewConst::dragonStone);
    beginTalk(how.npcId, getNpc(how.npcId)->name);
    addATitleItem("规则说明");
    addALabItem(lang(482));
    addPage("屠龙锻造", 1, ask(Ask::checkTLSBSJ{}),
            text("<font align=center color='#00ff00'>当前屠龙神石: %s</font>", setTextColorExp(std::to_string(stones), stones > 0)));
    if (ask(Ask::checkHaveTLEquip{})) addPage("屠龙升阶", 2, ask(Ask::checkTLSZ{}));
    updateUI();
  }

 private:
  /// Adds a button that leads to a page of the forge. isReady: whether the player can make something there.
  void addPage(std::string label, int page, bool isReady, std::string condition = "") {
    const W button = addDefualBtn(std::move(label), [this, page] { goToPage(page); }, std::move(condition)).btnEnter;
    showWay(button, TransportUtil::wayTo(SYS_TULONG, page));
    button->flash(isReady && !button->grey);
  }
  void goToPage(int page) { TransportUtil::leave(*this, TransportUtil::wayTo(SYS_TULONG, page)); }
};
const View<NpcFuncTL> smith{NpcBaseView::row};
const NpcSpeaker smiths{[](i64 npc) { return npc == NpcViewConst::dragonSmith && talk<Open::NpcFuncTL>(npc); }};

/// The window of the NPC with whom escorts begin.
class NpcYaBiaoView : public NpcBaseView {
  Open::NpcYaBiaoView how;

 public:
  void updateView(const Open::NpcYaBiaoView& wanted) {
    how = wanted;
    const i64 left = ask(Ask::getLeftYaBiaoCnt{});
    begin(how.npcId, "押  镖", "yabiaoNpc");
    addATitleItem("活动描述");
    addALabItem(lang(484));
    addATitleItem("活动规则");
    addALabItem(lang(485));
    addDefualBtn(
        "前往押镖", [this] { go(); },
        text("<font align='center'>押镖次数：<font color=%s>%s/%s</font></font>", left > 0 ? "#00ff00" : "#ff0000", left,
             NpcViewConst::Max_YaBiaoCnt));
    updateUI();
  }

 private:
  void go() {
    if (ask(Ask::getLeftYaBiaoCnt{}) <= 0 && !ask(Ask::isCarrigingCar{})) return the<TipController>().showTip("押镖次数不足");
    if (!check_level(how.showLv)) return;
    the<ViewManager>().open(how.viewName);
    close();
  }
};
const View<NpcYaBiaoView> escort{NpcBaseView::row};
const NpcSpeaker escortMasters{[](i64 npc) { return npc == NpcViewConst::escortMaster && talk<Open::NpcYaBiaoView>(npc); }};

/// The window of the doctor, who heals the player and the hero.
class shenyi_Npc : public NpcBaseView {
  struct Means {  // whether the player can pay the doctor in this money
    bool yuanBao = false, diamonds = false;
    bool operator==(const Means&) const = default;
  };
  Open::shenyi_Npc how;
  Means shownMeans;  // when the window was last drawn

 public:
  shenyi_Npc() { listen<&shenyi_Npc::onFacts>(); }
  void updateView(const Open::shenyi_Npc& wanted) {
    how = wanted;
    using namespace NpcViewConst;
    const auto npc = getNpc(how.npcId);
    shownMeans = getMeans();
    beginTalk(how.npcId, "对  话");
    addNameItem(npc->name).setPictureName("common_hxd22.png");
    addNullItem(8);
    addALabItem(text("<font align = 'center'>%s</font>", npc->chat.empty() ? "伸出手来，让老夫把把脉。" : npc->chat));
    if (how.npcId == homeDoctor) {
      offer(HEAL_FOR_YUANBAO, text("消耗：%s", setTextColorExp(text("%s元宝", SHENYI_YB), shownMeans.yuanBao)));
      offer(HEAL_FOR_DIAMONDS, text("消耗：%s", setTextColorExp(text("%s钻石", SHENYI_ZS), shownMeans.diamonds)));
    } else {
      offer(HEAL_FOR_YUANBAO, text("%s元宝", farDoctorsPrice));
    }
    updateUI();
  }

 private:
  static Means getMeans() {
    const auto& me = the<MainPlayData>();
    return {me.has(YuanBao, NpcViewConst::SHENYI_YB), me.has(Diamond, NpcViewConst::SHENYI_ZS)};
  }
  void onFacts(const Event::FactsChange&) {
    // draws the window again only if it would change, since a button that is replaced under a finger loses the touch
    if (shownMeans != getMeans()) updateView(Open::shenyi_Npc(how));
  }
  void offer(HealPrice price, std::string words) {
    addHealing(std::move(words), [this, price] { heal(price); });
  }
  /// Whether nobody needs to recover: the player and the hero are well already.
  bool isRecovery() const {
    const auto isWell = [](i64 id) {
      const auto who = the<SceneController>().getActorVo(id);
      return !who || who->getHp() == who->getMaxHp();
    };
    return isWell(the<MainPlayData>().playerId) && isWell(the<MainHeroData>().playerId);
  }
  void heal(HealPrice price) {
    const bool isEverybodyWell = isRecovery();
    if (isEverybodyWell) return the<TipController>().showTip("状态良好，无需恢复");
    send<c2s::npc_heal>(i64(price));
    close();
  }
};
const View<shenyi_Npc> doctor{NpcBaseView::row};
const NpcSpeaker doctors{[](i64 npc) { return std::ranges::count(NpcViewConst::doctors, npc) && talk<Open::shenyi_Npc>(npc); }};

/// An NPC who stands for a window of the game opens it, if the player may use it.
const NpcSpeaker masters{[](i64 npc) {
  const auto service = serviceOf(npc);
  if (service.empty() || !TransportUtil::checkCanShowGetWay(service)) return false;
  TransportUtil::split_event_by_str(service);  // opens the window
  return true;
}};
const Doorkeeper doors{whyServiceIsClosed};
}  // namespace
