/*
 * Counts, for each dead player who may be revived, the frames in which a living team mate stands
 * where he fell, and puts him back on the field when there are enough. The count lives in the
 * modeData of the fallen, not with the mate, so one mate may take over from another without loss.
 * DoRevive builds the character, corrects its state and only then tells the other systems.
 */
#include "simulation/rules/ReviveSystem.h"

#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/rules/CreateHelpers.h"

namespace {
// Moves spawnFrame into the past, so the revived character counts as having spawned 70 frames
// earlier.
constexpr int32_t LANDING_FRAMES_SAVED = 70;

bool standsAt(const Frame& f, const PlayerHolder& mate, const PlayerHolder& fallen) {
  const Transform2D* transform = f.get<Transform2D>(mate.character);
  const TransformVertical* vertical = f.get<TransformVertical>(mate.character);
  // The distance is squared, so the mate must be within about 1.4. In height it is enough that his
  // body overlaps one of the same height standing at dieH.
  return mate.state == PlayerState::Live && mate.team == fallen.team && transform && vertical &&
         sqrDistance(transform->Position, fallen.diePosition) < 2 &&
         vertical->Position < vertical->Height + fallen.dieH && vertical->Top() > fallen.dieH;
}
}  // namespace

void ReviveSystem::OnInit(Frame& f) {
  // Where the config allows no reviving, the system switches itself off.
  if (!f.Config().CanRevive()) f.SystemDisable<ReviveSystem>();
}

void ReviveSystem::Update(Frame& f) {
  for (PlayerHolder& fallen : f.players()) {
    if (fallen.state != PlayerState::Dead || !fallen.modeData.CanRevive(f)) continue;
    auto players = f.players();
    auto mate = std::find_if(players.begin(), players.end(),
                             [&](const PlayerHolder& other) { return standsAt(f, other, fallen); });
    if (mate == players.end()) {
      // One frame without a mate loses all progress.
      fallen.modeData.setReviveFrames(0);
    } else {
      fallen.modeData.AddReviveFrame();
      // reviveTime is turned into frames: 3 at 30 updates a second would need 30 * 3 = 90 frames.
      if (fallen.modeData.reviveFrames() >= f.Config().reviveTime * f.updateRate()) DoRevive(f, fallen, mate->player);
    }
    if (f.GetPlayerCommand<DebugRevive>(fallen.player)) DoRevive(f, fallen, owner::ZOMBIES);
  }
}

// A revived player is on the field at once, with a part of his health. He heals by himself only after the same wait as
// if he had just been hurt.
void ReviveSystem::DoRevive(Frame& f, PlayerHolder& holder, PlayerRef who) {
  const RuntimePlayer* player = f.GetPlayerOrBotData(holder);
  EntityRef entity = player ? CreateHelpers::CreateCharacter(f, holder, holder.diePosition, *player) : EntityRef{};
  // Without player data or a new character nothing has been changed on the holder here, and no
  // signal goes out.
  if (!entity) return;
  f.need<TransformVertical>(entity).Position = holder.dieH;
  f.need<PlayerCharacter>(entity).spawnFrame -= LANDING_FRAMES_SAVED;
  LiveData& live = f.need<LiveData>(entity);
  // The division drops the fraction: 30 percent of 155 gives 46.
  live.hp = uint16_t(f.Config().playerRevivedHpPercent * live.maxHP / 100);
  live.kevlar = 0;
  if (AutoHeal* heal = f.get<AutoHeal>(entity)) heal->lastDamageFrame = f.Number;
  CreateHelpers::AddBodyAndColliderToCharacter(f, entity);
  f.signal(&ISignalOnPlayerCharacterRevived::OnPlayerCharacterRevived, entity, &live, who);
  f.raise(EventPlayerSpawnFinished{entity, holder.player, who});
}
