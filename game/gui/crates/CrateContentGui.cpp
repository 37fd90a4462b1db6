#include "game/gui/crates/CrateContentGui.h"

#include "engine/interface/Layout.h"
#include "game/crates/CrateRewardChances.h"
#include "game/crates/CratesGui.h"
#include "game/crates/CratesManager.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Meta::CrateRewardChances;
using Server::RewardDataRaw, Server::RewardType;

namespace {
// One thing that a crate may hold.
struct CrateOdds {
  RewardDataRaw reward;  // as something open: any card of that rarity
  std::string range, chance;
  std::string details;  // a line for each number of them
};

std::string percent(float chance) {
  return chance < 10 ? NumberFormatting::FormatPercent(chance / 100)
                     : NumberFormatting::FormatPercent(int(std::lround(chance)));
}

RewardDataRaw exampleOf(RewardType type, const std::string& param) {
  RewardDataRaw reward{.type = type, .param = param};
  if (type != RewardType::WeaponAttachment) return reward;
  const auto& names = GEAR_QUALITY_NAMES;
  reward.param = "#" + std::to_string(std::find(std::begin(names), std::end(names), param) - std::begin(names));
  return reward;
}
}  // namespace

// What is in a crate for certain has no chance. Of some things there is always a bit, and more of it by chance.
class CrateChancesBoxElementGui : public GUIElement {
 public:
  void Construct(GUIReference<SpecialElementsOverlay> elements) { m_Elements = elements; }
  void show(const CrateOdds& odds) {
    m_Details = odds.details;
    m_Reward->show(odds.reward);
    m_Range->setText(odds.range);
    m_Chance->setText(odds.chance);
    get<Button>()->setInteractable(!odds.details.empty());
  }
  void explain() { m_Elements->ShowTooltip(object(), m_Details); }
  FIELDS(m_Reward, m_Range, m_Chance)

 private:
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::string m_Details;
  Ref<RewardGui> m_Reward;
  Ref<Label> m_Range, m_Chance;
};
COMPONENT(CrateChancesBoxElementGui)
OPERATION(CrateChancesBoxElementGui, explain)

COMPONENT(CrateContentGui)

void CrateContentGui::Construct(Meta::LegendsManager& heroes, Meta::CratesManager& crates) {
  m_LegendsManager = heroes;
  m_CratesManager = crates;
}

void CrateContentGui::show(const Events::OpenCrateContent& wanted) {
  m_Wanted = wanted;
  Initialize();
}

static std::vector<CrateOdds> oddsOfCrate(const std::vector<CrateRewardChances>& groups,
                                          const LocalizationModule& texts) {
  std::vector<CrateOdds> all;
  for (const CrateRewardChances& group : groups)
    for (const CrateRewardChances::Details& one : group.typeParams) {
      CrateOdds odds{.reward = exampleOf(group.type, one.param), .range = one.chanceRangeText()};
      const int chance = one.chance();
      if (chance < 100) odds.chance = texts.LocalizeFormat("ID_XChance", percent(float(chance)));
      for (const auto& step : one.countAndChance)
        if (step.count > 0 && one.countAndChance.size() > 1)
          odds.details += (odds.details.empty() ? "" : "\n") + ("×" + NumberFormatting::Format(step.count)) + ": " +
                          percent(float(step.chance));
      all.push_back(std::move(odds));
    }
  return all;
}

// The rarest first. A capsule holds one of them.
static std::vector<CrateOdds> oddsOfCapsule(const std::string& capsule, const Meta::LegendsManager& heroes) {
  std::vector<std::pair<int, CrateOdds>> looks;
  float sum = 0;
  const auto* table = heroes.tables().GetConfig<CapsuleConfig>(capsule);
  if (!table) return {};
  for (const CapsuleConfigRow& row : table->rows) sum += float(row.Chance);
  for (const CapsuleConfigRow& row : table->rows) {
    CrateOdds odds{.reward = {.type = RewardDataRaw::RewardTypeFromString(row.RewardType), .param = row.RewardId}};
    if (odds.reward.type == RewardType::HeroSkin) {
      const size_t point = row.RewardId.rfind('.');
      odds.reward.param = row.RewardId.substr(0, point);
      odds.reward.amount = std::atoi(row.RewardId.c_str() + point + 1);
    }
    const auto look = RewardLook::of(odds.reward, heroes);
    if (!look) continue;
    odds.range = look->name;
    odds.chance = percent(float(row.Chance) * 100 / std::max(sum, 1.f));
    looks.emplace_back(look->rarity, std::move(odds));
  }
  std::stable_sort(looks.begin(), looks.end(), [](auto& a, auto& b) { return a.first > b.first; });
  std::vector<CrateOdds> all;
  for (auto& [rarity, odds] : looks) all.push_back(std::move(odds));
  return all;
}

void CrateContentGui::fit(Rect& window, float around) const {
  window.setSize({window.size().x, object().rect()->size().y + around});
}

void CrateContentGui::Initialize() {
  constexpr float A_ROW = 250;
  constexpr int COLUMNS = 4, MOST_ROWS = 3;
  const std::string& crate = m_Wanted.crateId;
  if (crate.empty()) return;
  const bool isCapsule = CratesGui::IsCapsule(crate);
  m_Crate->setMesh(CratesGui::GetMesh(crate));
  m_Ground->setColor(CratesGui::GetGuiColor(crate).withAlpha(0.45f));
  m_Sparkle->show(crate);
  const auto odds = isCapsule ? oddsOfCapsule(crate, *m_LegendsManager)
                              : oddsOfCrate(m_CratesManager->GetCrateRewardsChances(crate), *m_Localization);
  m_Odds->show<CrateChancesBoxElementGui>(odds);
  std::string text = m_Wanted.description;
  if (isCapsule) text += (text.empty() ? "" : "\n") + raritiesOf(crate);
  m_Description->setText(text);
  m_Description->object().setActive(!text.empty());
  showWay();
  const int rows = std::clamp((int(odds.size()) + COLUMNS - 1) / COLUMNS, 1, MOST_ROWS);
  m_View->rect()->setSize({m_View->rect()->size().x, A_ROW * float(rows)});
  get<engine::Layout>()->rebuild();
}

std::string CrateContentGui::raritiesOf(const std::string& capsule) const {
  const auto chances = CrateRewardChances::ofCapsule(capsule, *m_LegendsManager);
  std::string text;
  for (size_t i = 0; i < chances.size(); i++) {
    const auto& rarity = DataPresets::preset<DataPresets::RarityPreset>(Meta::Rarity(i));
    text += (i ? "   " : "") + Text("ID_RarityXYPercent", Text(rarity.nameLocalization), percent(chances[i]));
  }
  return text;
}

// Who has it already, or gets no more of them today, isn't on his way.
void CrateContentGui::showWay() {
  const Events::CrateWay way = m_Wanted.way.value_or(Events::CrateWay{});
  const bool isOnWay = m_Wanted.way && !m_Wanted.isClaimed && !way.restart;
  m_Claimed->setActive(m_Wanted.isClaimed);
  m_Way->object().setActive(isOnWay);
  m_Way->setAmount(way.amount);
  m_Reached->setText(way.text);
  m_Next->setText(way.next);
  m_Next->object().setActive(!way.next.empty());
  m_Note->setText(way.note);
  m_Note->object().setActive(isOnWay && !way.note.empty());
  m_Restart->object().setActive(bool(way.restart));
  m_Restart->Initialize(way.restart);
}

}  // namespace QV::Gui
