/*
 * Turns the contents of a crate or capsule into a common list of CrateOdds and shows each as a
 * box. show() stores the request, and Initialize() draws from it, so it can be repeated without a
 * new request. Crates take their chances from the crates manager; capsules work theirs out from
 * the weights in a table and also list their rarities. At the end, the view is sized to the number
 * of boxes and the layout is rebuilt.
 */
#include "game/gui/crates/CrateContentGui.h"

#include <cmath>
#include <numeric>

#include "engine/interface/Layout.h"
#include "framework/presets/ColorPreset.h"
#include "game/crates/CrateRewardChances.h"
#include "game/crates/CratesGui.h"
#include "game/crates/CratesManager.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Meta::CrateRewardChances;
using Server::RewardDataRaw, Server::RewardType;

// One thing that a crate may hold.
struct CrateOdds {
  // The reward's name and picture. None: it has neither.
  std::optional<RewardLook> look;
  std::string range, chance;
  std::string details;  // for each amount that may come, a line with its chance
  int rarity = 0;
  std::optional<RewardDataRaw> preview;  // what the preview shows when the box is pressed; none: there is no preview
};

namespace {
// Takes percent, not a fraction. Below 10 the value goes on as a fraction, so that small chances
// needn't lose their decimals: 3.5 becomes 0.035. From 10 on it is rounded to a whole percent and
// passed as an int: 12.6 becomes 13.
std::string percent(float chance) {
  return chance < 10 ? NumberFormatting::FormatPercent(chance / 100)
                     : NumberFormatting::FormatPercent(int(std::lround(chance)));
}

// Builds a reward from which a look can be made. For a weapon attachment, `param` is the name of a
// quality, and it is replaced by "#" and the index of that name: the third name gives "#2".
RewardDataRaw exampleOf(RewardType type, const std::string& param) {
  RewardDataRaw reward{.type = type, .param = param};
  if (type != RewardType::WeaponAttachment) return reward;
  const auto& names = GEAR_QUALITY_NAMES;
  reward.param = "#" + std::to_string(std::find(std::begin(names), std::end(names), param) - std::begin(names));
  return reward;
}
}  // namespace

// A thing that a crate may hold, with its amount and its chance. What comes for certain shows no chance. A press tells
// how likely each amount is.
class CrateChancesBoxElementGui : public GUIElement {
 public:
  NEEDS(m_Elements)
  void show(const CrateOdds& odds) {
    m_Details = odds.details;
    m_Name = odds.look ? odds.look->name : "";
    m_Preview = odds.preview;
    if (odds.look) m_Reward->show(*odds.look);
    m_Title->setText(odds.look ? odds.look->title : "");
    m_Range->setText(odds.range);
    m_Chance->setText(odds.chance);
    // Mirrors explain(): the button works only if there is a preview or a text to show.
    get<Button>()->setInteractable(odds.preview || !odds.details.empty());
  }
  void explain() {
    // The preview goes first. The details are shown only for a box without one.
    if (m_Preview) m_EventAggregator->Publish(Events::OpenPreview{*m_Preview});
    else m_Elements->ShowTooltip(object(), m_Details, {.isAnswer = true, .title = m_Name, .id = m_Name});
  }
  FIELDS(m_Title, m_Reward, m_Range, m_Chance)

 private:
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::string m_Name, m_Details;
  std::optional<RewardDataRaw> m_Preview;
  Ref<RewardGui> m_Reward;
  Ref<Label> m_Title, m_Range, m_Chance;
};
COMPONENT(CrateChancesBoxElementGui)
OPERATION(CrateChancesBoxElementGui, explain)

COMPONENT(CrateContentGui)

void CrateContentGui::show(const Events::OpenCrateContent& wanted) {
  m_Wanted = wanted;
  Initialize();
}

static std::vector<CrateOdds> oddsOfCrate(const std::vector<CrateRewardChances>& groups,
                                          const Meta::LegendsManager& heroes) {
  std::vector<CrateOdds> all;
  for (const CrateRewardChances& group : groups)
    for (const CrateRewardChances::Details& one : group.typeParams) {
      CrateOdds odds{.look = RewardLook::of(exampleOf(group.type, one.param), heroes), .range = one.chanceRangeText()};
      if (group.type == RewardType::BoosterCard && odds.look)
        odds.look->title = heroes.localization().Localize("ID_Boosters");
      const int chance = one.chance();
      if (chance < 100) odds.chance = heroes.localization().LocalizeFormat("ID_XChance", percent(float(chance)));
      const std::string times = odds.look && odds.look->isMoney ? "" : "×";
      // A breakdown is of use only if several amounts are possible. A step with the amount 0 gets
      // no line.
      for (const auto& step : one.countAndChance)
        if (step.count > 0 && one.countAndChance.size() > 1)
          odds.details += (odds.details.empty() ? "" : "\n") + times + NumberFormatting::Format(step.count) + ": " +
                          percent(float(step.chance));
      all.push_back(std::move(odds));
    }
  return all;
}

