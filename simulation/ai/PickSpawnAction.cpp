// A bot that waits to spawn: it chooses its place some time before the spawn opens and asks for it some time after.
// botReactionTimer is its countdown, validMainTarget says that it is ready.

#include "simulation/ai/Bot.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/rules/GameMapData.h"

namespace {
constexpr Fixed TRY_AGAIN = Fixed::fromRaw(655);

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
    if (isOpen) bot.mind.validMainTarget = true;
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
    if (map.IsInsideOffmapPart(place)) return false;
    bot.holder.spawnPosition = place;
    return true;
  }
};
}  // namespace

void addBotSpawning(Leaves& leaves) { addBotLeaf<PickSpawnAction>(leaves, "PickSpawnAction"); }
