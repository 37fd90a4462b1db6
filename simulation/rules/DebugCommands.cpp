/*
 * Carries out one developer command on the running match. runDebugCommand binds the frame and the
 * player's holder into a Developer and visits the command variant, so the command's type selects
 * the run() that handles it. The handlers change the match directly or call the combat and spawn
 * systems, mostly around the player's character. Those that need a place read it through
 * position() and h(), which fall back to zero when there is no character to ask.
 */
#include "simulation/rules/DebugCommands.h"

#include "simulation/ai/ZombieOverhelmSpawner.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/rules/MainGameSystem.h"
#include "simulation/rules/PlunderSystem.h"
#include "simulation/rules/TakeableItemSpawnSystem.h"

namespace {
// Leaves the setting as it is if no member of the enum has this number.
template <class E> void choose(E& setting, uint8_t number) {
  // Relies on members numbered from 0 without gaps: with three members, 2 is taken and 3 is
  // ignored.
  if (number < memberCount<E>()) setting = E(number);
}

struct Developer {
  Frame& f;
  PlayerHolder& holder;
  // Read from holder when the Developer is made. Members are initialised in the order of their
  // declaration, so this one must stay below holder.
  EntityRef character = holder.character;

  Vec2 position() const { return f.has<Transform2D>(character) ? f.need<Transform2D>(character).Position : Vec2(); }
  Fixed h() const {
    return f.has<TransformVertical>(character) ? f.need<TransformVertical>(character).Position : Fixed();
  }

  // The damage covers hp and kevlar together, so armour can't save the victim: 80 hp and 50 kevlar
  // make 130. A victim that is already dead, or lacks a place or a height, is left alone.
  void kill(EntityRef victim, PlayerRef source) const {
    const LiveData* live = f.get<LiveData>(victim);
    const Transform2D* transform = f.get<Transform2D>(victim);
    const TransformVertical* vertical = f.get<TransformVertical>(victim);
    if (!live || !live->hp || !transform || !vertical) return;
    DamageDealer::DealDamage(f, {.damage = uint16_t(live->hp + live->kevlar),
                                 .position = transform->Position,
                                 .h = vertical->Position,
                                 .force = Vec2::up(),
                                 .target = victim,
                                 .source = source,
                                 .particle = ParticleType::landExplosionMedium,
                                 .type = DamageType::DEBUG,
                                 .sound = DamageSound::Other});
  }

  // Team mates die too; just the player's own character is spared.
  void run(const DebugKillAllCommand&) const {
    for (auto [victim, data, live] : f.each<PlayerCharacter, LiveData>())
      if (live.myOwner != holder.player) kill(victim, owner::OFF_AREA);
  }
  // me() takes precedence over sameTeam(). Otherwise one character dies: the first living one in
  // iteration order that is on the wanted side and isn't the player's own.
  void run(const DebugKillSomeone& command) const {
    if (command.by() != holder.player) return;
    if (command.me()) return kill(character, command.by());
    for (auto [victim, data, live] : f.each<PlayerCharacter, LiveData>())
      if (live.hp && live.myOwner != holder.player &&
          CompareHelpers::IsInSameTeam(f, live.myOwner, holder.player) == command.sameTeam())
        return kill(victim, command.by());
  }
  // Both branches flip a flag, so sending the command again undoes it.
  void run(const DebugToggleImmortalityCommand& command) const {
    if (command.all) f.Global().debugSettings.toggle(DebugSettings::IMMORTALITY);
    else holder.debugFlags ^= 1;
  }
  void run(const DebugNoShootSwitch&) const { f.Global().debugSettings.toggle(DebugSettings::NO_SHOOT); }
  void run(const DebugZombieOverhelmCommand&) const { ZombieOverhelmSpawner::Start(f, character); }
  void run(const DebugCommandResetMap&) const { MainGameSystem::ResetMap(f); }
  void run(const DebugCommandOutOfTime&) const {
    if (f.Global().modeSpecific.is<Tutorial2Data>()) return;  // the second tutorial's steps depend on its endFrame
    f.Global().modeSpecific.visit([this](auto& mode) {
      // Modes whose data has no endFrame are skipped at compile time.
      if constexpr (requires { mode.endFrame; }) mode.endFrame = f.Number + 2;
    });
  }

