#include "simulation/model/RuntimeConfig.h"

#include "lockstep/state/WireForms.h"
#include "simulation/model/CoinModes.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"

std::vector<uint8_t> RuntimeConfig::ToByteArray(const RuntimeConfig& config) { return toBytes(config, MAX_BYTES); }

std::optional<RuntimeConfig> RuntimeConfig::FromByteArray(std::span<const uint8_t> data, std::string* error) {
  std::optional<RuntimeConfig> config(std::in_place);
  std::string failure = readFrom(data, [&](FrameSerializer& s) { serialize(*config, s); });
  if (!failure.empty()) config.reset();
  if (error) *error = std::move(failure);
  return config;
}

const ScavengeHuntEvent* RuntimeConfig::scavengeEvent() const {
  const ScavengeHuntEvent* last = nullptr;
  for (const IngameEvent& event : ingameEvents)
    if (auto* hunt = event.as<ScavengeHuntEvent>()) last = hunt;
  return last;
}

bool RuntimeConfig::CanCraft() const { return !isAboutCoins(gameType); }

bool RuntimeConfig::CanHook() const {
  return gameType == GameType::Deathmatch || gameType == GameType::TeamDeathmatch ||
         gameType == GameType::TeamDominance || gameType == GameType::Survival;
}

bool RuntimeConfig::CanAssists() const {
  return gameType == GameType::HeadHunter || gameType == GameType::Teambattle || gameType == GameType::Payload;
}

bool RuntimeConfig::CanRevive() const {
  if (gameType == GameType::TeamDeathmatch || gameType == GameType::Tutorial) return true;
  auto* rounds = modeData.as<TeamBattleModeData>();
  return rounds && rounds->allowRevive;
}

bool RuntimeConfig::AllowRespawn() const {
  if (gameType == GameType::TeamDominance || gameType == GameType::Payload) return true;
  auto* plunder = modeData.as<PlunderingGameModeConstants>();
  auto* hunt = modeData.as<HeadHunterModeData>();
  return (gameType == GameType::Plunder && plunder && plunder->reviveAllowed) ||
         (gameType == GameType::HeadHunter && hunt && hunt->reviveAllowed);
}

// A team that isn't full counts, too: in survival, a player may have fewer heroes than there are places.
int RuntimeConfig::GetTeamCount(const Frame& f) const {
  return modeData.teamSize ? (f.PlayerCount() + modeData.teamSize - 1) / modeData.teamSize : 0;
}

uint8_t RuntimeConfig::GetScrapsToCrafting(const Frame& f, PlayerRef player) const {
  int boost = 0;
  if (const TeamBoosts* boosts = f.GetTeamBoosts(player)) boost = boosts->craftingScrapsBoost;
  else if (player == owner::HERO_BOSS && heroBossData.playerAbility == PlayerAbility::WraithDrone)
    boost = heroBossData.passiveAbilityBoost.floor();
  return uint8_t(std::clamp(craftingScraps - boost, 0, 255));
}

void RuntimeConfig::SetRespawn(const Frame& f, PlayerHolder& holder, LiveData& liveData) const {
  bool allow = AllowRespawn();
  holder.modeData.visit([&](auto& mode) {
    if constexpr (requires { mode.respanwFrame; }) {
      mode.dieFrame = f.Number;
      if (allow) mode.respanwFrame = f.In(30);
    }
    if constexpr (requires { mode.respawnIn; }) {
      if (allow) mode.respawnIn = f.In(10);
    }
  });
  if (auto* survive = holder.modeData.get<SurviveSpecific>()) survive->dieFrame = f.Number;
  if (allow) liveData.DestroyTimer = -1;  // the body waits for its next life
}

int32_t RuntimeConfig::GetRespawnFrame(const PlayerHolder& holder) const { return holder.modeData.respawnFrame(); }

void RuntimeConfig::SetRoundTimers(Frame& f) const {
  f.Global().mapData.roundStartFrame = f.In(afterRoundInterval + betweenRoundInterval) + 1;
}

bool RuntimeConfig::IsCleanAllFrame(const Frame& f) const {
  return f.In(betweenRoundInterval) == f.Global().mapData.roundStartFrame;
}

Fixed RuntimeConfig::GetPrespawnInterval(const Frame& f) const {
  auto* tournament = f.Global().modeSpecific.get<TournamentSpecificData>();
  return gameType == GameType::Tournament && tournament && tournament->round > 1 ? Fixed() : prespawnInterval;
}

int32_t RuntimeConfig::spawnClock(const Frame& f, const PlayerHolder& holder) const {
  int32_t start = f.Global().mapData.roundStartFrame;
  if (AllowRespawn()) start = std::max(start, GetRespawnFrame(holder));
  return f.Number - start;
}

Fixed RuntimeConfig::ToPrespawnTime(const Frame& f, const PlayerHolder& holder) const {
  return GetPrespawnInterval(f) - f.DeltaTime() * spawnClock(f, holder);
}

Fixed RuntimeConfig::ToForceSpawn(const Frame& f, const PlayerHolder& holder) const {
  return ToPrespawnTime(f, holder) + spawnWaitInterval;
}

bool RuntimeConfig::IsForceSpawnFrame(const Frame& f, const PlayerHolder& holder) const {
  if (gameType == GameType::Tutorial2 && holder.bot) return false;
  return spawnClock(f, holder) == std::max(f.frames(GetPrespawnInterval(f) + spawnWaitInterval), 1);
}
