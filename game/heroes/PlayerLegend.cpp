// A hero's level, his cards, and what he is worth in battle. HeroPathNodes.cpp, HeroWeapons.cpp and HeroSkins.cpp have
// the rest of PlayerLegend.
#include "game/heroes/PlayerLegend.h"

#include <cmath>

#include "engine/core/Log.h"
#include "framework/content/HeroCards.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/HeroTables.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gear/match/GearInMatch.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/MasteryManager.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/heroes/roster/HeroRoster.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/requests/HeroRequests.h"
#include "simulation/combat/HeroConfigs.h"

namespace QV::Meta {

// The entry for this hero must already be in the record, because at() only looks it up and never
// creates one.
const HeroDataRaw& PlayerLegend::raw() const { return m_All.record().heroes.at(definitionName()); }

bool PlayerLegend::isAvailable() const { return getConfig().Used; }
bool PlayerLegend::isSelected() const { return m_All.selected == this; }
// Skin 0 stands for the hero himself. If the record has no entry for it, or has one that isn't
// unlocked, the hero counts as not found, even when other skins are in the record.
bool PlayerLegend::isFound() const {
  auto himself = raw().skins.find(0);
  return himself != raw().skins.end() && himself->second.unlocked;
}
UnlockPlace PlayerLegend::unlockPlace() const { return m_All.unlockPlaceOf(ability()); }
const HeroPath& PlayerLegend::heroPathDefinition() const { return kind().heroPathDefinition; }

// ---- Level and cards

int PlayerLegend::level() const { return raw().level; }
int PlayerLegend::heroCards() const { return raw().cards; }
// With a table value of 5, a hero who reached level 7 three battles ago counts as level 6, and
// from the fifth battle on as level 7. If the table has no such row, a new level counts at once.
// The result is never below 1, so a hero at level 0 or fresh at level 1 gives 1.
int PlayerLegend::levelForMatchmaking() const {
  const auto* row =
      m_All.tables().need<MatchmakingConstants>().GetRow(MatchmakingConstants::Ids::BattlesToApplyHeroLevelUp);
  bool isNew = row && raw().battlesFromLevelUp < row->Value;
  return std::max(level() - int(isNew), 1);
}

// The row at index 0 belongs to level 1, so the price of activating a hero (level 0 to 1) is found
// in the same way as that of a later level. The -1 for a level outside the table is what
// isMaxHeroLevel() and the checks for a negative need rely on.
int PlayerLegend::GetCardsForLevel(int wanted) const {
  const auto& rows = m_All.tables().need<HeroLevels>().rows;
  if (wanted < 1 || size_t(wanted) > rows.size()) return -1;
  return cardsFor(rows[size_t(wanted) - 1], int(rarity()));
}

// Held cards beyond the top give 0, not a negative number: with 300 cards to the top and 350 in
// hand the result is 0. cardsToCome() in RewardToCome.cpp subtracts this from a reward, and a
// negative number would make it pay for cards that aren't part of that reward.
int PlayerLegend::cardsToTheTop() const {
  return std::max(::cardsToTheTop(m_All.tables(), int(rarity()), level()) - heroCards(), 0);
}

// At the highest level the need is -1, which any number of cards would reach, so the need must be
// positive too.
bool PlayerLegend::enoughCardsForLevelUp() const {
  int need = GetCardsToLevelUp();
  return need > 0 && heroCards() >= need;
}
float PlayerLegend::heroCardsProgress() const {
  int need = GetCardsToLevelUp();
  // The first case gives a full bar at the highest level and keeps a need of 0 out of the
  // division. Otherwise 30 of 120 cards give 0.25, and 150 of 120 are cut to 1.
  return need < 1 ? 1 : std::clamp(float(heroCards()) / float(need), 0.f, 1.f);
}
std::string PlayerLegend::cardsProgressText(const std::string& between) const {
  int need = GetCardsToLevelUp();
  if (need < 0) return m_All.localization().Localize("ID_MaxLevel");
  return std::to_string(heroCards()) + between + std::to_string(need);
}

// A hero needs the main nodes of all levels below the new one; side nodes don't count.
bool PlayerLegend::HaveHeroPathForLevelUp(int newLevel) const {
  // For level 4 this checks levels 1 to 3. For level 1 the loop doesn't run, so activating a hero
  // needs no nodes. Levels beyond the end of the path demand nothing.
  const auto& levels = heroPathDefinition().levels;
  for (int level = 1; level < newLevel && size_t(level) <= levels.size(); level++)
    for (size_t row = 0; row < levels[size_t(level) - 1].size(); row++)
      if (!IsHeroPathNodeUnlocked({level, int(row), 0})) return false;
  return true;
}
bool PlayerLegend::canLevelUp() const {
  return isOwned() && enoughCardsForLevelUp() && HaveHeroPathForLevelUp(level() + 1);
}

// levelShown holds the level whose arrows the player has already seen. Seen at level 4, it is 5;
// once the hero is at level 5 it is compared with 6, so the arrows can return without a reset.
bool PlayerLegend::shouldShowLevelUpArrows() const {
  return isFound() && enoughCardsForLevelUp() && raw().levelShown != level() + 1;
}
void PlayerLegend::SetLevelUpAsSeen() {
  if (!shouldShowLevelUpArrows()) return;
  mutableRaw().levelShown = level() + 1;
  m_All.m_ServerModule->BufferAction(Server::SetSeenCommand::CreatLevelUpgradeSeen(definitionName()));
}
bool PlayerLegend::CanShowBadge(bool stripSeen) const {
  // An available mastery unlock is enough for a badge, whatever cards the hero has. With stripSeen
  // it counts only until the player has seen the last mastery level.
  if (m_All.m_Mastery && m_All.m_Mastery->isMasteryUnlockAvailable(*this) &&
      (!stripSeen || !m_All.m_Mastery->GetDataForHero(definitionName()).haveLastLevelSeen()))
    return true;
  return stripSeen ? shouldShowLevelUpArrows() : isFound() && enoughCardsForLevelUp();
}

// Heroes are sorted by level; within a level, those who can be activated come first, then those who were found, then
// those whom the pass or the trophy road gives.
int PlayerLegend::guiSortingNumber() const {
  // A hero who can be activated is also found, so he gets 600,000. With at most 10,000 for cards,
  // these bonuses stay below the million of one level. For two heroes of the trophy road without
  // cards, the earlier step wins: step 12 gives 30,000 - 12 + 200 = 30,188, and step 30 gives
  // 30,170.
  UnlockPlace way = unlockPlace();
  int number = level() * 1'000'000;
  if (canBeActivated()) number += 500'000;
  if (isFound()) number += 100'000;
  else if (way.place == UnlockVatiant::LegendaryPass) number += 40'000;
  else if (way.place == UnlockVatiant::TrophyRoad) number += 30'000;
  return number + int(std::nearbyint(heroCardsProgress() * 10'000)) - way.level + 200;
}

// All checks come before the first change, so a refusal leaves the record as it was and sends
// nothing.
std::optional<int> PlayerLegend::ClaimOrLevelUp() {
  auto refuse = [](const char* why) {
    engine::logError(std::string("#HERO_LEVEL# ") + why);
    return std::nullopt;
  };
  int need = GetCardsToLevelUp();
  if (!isFound()) return refuse("try claim not found hero!!!");
  // This must come before the cards are compared: a need of -1 would pass that test, and
  // subtracting it would add a card.
  if (need < 0) return refuse("try level up on max level!!! (cards)");
  if (heroCards() < need) return refuse("missing cards to claim / level up");
  if (!HaveHeroPathForLevelUp(level() + 1)) return refuse("hero path - some required nodes are not unlocked");
  HeroDataRaw& hero = mutableRaw();
  hero.cards -= need;
  hero.level++;
  // levelForMatchmaking() counts from here, which holds the new level back for some battles.
  hero.battlesFromLevelUp = 0;
  EventAggregator& events = *m_All.m_EventAggregator;
  events.Publish(Events::HeroLevelUp(*this, need));
  // level() is read after the increment, so the command carries the level that was reached, not
  // the one that was left.
  m_All.m_ServerModule->BufferAction(Server::LevelUpHeroCommand(definitionName(), level()));
  // Experience is earned for each card spent: 50 cards at 2 points each give 100.
  int xp = need * m_All.m_PlayerManager->PlayerPointsForCard(nameOf(rarity()));
  m_All.m_PlayerManager->data.AddReward({RewardType::PlayerExperience, xp}, true);
  // Published last, so that listeners find both the new level and the experience in place.
  events.Publish(Events::HeroDataChanged{definitionName()});
  return xp;
}

// ---- In battle

Fixed PlayerLegend::passiveBoost() const { return kind().passiveBoost(unlockedPassives()); }

int PlayerLegend::baseHealth() const { return m_All.heroConfigs().allConfigs[size_t(ability())]->baseHp; }
int PlayerLegend::baseArmorCap() const { return m_All.heroConfigs().allConfigs[size_t(ability())]->baseKevlar; }
// Bonuses are in thousandths of the base value: hp 1250 on a base of 3200 gives 1250 * 3200 / 1000
// = 4000. The other health and armor functions work the same way.
int PlayerLegend::currentHealth() const { return currentStatBonuses().hp * baseHealth() / 1000; }
int PlayerLegend::maxHealth() const { return maxStatBonuses().hp * baseHealth() / 1000; }
int PlayerLegend::currentArmorCap() const { return currentStatBonuses().kevlar * baseArmorCap() / 1000; }
int PlayerLegend::maxArmorCap() const { return maxStatBonuses().kevlar * baseArmorCap() / 1000; }
int PlayerLegend::currentFirePower() const { return usedWeapon().GetFirePower(currentStatBonuses()); }
int PlayerLegend::maxFirePower() const { return usedWeapon().GetFirePower(maxStatBonuses()); }
// The clamped level lets a hero who isn't activated yet show the stats of level 1. Without a gear
// manager the bonuses are those of a default StatBonuses.
StatBonuses PlayerLegend::currentStatBonuses() const {
  return m_All.m_Gear ? m_All.m_Gear->GetCurrentStats(ability(), definitionName(), levelClampedGui()) : StatBonuses();
}
StatBonuses PlayerLegend::maxStatBonuses() const {
  return m_All.m_Gear ? m_All.m_Gear->GetMaxStats(ability()) : StatBonuses();
}

RuntimePlayer PlayerLegend::GetRuntimeData(std::string playerId, std::string playerName, uint8_t teamId,
                                           uint8_t inTeamIndex, ShootingVariant shooting) const {
  return m_All.roster().GetRuntimeData(kind(), raw(), std::move(playerId), std::move(playerName), teamId, inTeamIndex,
                                       shooting);
}

}  // namespace QV::Meta
