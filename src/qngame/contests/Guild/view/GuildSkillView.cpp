/*
 * Shows the guild's skills as cards, and sends the request to raise one when its button is
 * pressed. FactsView hands the current GuildSkills to show(), which passes them to the list, and
 * the list calls draw() for a card. The badge at the end makes its own GuildSkills, so it doesn't
 * depend on the page.
 */
#include "core/ui/format.h"
#include "qngame/contests/Guild/Skill.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"

namespace {
class GuildSkillView : public FactsView<GuildSkills> {
  struct Card {
    W icon, name, level, now, nextTitle, next, price, btnUp;
  };
  struct {
    W contribution;
    RowList<Card, GuildSkill> skills;
  } ui = bound();

 public:
  GuildSkillView() {
    ui.skills.onDraw([this](Card& card, const GuildSkill& skill) { draw(card, skill); });
  }

 private:
  void show(const GuildSkills& now) override {
    ui.contribution->setText(text("我的贡献：%s", now.owned));
    ui.skills.show(now.all);
  }
  static std::string giftOf(const GuildSkill& skill, i64 level) {
    const int job = int(the<MainPlayData>().job);
    return formatTheStrTabToStr(formatTheAttrTabToStrTab(getTheAttrFormatTable(skill.gift(job, level))));
  }
  void draw(Card& card, const GuildSkill& skill) {
    // A price of 0 marks the highest level. The next gift and the price are then hidden, and
    // giftOf() isn't asked for a level beyond the last.
    const bool isHighest = !skill.price;
    card.icon->setPictureName(std::string(skill.icon));
    card.name->setText(std::string(skill.name));
    card.level->setText(text("%s级", skill.level));
    card.now->setText(skill.level ? giftOf(skill, skill.level) : "无");
    for (W w : {card.nextTitle, card.next, card.price}) w->setVisible(!isHighest);
    card.next->setText(isHighest ? "" : giftOf(skill, skill.level + 1));
    // Owning exactly the price is enough: 500 of 500 counts as affordable.
    card.price->setText(text("行会贡献：%s", setTextColorExp(std::to_string(skill.price), shown().owned >= skill.price)));
    card.btnUp->setText(isHighest ? "已满级" : "升  级");
    card.btnUp->grey = !skill.can;
    card.btnUp->flash(bool(skill.can));
    onClick<&GuildSkillView::raise>(card.btnUp, card.btnUp, skill);
  }
  void raise(W button, GuildSkill skill) { request<c2s::guild_skill_up>(button, skill.can, skill.type); }
};
constexpr i64 badge = 101352000;
const View<GuildSkillView> page;
const Badges badges{[] {
  the<FactsController>().addBadge(badge, [] {
    const GuildSkills now(myself());
    return std::ranges::any_of(now.all, [](auto& skill) { return bool(skill.can); });
  });
}};
}  // namespace
