#pragma once
#include "core/data/config.h"
#include "qngame/shared/common/GameConsts.h"

// clang-format off
/// Skills that rules know by name. MagicTypeData says what each of them does.
enum SkillConsts : int {
  MAGIC_NORMALATTACK = 1,
  MAGICWARRIOR_FAN = 10001, MAGICWARRIOR_LINE, MAGICWARRIOR_ZHURI,  // FAN: a sweep, LINE: a thrust
  MAGICWARRIOR_CHARGE, MAGICWARRIOR_FIRE, MAGICWARRIOR_SBYS, MAGICWARRIOR_CDD, MAGICWARRIOR_QLS,
  MAGICMAGA_SLP = 20001, MAGICMAGA_HBZ, MAGICMAGA_THUNDER, MAGICMAGA_FIRE_WALL,
  MAGICMAGA_BLINK, MAGICMAGA_SKYDUN, MAGICMAGA_DYLG, MAGICMAGA_LXHY,
  MAGICPRIST_HF = 30001, MAGICPRIST_HEAL, MAGICPRIST_QDS, MAGICPRIST_ZHSS, MAGICPRIST_HIDE, MAGICPRIST_WJZQ,
  MAGICPRIST_HEALALL, MAGICPRIST_SXS,
  MAGA_YUELING = 30011,
  MAGIC_SHENQI = 57023,  // the artefact's strike
  MAGIC_SHENLI = 60001,  // the shield of divine power
};
// clang-format on
/// Skills that need no enemy.
constexpr bool isCastOnSelf(i64 skill) {
  switch (skill) {
    case MAGICMAGA_BLINK:
    case MAGICMAGA_SKYDUN:
    case MAGICPRIST_HEAL:
    case MAGICPRIST_HEALALL:
    case MAGICPRIST_ZHSS:
    case MAGICPRIST_HIDE:
    case MAGA_YUELING:
    case MAGIC_SHENLI: return true;
    default: return false;
  }
}
/// How large an advanced skill looks: each advance adds a tenth.
constexpr float sizeOfAdvanced(i64 advance) { return 1 + 0.1f * float(advance); }
/// The n-th skill of a job, and of a hero who has that job.
constexpr i64 skillOfJob(i64 job, i64 n) { return jobIndex(job) * 10000 + n; }
constexpr i64 skillOfHeroJob(i64 job, i64 n) { return skillOfJob(job, 2000 + n); }
constexpr i64 firstSkillOf(i64 job) { return skillOfJob(job, 1); }
/// The skill that a hero and a player of these jobs cast together.
constexpr i64 comboSkillOf(i64 heroJob, i64 playerJob) { return 55000 + heroJob * 10 + playerJob; }
i64 getTheLegendSkillId();  // the combined skill for the present jobs of the hero and the player

/// The kinds of summoned creatures: 2, 3, 5 and 6 are dogs, 4 is the moon spirit.
enum SummonKind : int { SUMMON_TYPE2 = 4 };

/// The skills of a job that auto-battle may cast. The player has a switch for each of them.
struct SkillAutoReleaseData {
  i64 id, magic_type;  // id: the job
  i64 always;          // 1: cast whenever the skill is ready, whatever else happens
  i64 auto_;           // 1: auto-battle may choose it, and the player has a switch for that
};
inline std::span<const SkillAutoReleaseData> getAutoReleaseDataById(i64 job) { return table<SkillAutoReleaseData>().group(job); }
inline bool isForAutoBattle(i64 job, i64 skill) {
  return std::ranges::any_of(getAutoReleaseDataById(job), [skill](auto& row) { return row.magic_type == skill && row.auto_; });
}
