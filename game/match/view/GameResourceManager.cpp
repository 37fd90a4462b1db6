#include "game/match/view/GameResourceManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/core/EventAggregator.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/RuntimePlayer.h"

namespace QV::Game {

COMPONENT(GameResourceManager)

void GameResourceManager::Construct(Corvane::Core::TablesModule& tables,
                                    Corvane::Core::LocalizationModule* localization) {
  m_Tables = &tables;
  m_Localization = localization;
}

engine::Task<> GameResourceManager::InitAsync() {
  m_Weapons.emplace(m_Tables->tables(), "content/Definitions");
  m_EventAggregator->Publish(Events::MatchResourcesStarted{});
  // Everything that a match shows is made when it is first seen.
  m_EventAggregator->Publish(Events::AllResourcesLoaded{});
  co_return;
}

std::string GameResourceManager::GetPlayerName(const Moment& moment, PlayerRef player) const {
  auto localized = [this](const char* id) { return m_Localization ? m_Localization->Localize(id) : std::string(id); };
  if (player == owner::MERCENARIES) return localized("ID_Mercenary");
  if (player == owner::ZOMBIES) return localized("ID_Zombie");
  if (player == owner::OFF_AREA) return localized("ID_DAMAGE_OffArea");
  const RuntimePlayer* data = moment.now.GetPlayerOrBotDataWithCheck(player);
  return data && data->playerName ? *data->playerName : "???";
}

std::string GameResourceManager::GetPlayerSkinName(const Moment& moment, PlayerRef player) const {
  const RuntimePlayer* data = moment.now.GetPlayerOrBotDataWithCheck(player);
  return std::string(nameOf(HeroName(data ? data->playerAbility : PlayerAbility{})));
}

std::string GameResourceManager::GetWeaponModelName(int weaponIndex) const {
  static constexpr int HAMMER = 65535;
  if (weaponIndex == HAMMER) return "Hammer";
  const WeaponConcreteTier* found = weapon(weaponIndex);
  return found ? found->skinName : "";
}

}  // namespace QV::Game
