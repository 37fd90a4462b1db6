// When and where bots spawn, at first and after they died.

#include "simulation/ai/Bot.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr Fixed TRY_AGAIN = 0.01_fp;

// Human players come back when they press a button. A dead bot waits for a random time instead.
struct PlunderSetRespawnAction {
  Fixed minTime, maxTime;  // seconds
  FIELDS(minTime, maxTime)

  void Update(Bot& bot) const {
    if (!bot.f.Config().AllowRespawn()) return;
    RandomGenerator* own = bot.get<RandomGenerator>();
    RandomSession& rng = own ? own->RNG : bot.f.RNG();
    ModeSpecificPlayerData& mode = bot.holder.modeData;
    auto comesBackWithin = [&](Fixed longest) { return bot.f.In(rng.nextFixed(minTime, longest)); };
    if (auto* plunder = mode.get<PlunderSpecific>()) plunder->respanwFrame = comesBackWithin(maxTime);
    if (auto* hunt = mode.get<TeamHeadHunerSpecific>()) hunt->respanwFrame = comesBackWithin(maxTime);
    if (auto* payload = mode.get<PaloadSpecific>())
      payload->respanwFrame = comesBackWithin(isPushedBack(bot) ? maxTime * 0.75_fp : maxTime);
  }

 private:
  static bool isPushedBack(const Bot& bot) {
    const PayloadGame* game = bot.f.Global().modeSpecific.get<PayloadGame>();
    const Payload* mech = game ? bot.f.get<Payload>(game->mechRef) : nullptr;
    return mech && mech->side != bot.holder.team;
  }
};

// Before spawning is allowed, a bot chooses its place. Once spawning is allowed, the bot asks to spawn.
// botReactionTimer counts down to each of these moments.
struct PickSpawnAction {
  void Update(Bot& bot) const {
    if (bot.holder.state != PlayerState::NotSpawned) return;
    const RuntimeConfig& config = bot.f.Config();
    Fixed& timer = bot.mind.botReactionTimer;
    bool isOpen = config.ToPrespawnTime(bot.f, bot.holder) <= 0;
    if (isOpen && timer <= 0 && !bot.mind.validMainTarget) {
      Fixed latest = config.ToForceSpawn(bot.f, bot.holder) - 0.5_fp;
      if (latest > 1) timer = bot.f.RNG().nextFixed(0.5_fp, latest);
    }
    if (timer <= 0) return;
    timer -= bot.f.DeltaTime();
    if (timer > 0) return;
    if (isOpen) bot.mind.validMainTarget = true;  // until a bot spawns, this flag says whether it wants to spawn
    else if (!choosePlace(bot)) timer = TRY_AGAIN;
  }

 private:
  static bool choosePlace(Bot& bot) {
    Frame& f = bot.f;
    const GameMapData& map = mapData(f);
    if (bot.holder.spawnAreaIndex < map.playerSpawnAreasByTeam.size()) {
      bot.holder.spawnPosition = map.GetRandomPointForPlayer(f, bot.holder.spawnAreaIndex, &f.Global().mapData);
      return true;
    }
    Vec2 place;
    if (map.weaponSpawnPoints.empty()) {
      place = map.mapAreaDefinition.GetRandomPointInside(f.RNG());
    } else {
      const Spawnpoint& spawn =
          map.weaponSpawnPoints[size_t(f.RNG().nextInt(0, int32_t(map.weaponSpawnPoints.size())))];
      if (map.IsInsideOffmapPart(spawn.center)) return false;
      Fixed x = f.RNG().nextFixed(-spawn.size.x - 6, spawn.size.x + 6),
            y = f.RNG().nextFixed(-spawn.size.y - 6, spawn.size.y + 6);
      place = map.mapAreaDefinition.ClamToInside(spawn.center + rotate({x, y}, spawn.rotation));
    }
    if (!map.isOpenToSky(place)) return false;
    bot.holder.spawnPosition = place;
    return true;
  }
};
}  // namespace

void addBotSpawning(Leaves& leaves) {
  addBotLeaf<PlunderSetRespawnAction>(leaves, "PlunderSetRespawnAction");
  addBotLeaf<PickSpawnAction>(leaves, "PickSpawnAction");
}
