#pragma once
#include "core/ask/ask.h"

/// What the web calls, the downloads and the phone bridge ask the game. Before the game is built, nobody answers.
struct PlayerInfo {
  std::string playerId, playerName;
  i64 level = 1, vipLevel = 0, diamond = 0, fight = 0;
};
// clang-format off
namespace Ask {
struct getPlayerInfo { using Answer = PlayerInfo; };

// what the player sees during a web call
struct showWaitView { using Answer = void; double seconds = 20; std::string text; };
struct closeWaitView { using Answer = void; };
struct showMessage { using Answer = void; std::string title, text; std::function<void()> onOk; std::string okText; };
struct showConfirm { using Answer = void; std::string title, text; std::function<void()> onOk; std::string okText, cancelText; };

// account and payment
struct onLoginSuccess { using Answer = void; };  // the account is checked: the player can choose a server
struct requestLogin { using Answer = void; };                     // the platform must log in anew
struct onBackLogin { using Answer = void; std::string msg; };      // the platform has logged out
struct relogin { using Answer = void; };                          // another account takes over: the game is reset, and the login view opens
struct queryLeaveServer { using Answer = void; };                 // the player wants to leave the cross server
struct getFcmValue { using Answer = i64; };                       // 0 guest, 1 adult, 2 minor
struct setFcmValue { using Answer = void; std::optional<i64> is_bind, is_adult; };

// downloads
struct tryInitData { using Answer = void; };  // the lists of files to fetch have been read
}  // namespace Ask
// clang-format on
