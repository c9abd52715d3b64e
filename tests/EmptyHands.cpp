#include <gtest/gtest.h>

#include "core/net/wire.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "playing.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "seen.h"
#include "veteran.h"

namespace {
using Gifts = std::map<std::string_view, std::string_view>;
/// Requests that may give something for free, and the reason. giftsOf() says how often.
const Gifts forEverybody{
    {"activity_code", "the local server accepts every code"},
    {"exec_festival_event", "a festival greets everybody on its first day"},
    {"take_daily_charge", "the first of the day's prizes for payments is free"},
};
const Gifts forHighLevels{
    {"guild_take_red_packet", "another member hands one out each day"},
    {"guild_task_help", "members help each other ten times a day"},
    {"take_achievement_task_prize", "the first login, the level and what was spent have reached goals"},
    {"take_cbtq_prize", "the tiers of this privilege are free"},
    {"take_daily_vim", "some drill points a day are free"},
    {"take_dalao_red_package", "comes with main tasks that are done"},
    {"take_edict_task_prize", "the level has reached the goal"},
    {"take_legend_task_prize", "the level has reached the goal"},
    {"take_login_gift", "one of the two gifts of a day is free"},
    {"take_lord_road_prize", "the level has reached the goal"},
    {"take_mail", "the goods in the mailbox are paid for"},
    {"take_system_open_reward", "the level has opened the system"},
    {"up_achieve_medal_level", "the goals of the first medal are reached"},
    {"xlmb_draw", "the first hunt of a day is free"},
};

/// A player who owns nothing. The parameter is the player's level.
struct EmptyHands : Playing, testing::WithParamInterface<i64> {
  void loseAll() {
    Belongings own(session(), Belongings::Silent);
    for (auto& [type, package] : std::map(own.packages()))
      for (auto& [cell, item] : package) own.remove(item, item.item_num);
    for (auto [kind, amount] : wealthOf(session())) ASSERT_TRUE(own.spend(Money(kind), amount));
  }
  /// How many times the message may give something for free.
  int giftsOf(std::string_view message) {
    const bool isGift = forEverybody.contains(message) || (GetParam() > 1 && forHighLevels.contains(message));
    if (!isGift) return 0;
    return message.ends_with("_task_prize") || message == "guild_task_help" ? 10 : 1;  // tasks have a prize for each stage
  }
  bool isPlaying() { return !getServer().getSessions().empty() && getServer().getSessions().front()->inGame; }
  /// Takes everything from the player, sends the message, and returns what the player has got.
  std::string gain(const MessageInfo& message, const Bytes& bytes) {
    if (!isPlaying()) {
      restart();
      login(1, GetParam());
    }
    loseAll();
    getServer().received(session(), message.id, bytes);
    std::string gained;
    if (isPlaying())
      for (auto [type, amount] : wealthOf(session())) gained += ::text(" %s x%s", type, amount);
    return gained;
  }
};
/// How many values the tests try in the fields of a message, except the first field.
i64 valuesOfOtherFields(const MessageInfo& message) { return message.fields.size() < 2 ? 1 : 3; }
/// The message with these values in its fields.
Bytes messageWith(const MessageInfo& message, i64 inFirstField, i64 inOtherFields) {
  Bytes bytes;
  for (auto& field : message.fields)
    wire::withType(field, [&]<class T>(std::type_identity<T>) {
      const i64 value = &field == &*message.fields.begin() ? inFirstField : inOtherFields;
      if constexpr (std::is_same_v<T, List>)
        wire::put(bytes, List{value});
      else if constexpr (std::is_arithmetic_v<T>)
        wire::put(bytes, T(value));
      else
        wire::put(bytes, T{});
    });
  return bytes;
}
}  // namespace

/// Whatever players without money and items request from the server, they must only get what is free.
TEST_P(EmptyHands, getNothing) {
  login(1, GetParam());
  auto answers = AnswerBase::inOrder();
  std::ranges::sort(answers, {}, [](auto* answer) { return answer->info.name; });
  for (auto* answer : answers) {
    const auto& message = answer->info;
    const int gifts = giftsOf(message.name);
    const i64 valuesOfFirstField = message.fields.empty() ? 1 : 14;  // many, since the first field often says which prize is meant
    for (i64 inFirstField = 0; inFirstField < valuesOfFirstField; ++inFirstField)
      for (i64 inOtherFields = 0; inOtherFields < valuesOfOtherFields(message); ++inOtherFields) {
        const Bytes bytes = messageWith(message, inFirstField, inOtherFields);
        std::string gained = gain(message, bytes);
        for (int press = 0; press < gifts && !gained.empty(); ++press) gained = gain(message, bytes);
        EXPECT_EQ(gained, "") << message.name << " gives this for nothing, with " << inFirstField
                              << " in its first field and in the others " << inOtherFields;
      }
  }
  std::erase_if(errors(), [](auto& error) { return error.find("set_module_data: the client may not change") != std::string::npos; });
}
INSTANTIATE_TEST_SUITE_P(Levels, EmptyHands, testing::Values(1, 300));

