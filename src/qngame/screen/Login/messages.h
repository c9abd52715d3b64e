#pragma once
#include "core/account/connection.h"

constexpr i64 LOGIN_EXPIRED = 1;  // auth_result: the account has to log in once more

namespace s2c {
struct switch_ticket {  // where a cross server is, and the ticket that it wants to see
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
