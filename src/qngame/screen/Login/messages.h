#pragma once
#include "core/account/connection.h"

constexpr i64 LOGIN_EXPIRED = 1;  // a value of auth_result: the account has to log in again

namespace s2c {
struct switch_ticket {  // the address of a cross server, and the ticket that lets the player in there
  Written host;
  i64 port, time;
  Written flag;
  i64 server_id, role_id;
  Written cross_args;
};
}  // namespace s2c

namespace c2s {
struct enter_game {
  i64 role_id;
};
}  // namespace c2s