  void run(const DebugCommandSpawnVehicle&) const { VehicleSystem::SpawnVehicle(f, position() + Vec2{0, 3}, 0); }
  void run(const DebugCommandSetVehicleRotation& command) const {
    choose(f.Global().debugSettings.vehicleRotationType, command.vehicleRotation);
  }

  void run(const DebugSpawnItemCommand& command) const {
    // Stands in when the mode's data isn't that of Plunder, so that coins can be dropped in other
    // modes too.
    static const PlunderingGameModeConstants plain;
    auto* plunder = f.Config().modeData.as<PlunderingGameModeConstants>();
    if (ItemType(command.itemType) == ItemType::CommonItem &&
        CommonItemType(command.itemCode) == CommonItemType::Coin) {
      const Transform2D* transform = f.get<Transform2D>(character);
      // A count of 500 drops 100 coins, and a negative one drops none.
      int coins = std::clamp(command.cnt, 0, 100);
      return PlunderSystem::DropCoins(f, plunder ? *plunder : plain, f.RNG(), position(), h(),
                                      transform ? transform->Up() : Vec2::up(), coins);
    }
    TakeableItemSpawnSystem::DebugSpawnItem(f, position() - randomDirection() * 2, h(), ItemType(command.itemType),
                                            command.itemCode);
  }
  // The bullet starts two units back along its own direction and so flies at the character: with
  // direction (0, 1) and a character at (5, 5), it starts at (5, 3).
  void run(const DebugShootMeCommand&) const {
    Vec2 direction = randomDirection();
    ShootingSystem::Shoot(f, {.damage = 250,
                              .position = position() - direction * 2,
                              .h = h() + 1,
                              .direction = direction,
                              .speed = assetOf<WeaponDefinition>(f).GetWeaponAttack(0).bulletSpeed,
                              .liveTime = 2,
                              .weapon = WeaponType::AssaultRifle,
                              .weaponSpecific = 0});
  }
  void run(const DebugSwitchAutoshootCommand& command) const {
    if (AimData* aim = f.get<AimData>(character)) choose(aim->shootingMethod, command.newShootingType);
  }

  void run(const DebugDealContinuousDamageToMe& command) const {
    if (!f.exists(character)) return;
    // The command counts in seconds. Clamping comes before the multiplication, so a huge number
    // can't overflow it: at 60 frames a second, 10 gives 600 frames and 9999 gives 36000.
    int32_t duration = std::clamp(command.duration, 0, 600) * f.updateRate();
    if (command.damageType == DamageType::Bleeding) Bleeding::AddBleeding(f, character, 1, duration, owner::WORLD, 67);
    else
      ContinuousDamage::AddContinuousDamage(f, character, command.damageType, 1, duration, f.updateRate(), {},
                                            owner::WORLD, 30);
  }
  // Without the component, it is added with an end three frames away. If it is there already, its
  // end moves a full durationFrames ahead of now.
  void run(const DebugStartUndying&) const {
    if (!f.exists(character)) return;
    if (Undying* undying = f.get<Undying>(character)) undying->endFrame = f.Number + undying->durationFrames;
    else f.add<Undying>(character, {.durationFrames = 3000, .rechargeFrames = 10, .endFrame = f.Number + 3});
  }

  template <class Other> void run(const Other&) const {}  // other systems read the other commands

 private:
  // Each call advances the match's own generator, so an added or dropped call changes the random
  // numbers drawn after it.
  Vec2 randomDirection() const { return rotate(Vec2::up(), f.RNG().nextFixed(Fixed(0), fixed::TWO_PI)); }
};
}  // namespace

// A run() that takes exactly the command's type is preferred to the template, so a new command
// needs no more than its own overload here.
void runDebugCommand(Frame& f, PlayerHolder& holder, const Command& command) {
  Developer developer{f, holder};
  std::visit([&](const auto& known) { developer.run(known); }, command);
}
