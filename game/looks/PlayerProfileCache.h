#pragma once
// The profiles of players, as windows show them. If a profile isn't here yet, or is older than five minutes,
// GetPlayerProfile returns null and requests it:
//
//   m_Profiles->Loaded.add(this, [this](const std::string& id) { if (id == m_Shown) Initialize(); });
//   if (auto* profile = m_Profiles->GetPlayerProfile(m_Shown)) show(*profile);

#include "framework/modules/Scene.h"
#include "game/looks/PlayerProfile.h"

namespace Corvane::Core {
class LocalizationModule;
class ServerModule;
}  // namespace Corvane::Core

namespace QV::Meta {
using namespace Corvane::Core;

class BoostersManager;
struct IVip;
class LegendsManager;
class PlayerCustomizationInventory;
class PlayerLegend;
class PlayerManager;
class TrophyManager;
class WeaponAttachmentsManager;

// The player's own clan, as his profile shows it.
struct IOwnClan {
  virtual ~IOwnClan() = default;
  virtual JsonPart ownClan() const = 0;  // none: he is in no clan
  virtual int ownClanRole() const = 0;
  virtual int64_t ownClanPoints() const = 0;  // that he won in the clan's present war
};

class PlayerProfileCache : public GameManager {
 public:
  static constexpr double PROFILE_VALID_TIME = 300;  // seconds
  NEEDS(m_ServerModule, m_Localization, m_PlayerManager, m_LegendsManager, m_BoostersManager, m_TrophyManager,
        m_PlayerCustomizationInventory, m_WeaponAttachmentsManager, m_Vip, m_Clan)

  engine::Event<const std::string&> Loaded;  // the profile of the player with this id has come
  engine::Event<const std::string&> Failed;  // the server has no profile of this player, or did not answer
  const PlayerProfileData* GetPlayerProfile(const std::string& playerId, bool forceReload = false);
  bool IsCached(const std::string& playerId) const;
  // Stores a profile that came by another request, such as that for the list of a clan's members.
  void UpdatePlayerProfile(PlayerProfileData profile);
  void ClearClanPoints();

 private:
  bool isOwn(const std::string& playerId) const;
  const PlayerProfileData* fresh(const std::string& playerId) const;
  engine::Task<> load(std::string playerId);
  void updateOwn();
  void updateOwnHero(PlayerLegend& hero);

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<BoostersManager> m_BoostersManager;
  engine::Ref<TrophyManager> m_TrophyManager;
  engine::Ref<PlayerCustomizationInventory> m_PlayerCustomizationInventory;
  engine::Ref<WeaponAttachmentsManager> m_WeaponAttachmentsManager;

  engine::OptionalRef<IVip> m_Vip;
  engine::OptionalRef<IOwnClan> m_Clan;

  std::map<std::string, PlayerProfileData> m_Cache;
  PlayerProfileData m_LocalPlayerData;
};

}  // namespace QV::Meta
