/*
 * Shows a hero's mastery path as a track of levels with rewards, and lets the player claim those
 * he has reached. prepareData joins the season's path with the hero's progress into m_Levels, and
 * a ProgressLineMasteryRecord draws one entry of it. A press on a claimable box runs back through
 * the row's callback to claimAsync, which asks the manager and publishes what was granted. The
 * screen redraws itself when the mastery data changes. Levels count from 1, but rewards begin at
 * level 2, hence the offsets of 1 and 2 in the indexes.
 */
#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/widgets/ProgressScroll.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/MasteryManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/progression/SeasonManager.h"

namespace QV::Gui {

// What a mastery level of a hero brings, and how far it is from there to the next.
struct MasteryPathLevelData {
  int level = 1;
  Meta::MasteryPathNode rewards;
  Meta::MasteryPathHeroRaw progress;
  // The season's total for level - 1, so the first level asks for the total of level 0.
  int xpToHere = 0;      // experience from the first level up to this one
  Events::CrateWay way;  // how far the hero is on the way to his next level
};

// A row of the track: the level, the experience it takes while it isn't reached, and its reward
// boxes.
class ProgressLineMasteryRecord : public ProgressLineRecordBase {
 public:
  void show(const MasteryPathLevelData& data, std::function<void(int reward)> claim) {
    // Kept in the row, as the boxes call it later, when they are pressed.
    m_Claim = std::move(claim);
    const Meta::MasteryPathHeroRaw& hero = data.progress;
    const bool isReached = hero.level >= data.level;
    InitializeLevel(data.level, isReached, hero.level == data.level);
    m_Xp->setText(isReached ? "" : NumberFormatting::Format(data.xpToHere) + " <icon=star>");
    m_Rewards->show(int(data.rewards.size()), [&](int i, Object& box) {
      using State = RewardBoxGui::State;
      // Level 2 has index 0. Level 1 has no rewards, so this isn't run for it and the index can't
      // fall below 0.
      const bool isClaimed = hero.isClaimed(size_t(data.level) - 2, size_t(i));
      // Claimed is tested first, since a claimed reward's level is usually reached as well.
      const State state = isClaimed ? State::Claimed : isReached ? State::Claimable : State::Locked;
      auto* reward = box.get<RewardBoxGui>();
      // Boxes that are locked or claimed get an empty function, so that a press can't start a
      // claim.
      reward->show(data.rewards[size_t(i)].reward, state,
                   state == State::Claimable ? [this, i] { m_Claim(i); } : std::function<void()>());
      reward->tellOfCrate(translated("ID_CrateNoteMasteryX", data.level), data.way);
      box.get<Group>()->setAlpha(state == State::Locked ? 0.75f : 1);
      box.find("Highlight")->setActive(data.rewards[size_t(i)].isHighlighted && !isClaimed);
    });
  }
  FIELDS(m_Xp, m_Rewards)

 private:
  std::function<void(int reward)> m_Claim;
  Ref<Label> m_Xp;
  Ref<Tiles> m_Rewards;
};
COMPONENT(ProgressLineMasteryRecord)

class MasteryPathScreen : public BigProgressBarScreen {
 public:
  NEEDS(m_LegendsManager, m_MasteryManager, m_Season)
  void ShowFor(const Events::OpenMasteryPath& wanted) {
    m_Hero = wanted.hero;
    showAt(0);
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Face->setMesh(m_Hero->skinName());
    m_Name->setText(m_Hero->name());
    // Passed as a function, so the time can be asked for again as it runs down; without a season
    // it is 0.
    m_ResetText->Initialize([this] { return m_Season ? m_Season->secondsToEnd() : 0; });
    prepareData();
    m_MasteryManager->SetMasteryPathAsSeen(*m_Hero);
    // The track numbers its rows from 1, so a row's number is its level and its data lies one
    // place earlier.
    m_Track->show(int(m_Levels.size()), [this](int level, Object& row) {
      row.get<ProgressLineMasteryRecord>()->show(m_Levels[size_t(level) - 1],
                                                 [this, level](int reward) { (void)claimAsync(level, reward); });
    });
    const Meta::MasteryPathHeroRaw& progress = m_MasteryManager->GetDataForHero(m_Hero->definitionName());
    // All experience so far: the total for the levels already passed plus what was gained since.
    // With a total of 200 and 40 gained since, 240 is shown.
    const int xp = m_MasteryManager->season().TotalXpForLevel(progress.level - 1) + progress.xp;
    InitializeBigBar(progress.level, m_MasteryManager->masteryProgress(*m_Hero), NumberFormatting::Format(xp));
  }
  void ConnectEvents() override { refreshOn<Events::MasteryPathDataChanged>(); }
  void OnBack() override { m_EventAggregator->Publish(Events::OpenHeroDetails{m_Hero}); }
  FIELDS(m_Face, m_Name, m_ResetText)

 private:
  void prepareData() {
    const Meta::MasteryPathSeasonDataRaw& season = m_MasteryManager->season();
    const std::string& hero = m_Hero->definitionName();
    const auto path = season.heroPaths.find(hero);
    // Initialize runs again on each refresh, and without this the levels would pile up.
    m_Levels.clear();
    for (int level = 1; level <= season.maxLevel(); level++) {
      // Level 1, a hero without a path in this season and levels beyond the path's end get an
      // empty node. A path of 3 nodes covers levels 2 to 4; for level 5, index 3 is out of range.
      const bool hasRewards =
          level > 1 && path != season.heroPaths.end() && size_t(level) - 2 < path->second.nodes.size();
      m_Levels.push_back({level, hasRewards ? path->second.nodes[size_t(level) - 2] : Meta::MasteryPathNode(),
                          m_MasteryManager->GetDataForHero(hero), season.TotalXpForLevel(level - 1), way()});
    }
  }
  Events::CrateWay way() const {
    const Meta::MasteryPathHeroRaw& hero = m_MasteryManager->GetDataForHero(m_Hero->definitionName());
    const int needed = m_MasteryManager->season().GetXpForLevelUp(hero.level);
    // No experience needed means that there is no next level: the bar is full, and the division
    // below is never by zero.
    if (needed < 1) return {.amount = 1, .text = translated("ID_MaximumLevel")};
    // With 30 of 120, the amount is 0.25 and the text "30 / 120".
    return {.amount = float(hero.xp) / float(needed),
            .text = NumberFormatting::Format(hero.xp) + " / " + NumberFormatting::Format(needed),
            .next = NumberFormatting::Format(hero.level + 1)};
  }
  Task<> claimAsync(int level, int reward) {
    auto wait = Wait();
    auto rewards = co_await m_MasteryManager->ClaimMasteryPath(m_Hero->definitionName(), level, reward);
    // A claim that brings no result publishes nothing.
    if (rewards) m_EventAggregator->Publish(Events::RewardsGranted{*rewards, ""});
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::MasteryManager> m_MasteryManager;
  OptionalRef<Meta::SeasonManager> m_Season;
  Ref<Meta::PlayerLegend> m_Hero;
  std::vector<MasteryPathLevelData> m_Levels;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Name;
  Ref<TimeUpdater> m_ResetText;
};
COMPONENT(MasteryPathScreen)
OPENED_BY(MasteryPathScreen, Events::OpenMasteryPath)

}  // namespace QV::Gui
