#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/GameConsts.h"

/// Questions to features that the asking code doesn't include. The feature that knows the answer replies (core/ask/ask.h).
// clang-format off
namespace Ask {

// ---- events of the day, and going there ----
struct getActIsOpen { using Answer = bool; i64 activity = 0; };      // whether the activity is on now
struct getKuafuActivity { using Answer = bool; i64 activity = 0; };  // whether that activity across servers is on now
struct isCarrigingCar { using Answer = bool; };                      // whether the player escorts a cart
struct gotoPlace { using Answer = bool; i64 place = 0; };            // the jump command "@use,1,PLACE": to a dungeon, an event or an NPC
struct onTaskTeleport { using Answer = bool; i64 task = 0; };        // teleports the player to the place of the task
/// The jump command to the boss hall's elites of that look. If there are none, it leads to the strongest field bosses whose lands ask for no
/// higher level than the player's.
struct getWayToBosses { using Answer = std::string; i64 look = 0; };

// ---- payments and privileges ----
struct reqReCharge { using Answer = void; i64 recharge = 0; };           // begins a payment: a row of RechargeConfig
struct IsgetSCAwardByType { using Answer = bool; i64 type = 1; };        // whether the reward of a first payment has been taken
struct isActiveZanZu { using Answer = bool; i64 tier = 1; };             // whether the player has that tier of sponsorship
struct isHaveActSCZLTeQuan { using Answer = bool; i64 privilege = 1; };  // whether a tier of sponsorship or a trial gives that privilege
struct isJhZkorYk { using Answer = bool; i64 card = 1; };                // whether that card is active: 1 for a week, 2 for a month
struct isGetAllZanZu { using Answer = bool; };                           // whether the player has all tiers of sponsorship
struct isGetAllWHLB { using Answer = bool; };                            // whether all packs for the martial soul are sold out
struct isgetVipXgLb2 { using Answer = bool; i64 position = 0; };         // whether page 100 + position of the gift packs is sold out
struct getSCZLIsRed { using Answer = bool; };                            // whether the award of a tier of sponsorship waits
struct getFreeVipBossBlastCount { using Answer = i64; };                 // how many boss blasts the free membership still gives
/// Names of the bosses that this level of membership opens, each with the level that it requires.
struct getBossesOfVip { using Answer = std::string; i64 level = 0; };
struct getVipScore { using Answer = i64; };                 // what the player has paid for the membership, in hundredths of a yuan
struct getBflbCount { using Answer = i64; i64 pack = 0; };  // how many of a gift pack the player may still buy

// ---- guild, ranks and titles ----
struct getUserGuildID { using Answer = i64; };
struct getGuildName { using Answer = Written; };
struct isLeader { using Answer = bool; i64 playerId = 0; };
struct getFirstKingName { using Answer = Written; };  // the first lord of the dragon city

// ---- tasks, dungeons, hunting ----
struct checkWZZLTask { using Answer = void; };   // the task list shows tasks of the lord's road, which have changed
struct DelaySetAutoGJ { using Answer = void; };  // begins auto-battle after some seconds, or as soon as the player is on another map
struct leaveTask { using Answer = void; };       // auto-battle gives up its task and hunts here, since the player came for something else
struct isInCaiji { using Answer = bool; };       // whether the player is gathering something

// ---- class change ----
/// Whether the class change to that stage still waits for a task of that type.
struct getSubTaskFinishedNum { using Answer = bool; i64 level = 0, reqType = 0; };

// ---- bubbles beside the buttons of offers on the main screen ----
struct openADView { using Answer = void; i64 button = 0; };
struct closeADView { using Answer = void; i64 button = 0; bool forGood = false; };  // forGood: it stays away until the next login

// ---- what many features send ----
struct startToDoTask { using Answer = void; };  // ends the pause that a guide has made: the player goes on with what they did before
/// Shows gains as tips on the main screen. Answers false for the hero's gains, which are shown elsewhere.
struct playerAttrChange { using Answer = bool; std::vector<std::pair<std::string, i64>> gains; bool hero = false; };
struct playerFightChange { using Answer = bool; i64 value = 0, oldvalue = 0; bool hero = false; };
}  // namespace Ask
// clang-format on
