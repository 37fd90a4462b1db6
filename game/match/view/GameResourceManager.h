#pragma once
// What views and signs ask about players and their things: names, looks, weapons.

#include <map>
#include <optional>

#include "engine/world/Mesh.h"
#include "framework/device/SoundsManager.h"
#include "framework/presets/ScavengeHuntTheme.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/heroes/roster/LegendLink.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/builders/MatchCast.h"
#include "game/match/hub/Moment.h"

struct TakeableItemData;
namespace QV {
class IGameFlow;
class IMatchRoom;
class SkinLoader;
}  // namespace QV

namespace QV::Game {

class GamePool;
class MatchRunner;
class PlayerCamera;

class GameResourceManager : public Corvane::Core::GameManager {
 public:
  NEEDS(m_Tables, m_Localization, m_SoundsManager, m_PlayerCamera, m_GameFlow, m_SkinLoader, m_Pool)
  void Construct(MatchRunner& runner, IMatchRoom* room);
  engine::Task<> InitAsync() override;

  std::string Localize(const char* id) const { return m_Localization ? m_Localization->Localize(id) : id; }
  std::string GetPlayerName(const Moment& moment, PlayerRef player) const;
  std::string GetPlayerSkinName(const Moment& moment, PlayerRef player) const;  // a mesh: "Zoe.1"
  std::string GetSkinName(const Meta::LegendLink& hero) const;                  // a mesh
  std::string GetHeroName(const Moment& moment, PlayerRef player) const;        // as texts and tables know him: "Zoe"
  // Each member of one's party has a colour of his own. `useNonEnemy`: in modes where players can't fight each other,
  // nobody has the colour of enemies.
  engine::Color GetTeamPlayerColor(bool isAlly, const Moment& moment, PlayerRef player, bool useNonEnemy = false) const;
  // The colour of the team that holds an area. `place`: the area's index, in modes where teams fight for areas.
  engine::Color GetPlaceColor(const Moment& moment, size_t place) const;
  std::string GetWeaponModelName(int weaponIndex) const;          // a mesh
  std::string GetDropPodName(const RuntimePlayer* player) const;  // a mesh
  std::string GetTrailName(const RuntimePlayer* player) const;    // an effect
  // Only what is near enough to the camera is heard. A name that no sound has is silent.
  void PlaySound(engine::Vector3 position, std::string_view name, float loudness = 1) const;
  void PlaySoundForWeapon(engine::Vector3 position, int weaponIndex, float loudness) const;

  // The parts of a car's health below which it smokes (first) and burns (second).
  std::pair<float, float> vehicleFireLimits() const { return m_VehicleFireLimits; }
  float lowHealthThreshold() const { return m_LowHealthThreshold; }  // as a part of the full health
  // How many times a weapon's usual damage a hit must do to be shown as critical (first) or super-critical (second).
  std::pair<float, float> critRatios() const { return m_CritRatios; }
  bool hasBadges(bool isZombie) const { return isZombie ? m_HasZombieBadges : m_HasMercenaryBadges; }

  bool activeHotw() const { return m_ActiveHotw; }  // there is a hero of the week
  bool activeSh() const { return m_ActiveSh; }      // there is a scavenger hunt
  const DataPresets::ScavengeHuntTheme& huntTheme() const { return *m_HuntTheme; }
  bool isHidden(const TakeableItemData& item) const;  // a token of an event that doesn't run now

  MatchCast cast;  // the kinds of NPCs and bots in the match; empty unless SimGameControl has begun it

  struct NpcLook {
    std::string skinName;  // a mesh
    float mainScale = 1;
    std::string name;  // id of the text that names its kind
  };
  const NpcLook& GetNPCSetting(int skin) const { return m_Mercenaries.at(size_t(skin)); }
  const NpcLook& GetZombieSettings(int skin) const { return m_Zombies.at(size_t(skin)); }
  float rangeMaxFromAllWeapons() const { return m_LongestRange; }
  const WeaponConcreteTier* weapon(int weaponIndex) const { return m_Weapons->GetWeapon(size_t(weaponIndex)); }

 private:
  static constexpr float SOUND_LIMIT = 55;  // units
  void readNpcs();
  bool isLookThere(const std::string& mesh) const;
  void prepareLooks(const Moment& moment);
  engine::Task<> warmUp();
  engine::Task<> warmUpBodies();
  engine::OptionalRef<Corvane::Core::SoundsManager> m_SoundsManager;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  engine::OptionalRef<Corvane::Core::LocalizationModule> m_Localization;
  engine::OptionalRef<IGameFlow> m_GameFlow;
  engine::OptionalRef<GamePool> m_Pool;
  std::vector<std::shared_ptr<engine::Mesh>> m_Bodies;  // kept while the match lasts
  std::optional<WeaponCatalogue> m_Weapons;
  std::vector<NpcLook> m_Mercenaries, m_Zombies;  // by skin
  std::pair<float, float> m_CritRatios{1.5f, 2.f}, m_VehicleFireLimits;
  const DataPresets::ScavengeHuntTheme* m_HuntTheme = nullptr;
  float m_LowHealthThreshold = 0.3f, m_LongestRange = 0;
  bool m_HasMercenaryBadges = true, m_HasZombieBadges = true, m_ActiveHotw = false, m_ActiveSh = false;
  engine::OptionalRef<SkinLoader> m_SkinLoader;
  int m_KnownPlayers = 0;  // how many players' looks are known, and so prepared
};

}  // namespace QV::Game
