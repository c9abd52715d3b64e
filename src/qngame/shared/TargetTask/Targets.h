#pragma once
#include "qngame/shared/character/PlayerFacts.h"

/// Goals all over the game are written the same way: what is measured (a target type), one or two parameters, and the value to reach.
/// What a player has reached is asked here, by pages, badges and the local server alike:
///   getTargetTaskPro(who, row.req_type, {row.req_value1})
/// Types without a rule are counted by the server, in the module of the feature that has the goals.

// clang-format off
enum TargetType : int {
  TARGET_TASK_1 = 1, TARGET_TASK_2, TARGET_TASK_3, TARGET_TASK_4, TARGET_TASK_5, TARGET_TASK_6, TARGET_TASK_7, TARGET_TASK_8, TARGET_TASK_9,
  TARGET_TASK_10, TARGET_TASK_11, TARGET_TASK_12, TARGET_TASK_13, TARGET_TASK_14, TARGET_TASK_15, TARGET_TASK_16, TARGET_TASK_17, TARGET_TASK_18,
  TARGET_TASK_19, TARGET_TASK_20, TARGET_TASK_21, TARGET_TASK_22, TARGET_TASK_23, TARGET_TASK_24, TARGET_TASK_25, TARGET_TASK_26, TARGET_TASK_27,
  TARGET_TASK_28, TARGET_TASK_29, TARGET_TASK_30, TARGET_TASK_31, TARGET_TASK_32, TARGET_TASK_33, TARGET_TASK_34, TARGET_TASK_35, TARGET_TASK_36,
  TARGET_TASK_37, TARGET_TASK_38, TARGET_TASK_39, TARGET_TASK_40, TARGET_TASK_41, TARGET_TASK_42, TARGET_TASK_43, TARGET_TASK_44, TARGET_TASK_45,
  TARGET_TASK_46, TARGET_TASK_47, TARGET_TASK_48, TARGET_TASK_49, TARGET_TASK_50, TARGET_TASK_51, TARGET_TASK_52, TARGET_TASK_53, TARGET_TASK_54,
  TARGET_TASK_55, TARGET_TASK_56, TARGET_TASK_57, TARGET_TASK_58, TARGET_TASK_59, TARGET_TASK_60, TARGET_TASK_61, TARGET_TASK_62, TARGET_TASK_63,
  TARGET_TASK_64, TARGET_TASK_65, TARGET_TASK_66, TARGET_TASK_67, TARGET_TASK_68, TARGET_TASK_69, TARGET_TASK_70, TARGET_TASK_71, TARGET_TASK_72,
  TARGET_TASK_73, TARGET_TASK_74, TARGET_TASK_75, TARGET_TASK_76, TARGET_TASK_77, TARGET_TASK_78, TARGET_TASK_79, TARGET_TASK_80, TARGET_TASK_81,
  TARGET_TASK_82, TARGET_TASK_83, TARGET_TASK_84, TARGET_TASK_85, TARGET_TASK_86, TARGET_TASK_87, TARGET_TASK_88,
};
// clang-format on

i64 getTargetTaskPro(const PlayerFacts& who, i64 type, const List& params = {}, ModuleType counted = {});

/// How a type is measured. The feature that knows a value says so beside its own code:
///   const TargetRule mount{TARGET_TASK_3, [](const PlayerFacts& who, i64, i64) { return who.record<s2c::horse_info>().level; }};
/// Whoever has goals judges them anew at each Event::FactsChange.
struct TargetRule : Registered<TargetRule> {
  using Value = i64 (*)(const PlayerFacts& who, i64 first, i64 second);
  TargetRule(i64 type, Value value) : Registered(0), type(type), value(value) {}
  i64 type;
  Value value;
  static const std::map<i64, const TargetRule*>& all();  // by type; throws where two say the same
};
