/*
 * Gives the leaves of a bot's graph their view of the bot, and answers common questions about its
 * character. look() builds the views and keeps them in a slot per bot on the frame, so that the
 * leaves that follow can reuse them. The views hold references into components, and so are
 * replaced when the bot's or its character's components change.
 */
#include "simulation/ai/Bot.h"

#include "simulation/ai/BehaviourFiles.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/FixedAsset.h"

static std::optional<BotOnField> onField(const Bot& bot) {
  auto* hero = bot.get<PlayerCharacter>();
  auto* transform = bot.get<Transform2D>();
  auto* vertical = bot.get<TransformVertical>();
  auto* live = bot.get<LiveData>();
  auto* aim = bot.get<AimData>();
  auto* manager = bot.get<PlayerAbilityManager>();
  auto* random = bot.get<RandomGenerator>();
  // Weapon is required too, though not stored, because attack() relies on it.
  if (!hero || !transform || !vertical || !live || !aim || !manager || !random || !bot.get<Weapon>()) return {};
  return BotOnField{bot, *hero, *transform, *vertical, *live, *aim, *manager, random->RNG};
}

BotsAtWork::Known& BotsAtWork::look(Frame& f, EntityRef entity) {
  if (!f.m_BotsAtWork) f.m_BotsAtWork = std::make_shared<BotsAtWork>();
  // Entities 5 and 37 share slot 5. The comparison of entities below notices this, and the slot is
  // filled anew for the one asked about.
  Known& known = f.m_BotsAtWork->m_Known[size_t(entity.index) % 32];
  f.m_BotsAtWork->m_Latest = &known;
  known.changes = f.entities.changes();
  auto countOwn = [&f, &known]() -> std::array<uint64_t, 2> {
    return {f.entities.changesOf(known.entity), f.exists(known.character) ? f.entities.changesOf(known.character) : 0};
  };
  // The counts come last, since countOwn() reads the entity and character stored in the slot: they
  // mean something only once both are known to match.
  if (known.bot && known.entity == entity && known.character == known.bot->character() &&
      known.ownChanges == countOwn())
    return known;
  known.bot.reset();
  known.onField.reset();
  PlayerBot* mind = f.get<PlayerBot>(entity);
  if (!mind) return known;
  // The views have reference members and can't be assigned, so they are reset and constructed in
  // place.
  known.bot.emplace(
      Bot{f, *mind, f.Global().playerHolders[mind->holder], assetOf<BotDifficulties>(f)[mind->difficulty]});
  if (std::optional<BotOnField> found = ::onField(*known.bot)) known.onField.emplace(*found);
  known.entity = entity;
  known.character = known.bot->character();
  // Must follow the two lines above, or it would count the changes of the slot's former bot.
  known.ownChanges = countOwn();
  return known;
}

const GameMapData& BotOnField::map() const { return mapData(f); }

// The weapon is looked up on each call, so a change of weaponIndex takes effect at once.
const WeaponAttack& BotOnField::attack() const {
  return assetOf<WeaponDefinition>(f).GetWeaponAttack(f.need<Weapon>(holder.character).weaponIndex);
}

bool BotOnField::isShooting() const {
  const Shooter* shooter = get<Shooter>();
  return shooter && shooter->shooting();
}

bool BotOnField::hasFreeGadgetSlot() const {
  return std::any_of(manager.takenGadgets.begin(), manager.takenGadgets.end(),
                     [](const auto& slot) { return slot.gadgetType == GadgetType::NOABILITY; });
}

bool BotOnField::isEnemy(PlayerRef owner) const { return CompareHelpers::IsShootableEnemy(f, live.myOwner, owner); }
bool BotOnField::isFriend(PlayerRef owner) const { return CompareHelpers::IsInSameTeam(f, live.myOwner, owner); }

const Vec2* BotOnField::positionOf(EntityRef entity) const {
  const Transform2D* place = f.get<Transform2D>(entity);
  return place ? &place->Position : nullptr;
}

// Each call takes off a frame's time, so a routine should ask once per frame. The answer stays
// true until a new time is set.
bool BotOnField::isDue() {
  mind.botReactionTimer -= f.DeltaTime();
  return mind.botReactionTimer <= 0;
}

void BotOnField::actAgain() {
  if (mind.validMainTarget) actAgainIn(0.25_fp, 1);
  else actAgainIn(Fixed::fromRaw(3275), 0.1_fp);
}

void addBotLeaves(Leaves& leaves) {
  addBotDecisions(leaves);
  addBotResets(leaves);
  addBotFollowPath(leaves);
  addBotShooting(leaves);
  addBotSpawning(leaves);
  addBotRoaming(leaves);
  addBotFighting(leaves);
  addCloseCombat(leaves);
  addEasyPrey(leaves);
  addShieldReactions(leaves);
  addDominanceRoutine(leaves);
  addVehicleRide(leaves);
  addInterestItems(leaves);
  addPayloadMech(leaves);
  addBotOwners(leaves);
  addTutorialBots(leaves);
}
