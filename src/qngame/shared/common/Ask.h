#pragma once
#include "core/ask/ask.h"
#include "qngame/shared/common/GameConsts.h"

/// What features ask of others that they do not know. The feature that knows replies (core/ask/ask.h).
// clang-format off
namespace Ask {

// events of the day, and going there
struct getActIsOpen { using Answer = bool; i64 activity = 0; };
struct getKuafuActivity { using Answer = bool; i64 activity = 0; };
struct isCarrigingCar { using Answer = bool; };
struct gotoPlace { using Answer = bool; i64 place = 0; };       // what "@use,1,PLACE" leads to: a dungeon, an event, an NPC
struct onTaskTeleport { using Answer = bool; i64 teleport = 0; };

// payments and privileges
struct reqReCharge { using Answer = void; i64 recharge = 0; };
struct IsgetSCAwardByType { using Answer = bool; i64 type = 1; };         // the reward of a first payment has been taken
struct isActiveZanZu { using Answer = bool; i64 tier = 1; };
struct isHaveActSCZLTeQuan { using Answer = bool; i64 privilege = 1; };
struct isJhZkorYk { using Answer = bool; i64 card = 1; };                 // 1 week card, 2 month card
struct isGetAllZanZu { using Answer = bool; };
struct isGetAllWHLB { using Answer = bool; };
struct isgetVipXgLb2 { using Answer = bool; i64 position = 0; };        // the packs of members at that place are all bought
struct getSCZLIsRed { using Answer = bool; };
struct getFreeVipBossBlastCount { using Answer = i64; };
struct getBossesOfVip { using Answer = std::string; i64 level = 0; };     // whom that level of the membership may fight, and from when on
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
struct leaveTask { using Answer = void; };  // he has come to a map for something else: auto-battle hunts there
struct isInCaiji { using Answer = bool; };

// class change
struct getSubTaskFinishedNum { using Answer = bool; i64 level = 0, reqType = 0; };  // the class change to that stage still waits for such a task

// offers that stand beside their button on the main screen
struct openADView { using Answer = void; i64 button = 0; };
struct closeADView { using Answer = void; i64 button = 0; bool forGood = false; };  // until the next login

// told by many
struct startToDoTask { using Answer = void; };
struct playerAttrChange { using Answer = bool; std::vector<std::pair<std::string, i64>> gains; bool hero = false; };  // shown by the main screen's tips
struct playerFightChange { using Answer = bool; i64 value = 0, oldvalue = 0; bool hero = false; };
}  // namespace Ask
// clang-format on
