#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_SYSPUSHTAG{2}, MODULE_TYPE_SYSTEM_OPEN_NOTICE{3}, MODULE_TYPE_DALAO_RED_PACKAGE{8};
enum RedPacket : int { RED_PACKET_OFFERED = 1, RED_PACKET_TAKEN };  // values of MODULE_TYPE_DALAO_RED_PACKAGE, by packet

constexpr HudButton BUTTON_WFYG{11};  // opens the book that announces the next systems

namespace Event {
/// A guide has begun or stopped showing something that the player should read. Auto-battle pauses meanwhile.
struct GuideSpeaks {
  bool on = false;
};
}  // namespace Event

namespace Open {
struct guide_force_open {  // a system has opened
  i64 notice = 0;          // 0: the first one that the player hasn't seen
};
struct guide_bubble_tip {
  i64 notice = 0;
};
struct guide_text_tip {  // a line below the middle of the screen
  std::string text{};
  double seconds = 4;
  std::optional<float> y{};
};
struct guide_wanfa_notice2 {  // the book that announces the next systems
  i64 forecast = 0;           // 0: its first page
};
struct guide_wanfa_push {
  i64 forecast = 1;
};
struct guide_map_open {
  i64 task = 100006;
};
struct guide_redPacket_view {
  i64 packet = 1;
};
struct guide_top_message {
  i64 messages = 1;
};
struct guide_force_active {
  i64 activity = 59;
};
struct guide_vipzc_view {
  i64 stage = 0;  // a stage of the gifts for VIPs; 0: the first stage with a gift left
};
}  // namespace Open

namespace c2s {
struct take_system_open_reward {
  i64 notice_id;
};
struct take_dalao_red_package {
  i64 packet;
};
struct begin_trial {
  i64 trial;
};
}  // namespace c2s
