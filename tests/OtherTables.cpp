#include "othertables.h"
#include <regex>
#include "base/texts.h"
#include "core/ui/sample.h"
#include "noerrors.h"

/// The owner may bring tables that lack what only some of ours say. Players must still get in, and find each window working.
namespace {
struct OtherTables : testing::Test, TestClient {
  /// Brings a sheet without these columns.
  static void cut(std::string_view name, std::initializer_list<std::string_view> columns) {
    const std::string file = ::text("%s.tsv", name);
    std::vector<bool> keeps;
    std::string all;
    const std::string ours = the<Files>().read("config/" + file).value();
    for (auto line : split(ours, "\n")) {
      if (line.empty() || line[0] == '#') continue;
      const auto cells = split2(line, "\t");
      if (keeps.empty())
        for (auto cell : cells) keeps.push_back(!std::ranges::count(columns, cell.substr(0, cell.find(':'))));
      for (size_t i = 0; i < cells.size(); ++i)
        if (keeps[i]) all += (i ? "\t" : "") + std::string(cells[i]);
      all += '\n';
    }
    EXPECT_GE(std::ranges::count(keeps, false), std::ssize(columns)) << name << " has other columns by now: change this list, too";
    bringTable(file, all);
  }
  /// Brings all hand-written tables without these fields, whose values are numbers or texts.
  static void cutFields(std::string_view fields) {
    const std::regex found(::text("\\b(%s) = (\"[^\"]*\"|-?\\d+|true|false),? ?", fields));
    for (auto& [name, path] : the<Files>().byName("config", ".table"))
      bringTable(name + ".table", std::regex_replace(the<Files>().read(path).value(), found, ""));
  }
};
}  // namespace

TEST_F(OtherTables, leadIntoTheGameAndToEachWindow) {
  cut("ItemTypeData", {"kuafu_limit"});
  cut("HeroMagicData", {"req_meridians_suit_level"});
  cut("LegendVipData", {"exp_add"});
  cut("MagicAdvance", {"power"});
  cut("StatusData", {"name", "desc"});
  cut("HeavenPassData", {"exp_per_secs"});
  cut("RechargeConfig", {"name"});
  cut("VipPrivilegeData", {"cailiaofb_times", "exp_item_times"});
  cut("ActivityShowData", {"show_time"});
  cut("BossMapData", {"active_teleport_id"});
  cut("ItemFormulaData", {"req_value"});
  cut("ItemUpgradeData", {"req_value"});
  cut("PetLevelData", {"pet_type", "req_money", "req_level"});
  cut("PetTypeData", {"show_time"});
  cut("RedDotConfig", {"mergetCnt", "limitLevel"});
  cutFields("new_index|new_index2|reset_module_id|gwc_module_id|prize_index|sold_days|req_recharge|diamond_cost_req_level|title");
  login();
  for (auto& [name, row] : the<ViewManager>().all()) {
    openSample(name);
    step(0.1);
    the<ViewManager>().close(name);
  }
  step(10);
  expectNoErrors(*this);
}