// The looks that may be in a capsule, the rarest first, and of equal rarity skins first. Each capsule holds one of
// them.
std::vector<CrateOdds> CrateContentGui::oddsOfCapsule(const std::string& capsule) const {
  std::vector<CrateOdds> all;
  float sum = 0;
  const auto* table = m_LegendsManager->tables().GetConfig<CapsuleConfig>(capsule);
  const std::vector<RewardDataRaw> looks = CrateRewardChances::looksIn(capsule, *m_LegendsManager);
  // Looks and table rows are matched by index, so looksIn() must keep the order of the rows. The
  // sum includes looks that the next loop skips, so leaving one out doesn't raise the chances of
  // the others.
  for (size_t i = 0; i < looks.size(); i++) sum += float(table->rows[i].Chance);
  for (size_t i = 0; i < looks.size(); i++) {
    auto look = RewardLook::of(looks[i], *m_LegendsManager);
    if (!look) continue;
    look->isOwned = m_PlayerManager->data.IsRewardOwned(looks[i]);
    // The weights needn't add up to 100: with 1, 1 and 2 the chances are 25, 25 and 50 percent.
    // The lower bound of 1 prevents a division by zero.
    const std::string chance = percent(float(table->rows[i].Chance) * 100 / std::max(sum, 1.f));
    all.push_back({look, look->name, chance, "", look->rarity, looks[i]});
  }
  // Reads the preview of each entry without a test, which works because the loop above sets it.
  // Entries of equal rarity and kind keep the order of the table.
  std::ranges::stable_sort(all, std::greater(), [](const CrateOdds& odds) {
    const RewardType kind = odds.preview->type;
    return std::pair(odds.rarity, kind == RewardType::HeroSkin ? 2 : kind == RewardType::DropPod ? 1 : 0);
  });
  return all;
}

// `around` is the height that the window needs besides this content. The width isn't changed.
void CrateContentGui::fit(Rect& window, float around) const {
  window.setSize({window.size().x, object().rect()->size().y + around});
}

void CrateContentGui::Initialize() {
  constexpr float A_ROW = 284;
  constexpr int COLUMNS = 4, MOST_ROWS = 3;
  const std::string& crate = m_Wanted.crateId;
  // Nothing has been asked for yet, so there is nothing to draw until show() brings a crate.
  if (crate.empty()) return;
  const bool isCapsule = CratesGui::IsCapsule(crate);
  m_Crate->setMesh(CratesGui::GetMesh(crate));
  m_Ground->setColor(CratesGui::GetGuiColor(crate).withAlpha(0.45f));
  m_Sparkle->show(crate);
  const auto odds =
      isCapsule ? oddsOfCapsule(crate) : oddsOfCrate(m_CratesManager->GetCrateRewardsChances(crate), *m_LegendsManager);
  m_Odds->show<CrateChancesBoxElementGui>(odds);
  std::string text = m_Wanted.isClaimed ? "" : m_Wanted.description;
  if (isCapsule && !odds.empty()) text += (text.empty() ? "" : "\n") + raritiesOf(crate);
  m_Description->setText(text);
  m_Description->object().setActive(!text.empty());
  showWay();
  // Rounds up to full rows: 9 boxes need 3. An empty list still gets one row, and 13 boxes would
  // need 4 but get the height of 3.
  const int rows = std::clamp((int(odds.size()) + COLUMNS - 1) / COLUMNS, 1, MOST_ROWS);
  m_View->rect()->setSize({m_View->rect()->size().x, A_ROW * float(rows)});
  // Comes after the steps that change texts, visibility and the view's height, so that the layout
  // takes them into account.
  get<engine::Layout>()->rebuild();
}

std::string CrateContentGui::raritiesOf(const std::string& capsule) const {
  auto chances = CrateRewardChances::ofCapsule(capsule, *m_LegendsManager);
  // Rounds to one decimal and gives the difference from 100 to the largest chance, where it is
  // least noticeable. Three chances of 33.33 become 33.3 each, which makes 99.9, so the first of
  // them is raised to 33.4.
  for (float& chance : chances) chance = std::nearbyint(chance * 10) / 10;
  *std::ranges::max_element(chances) += 100 - std::accumulate(chances.begin(), chances.end(), 0.f);  // lost by rounding
  std::string text;
  for (size_t i = 0; i < chances.size(); i++) {
    // The index is used as the rarity's value, so the chances have to come in the order of
    // Meta::Rarity.
    const auto& rarity = DataPresets::preset<DataPresets::RarityPreset>(Meta::Rarity(i));
    const std::string name = Graphic::ColorPreset::ColorText(translated(rarity.nameLocalization), rarity.textColor);
    text += (i ? "  " : "") + translated("ID_RarityXYPercent", name, NumberFormatting::FormatPercent(chances[i] / 100));
  }
  return text;
}

// Shows how far the player is on the way to the crate, unless he has claimed it or gets no more of them today.
void CrateContentGui::showWay() {
  // An empty way stands in for a missing one, so the lines below can read its fields without
  // asking each time.
  const Events::CrateWay way = m_Wanted.way.value_or(Events::CrateWay{});
  // A restart time takes the place of the progress: the bar and its note are hidden, and m_Restart
  // is shown.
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
