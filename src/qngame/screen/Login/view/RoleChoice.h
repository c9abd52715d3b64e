#pragma once
#include "core/account/connection.h"
#include "qngame/shared/character/LookChoice.h"
#include "qngame/shared/common/Can.h"

/// The part of the login where newcomers choose job, sex and name. All three are drawn by lot first, so that one press is enough.
class RoleChoice : public WidgetOwner {
  struct {
    W bust, portrait, name, btnDice;
  } ui = bound();

 public:
  explicit RoleChoice(Widget& panel);
  c2s::create_role getRole() const;
  Can canBegin() const;                       // whether the game can begin with this character, as far as the client knows
  std::function<void()> nameChanged = [] {};  // called when the player has typed or drawn another name
  void typeName();                            // lets the player type another name at once, unless a phone's keyboard would cover the page

 private:
  void showChoice();
  void rollName();
  LookChoice& look;
  i64 sexOfName = 0;  // the sex for which the name was drawn
  std::string drawn;  // the name that was drawn last; the player may have typed another one since
};
