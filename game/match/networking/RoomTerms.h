#pragma once
// What the players of a battle have agreed on, so that each of them makes the same match out of it. Without a room, the
// player's own values count.

#include "framework/content/tables/ConstantTables.h"
#include "framework/realtime/RealtimeClient.h"
#include "game/flow/events/IGameFlow.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/builders/HeroBossDef.h"

enum class BattleEffect : uint8_t;

namespace Corvane::Core {
class TablesModule;
}
namespace QV::Meta {
class CustomizationsManager;
class HeroOfTheWeekManager;
class LegendsManager;
class ModeSlotsManager;
class PlayerCustomizationInventory;
class PlayerManager;
class ScavengerHuntManager;
class SeasonManager;
}  // namespace QV::Meta

namespace QV::Networking {
class RealtimeConnection;

// The services that know what a battle is made from.
struct MatchServices {
  engine::Ref<IGameFlow> gameFlow;
  engine::Ref<Meta::PlayerManager> playerManager;
  engine::Ref<Meta::LegendsManager> heroes;
  engine::Ref<Meta::ModeSlotsManager> modes;
  engine::Ref<Meta::SeasonManager> season;
  engine::Ref<Meta::CustomizationsManager> looks;
  engine::Ref<Meta::PlayerCustomizationInventory> inventory;
  engine::Ref<Corvane::Core::TablesModule> tables;
  // `week` and `hunt` are null if the program runs without these services.
  engine::Ref<Meta::HeroOfTheWeekManager> week;
  engine::Ref<Meta::ScavengerHuntManager> hunt;
};

class RoomTerms {
 public:
  using Properties = Corvane::Core::Properties;
  RoomTerms(const RealtimeConnection& connection, const MatchServices& services, RandomSession& random)
      : m_Connection(connection), m_Services(services), m_Random(random) {}
  void Begin(const GameModeSetting& mode, bool isReconnect);
  void applyRoom(const Properties& room);

  // ---- What the player brings
  int heroLevelForMatchmaking() const;
  int mmDifficulty(const GameModeSetting& mode) const;
  int playedBattles() const;
  int constant(MatchmakingConstants::Ids id) const;
  int GetSpecialLimitCode(int playedBattles) const;
  Properties CreateGameProperties(const GameModeSetting& mode) const;
  Properties fingerprints() const;  // program version and tables' checksum: only players with the same ones can meet
  std::string version() const;      // the fingerprints as one text

  // ---- What changes the battle
  void GenerateEffects(const GameModeSetting& mode);
  void clearEffects() { m_BattleEffects = {}; }
  BattleEffect battleEffect1() const { return m_BattleEffects.first; }
  BattleEffect battleEffect2() const { return m_BattleEffects.second; }
  // How difficult a battle's random effects may be for a player with so many battles; 0: the battle has no effects.
  int GetBattleModifierCode(int playedBattles) const;
  int modifiersDifficulty() const;  // how difficult the effects of this battle may be, as its players have agreed
  int mapVariant() const { return m_MapVariant; }
  HeroBossDef GetHeroBossHero(bool forceDefault) const;
  bool activeHotw() const;
  bool activeSh() const;
  std::string huntTheme() const;

  // ---- How strong the players of the battle are, and so their bots and zombies
  int roomMatchmakingDifficulty() const;
  int GetRoomHeroLevel() const;
  int GetPlayedBattlesForCurrentGame() const;
  int maxBoosterTier() const;  // the highest tier of boosters that bots may have
  AttachmentSlotsData GetBotWeaponAttachmentLimits() const;
  bool passBotPickHeroLimit() const;  // bots may play all heroes
  bool UseFriendlyBoost() const;

  // ---- Which battle it is, and where the player stands in it
  std::string GetBattleId();  // that of the room, or a new one
  std::string GenerateBatlleId();
  uint8_t GetTeamForPlayer() const;         // 255: everybody plays for himself
  uint8_t GetInTeamIndexForPlayer() const;  // his seat in that team

 private:
  template <class T> std::optional<T> agreed(const std::string& key) const;
  std::string configFingerprint() const;

  const RealtimeConnection& m_Connection;
  const MatchServices m_Services;
  RandomSession& m_Random;
  std::pair<BattleEffect, BattleEffect> m_BattleEffects;
  int m_MapVariant = 0;
};

}  // namespace QV::Networking