/// A refused request must change nothing: it must take nothing, and must not count for a goal.
struct Refusals : Playing {};
TEST_F(Refusals, changeNothing) {
  loginVeteran(*this);
  auto& character = getServer().character;
  std::string refusal;
  Session player(getServer(), [&](MsgId id, const Bytes& bytes) {
    if (id == messageId<s2c::server_tip>()) refusal = codec::decode<s2c::server_tip>(bytes).text.raw();
  });
  player.loggedIn = player.inGame = true;
  for (Money money : {YuanBao, GoldCoin, Diamond, Badge, Honor, Merit}) Belongings(player).give(money, 1000000);
  const std::string begin = character.write();
  const auto isRefused = [&](MsgId id, const Bytes& request) {
    refusal.clear();
    protect("a request", [&] { getServer().received(player, id, request); });
    return !refusal.empty();
  };
  int refused = 0;
  const auto expectNoChangeIfRefused = [&](const MessageInfo& message, i64 inFirstField, i64 inOtherFields) {
    const Bytes request = messageWith(message, inFirstField, inOtherFields);
    if (!isRefused(message.id, request)) {
      if (character.write() != begin) character = Character::read(begin);  // undoes what the request has changed
      return;
    }
    // Even a refused request may add missing parts to the account, but only once. So the same request is sent again.
    const std::string before = character.write();
    if (!isRefused(message.id, request)) return;
    EXPECT_EQ(character.write(), before) << message.name << " has changed the account, though it was refused, with " << inFirstField
                                         << " and " << inOtherFields << ": " << refusal;
    ++refused;
  };
  constexpr i64 valuesOfFirstField = 12;
  for (auto* answer : AnswerBase::inOrder())
    for (i64 inFirstField = 0; inFirstField < valuesOfFirstField; ++inFirstField)
      for (i64 inOtherFields = 0; inOtherFields < valuesOfOtherFields(answer->info); ++inOtherFields)
        expectNoChangeIfRefused(answer->info, inFirstField, inOtherFields);
  EXPECT_GT(refused, 100);
  errors().clear();
}

/// A player who has paid for everything and reached every goal must get each prize once per stage, not again and again.
struct Prizes : Playing, testing::WithParamInterface<i64> {
  static void payAndReachAllGoals(Session& player) {
    constexpr i64 goals = 320, plenty = 100000;
    for (i64 payment : {101, 107, 201, 202, 601, 602, 603, 1001, 1101, 1102, 1103, 2001, 2002, 2003}) recharge(player, payment);
    for (i64 goal = 1; goal < goals; ++goal)
      for (auto type : {MODULE_TYPE_ACHIEVEMENT, MODULE_TYPE_COMMON_COUNT}) setModule(player, type, goal, plenty);
  }
  /// Sends a request, and returns whether the player has got something without paying.
  bool bringsGift(Session& player, const MessageInfo& message, const Bytes& request) {
    const Wealth before = wealthOf(player);
    protect("a request", [&] { getServer().received(player, message.id, request); });
    Wealth after = wealthOf(player);
    if (after == before) return false;
    const bool hasPaid = std::ranges::any_of(before, [&](auto& had) { return after[had.first] < had.second; });
    return !hasPaid;
  }
};
TEST_P(Prizes, canBeTakenOnce) {
  constexpr i64 valuesOfFirstField = 14;  // how many values to try in the first field of a request
  constexpr int stages = 20;              // more stages than any goal has
  loginVeteran(*this);
  getServer().calendar.openDay = GetParam();
  getServer().sendCalendar();
  Session player(getServer(), [](MsgId, const Bytes&) {});
  player.loggedIn = player.inGame = true;
  payAndReachAllGoals(player);
  emptyBag(player);

  auto& character = getServer().character;
  const std::string begin = character.write();
  for (auto* answer : AnswerBase::inOrder())
    for (i64 inFirstField = 0; inFirstField < valuesOfFirstField; ++inFirstField)
      for (i64 inOtherFields = 0; inOtherFields < valuesOfOtherFields(answer->info); ++inOtherFields) {
        const Bytes request = messageWith(answer->info, inFirstField, inOtherFields);
        int gifts = 0;
        while (gifts < stages && bringsGift(player, answer->info, request)) ++gifts;
        EXPECT_LT(gifts, stages) << answer->info.name << " gives its prize again and again, with " << inFirstField << " and "
                                 << inOtherFields;
        if (gifts) character = Character::read(begin);
      }
  errors().clear();
}
INSTANTIATE_TEST_SUITE_P(OnDay, Prizes, testing::Values(1, 10));
