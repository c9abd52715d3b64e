#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/GameConsts.h"

/// Questions of features to others that they don't include. The feature that knows the answer replies (core/ask/ask.h).
// clang-format off
namespace Ask {

// events of the day, and going there
struct getActIsOpen { using Answer = bool; i64 activity = 0; };
struct getKuafuActivity { using Answer = bool; i64 activity = 0; };
struct isCarrigingCar { using Answer = bool; };
struct gotoPlace { using Answer = bool; i64 place = 0; };       // the jump command "@use,1,PLACE": to a dungeon, an event or an NPC
struct onTaskTeleport { using Answer = bool; i64 teleport = 0; };

// payments and privileges
struct reqReCharge { using Answer = void; i64 recharge = 0; };
struct IsgetSCAwardByType { using Answer = bool; i64 type = 1; };         // whether the reward of a first payment has been taken
struct isActiveZanZu { using Answer = bool; i64 tier = 1; };
struct isHaveActSCZLTeQuan { using Answer = bool; i64 privilege = 1; };
struct isJhZkorYk { using Answer = bool; i64 card = 1; };                 // whether that card is active: 1 for a week, 2 for a month
struct isGetAllZanZu { using Answer = bool; };
struct isGetAllWHLB { using Answer = bool; };
struct isgetVipXgLb2 { using Answer = bool; i64 position = 0; };        // whether all packs for members at that place are bought
struct getSCZLIsRed { using Answer = bool; };
struct getFreeVipBossBlastCount { using Answer = i64; };
/// Names of the bosses that this level of membership opens, each with the level that it requires.
struct getBossesOfVip { using Answer = std::string; i64 level = 0; };
struct getVipScore { using Answer = i64; };
struct getBflbCount { using Answer = i64; i64 pack = 0; };               // how many of a gift pack the player may still buy

// guild, ranks and titles
struct getUserGuildID { using Answer = i64; };
struct getGuildName { using Answer = Written; };
struct isLeader { using Answer = bool; i64 playerId = 0; };
struct getFirstKingName { using Answer = Written; };

// tasks, dungeons, hunting
struct checkWZZLTask { using Answer = void; };
struct DelaySetAutoGJ { using Answer = void; };
struct leaveTask { using Answer = void; };  // the player has come to a map for something else than a task: auto-battle hunts there
struct isInCaiji { using Answer = bool; };

// class change
/// Whether the class change to that stage still waits for a task of that type.
struct getSubTaskFinishedNum { using Answer = bool; i64 level = 0, reqType = 0; };

// bubbles beside the buttons of offers on the main screen
struct openADView { using Answer = void; i64 button = 0; };
struct closeADView { using Answer = void; i64 button = 0; bool forGood = false; };  // forGood: it stays away until the next login

// what many features send
struct startToDoTask { using Answer = void; };
/// Shows gains as tips on the main screen; false for the hero's, which are shown elsewhere.
struct playerAttrChange { using Answer = bool; std::vector<std::pair<std::string, i64>> gains; bool hero = false; };
struct playerFightChange { using Answer = bool; i64 value = 0, oldvalue = 0; bool hero = false; };
}  // namespace Ask
// clang-format on
