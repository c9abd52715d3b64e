#pragma once
#include "core/run/controller.h"
#include "qngame/events/Topic/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/AI/messages.h"

/// Prizes for a rank in the quiz of a festival.
struct TopicRankAward {
  i64 rank;
  std::span<const i64> item_types, item_nums;
};

/// Keeps what the server sends about a festival's quiz, and opens its panel for players in the town, where it takes place. Also shows the
/// questions of the town's own quiz.
class TopicController : public BaseController {
 public:
  TopicController();
  void userInfoReset() override;
  const s2c::festival_question_info& get_festival_question_data() const { return question; }
  const s2c::festival_sync_ans_aty_ans& get_festival_ans_data() const { return answer; }
  const s2c::answer_aty_rank& get_answer_aty_rank_data() const { return rank; }
  i64 get_sync_ans_aty_score_data() const { return score; }
  i64 getMyRank() const;  // 0 if the player isn't among the best
  void clear_festival_question_info();
  void showQuestionPlane();  // opens the panel if the quiz runs and the player is in the town
  void showTopicResult();

 private:
  void festival_question_info(const s2c::festival_question_info& m);
  void festival_sync_ans_aty_ans(const s2c::festival_sync_ans_aty_ans& m);
  void answer_aty_rank(const s2c::answer_aty_rank& m);
  void sync_ans_aty_score(const s2c::sync_ans_aty_score& m);
  void city_quiz(const s2c::city_quiz& m);
  bool isInQuiz(const Ask::isInQuiz&);
  void onMapChange(const Event::MapChange&);
  void onFacts(const Event::FactsChange&);
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e);
  s2c::festival_question_info question;
  s2c::festival_sync_ans_aty_ans answer;
  s2c::answer_aty_rank rank;
  i64 score = 0, map = 0;    // map: the player's current map
  bool isOffered = false;    // whether a festival has a quiz now
  bool hasAnswered = false;  // whether the player has answered anything this evening
};
