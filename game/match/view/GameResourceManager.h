#pragma once
// What views and signs ask about players and their things: names, looks, weapons.

#include <optional>

#include "framework/core/LocalizationModule.h"
#include "framework/core/Scene.h"
#include "framework/tables/TablesModule.h"
#include "game/heroes/roster/WeaponTypeManager.h"
#include "game/match/hub/Moment.h"

namespace QV::Game {

class GameResourceManager : public Corvane::Core::GameManager {
 public:
  void Construct(Corvane::Core::TablesModule& tables, Corvane::Core::LocalizationModule* localization);
  engine::Task<> InitAsync() override;

  std::string GetPlayerName(const Moment& moment, PlayerRef player) const;
  std::string GetPlayerSkinName(const Moment& moment, PlayerRef player) const;  // a mesh
  std::string GetWeaponModelName(int weaponIndex) const;                        // a mesh
  const WeaponConcreteTier* weapon(int weaponIndex) const { return m_Weapons->GetWeapon(size_t(weaponIndex)); }

 private:
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  std::optional<WeaponTypeManager> m_Weapons;
};

}  // namespace QV::Game
