#include "simulation/ai/Bot.h"

#include "simulation/ai/Behaviour.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/FixedAsset.h"

std::optional<Bot> Bot::Of(Frame& f, EntityRef entity) {
  PlayerBot* mind = f.get<PlayerBot>(entity);
  if (!mind) return {};
  return Bot{f, *mind, f.Global().playerHolders[mind->holder], assetOf<BotDifficulties>(f)[mind->difficulty]};
}

const BotPreset& Bot::preset() const {
  static const BotPreset plain;
  return mind.holder < f.Config().bots.size() ? f.Config().bots[mind.holder] : plain;
}

// A bot runs a score of leaves in a row, and each asks for the same. As long as nobody gains or loses a component, all
// of them stay where they are.
struct BotAtWork {
  EntityRef entity, character;
  uint64_t changes = 0;
  std::optional<BotOnField> bot;
};

std::optional<BotOnField> BotOnField::Of(Frame& f, EntityRef entity) {
  if (!f.m_BotAtWork) f.m_BotAtWork = std::make_shared<BotAtWork>();
  BotAtWork& last = *f.m_BotAtWork;
  const uint64_t changes = f.entities.changes();
  if (last.entity != entity || last.changes != changes || !last.bot || last.bot->character() != last.character) {
    last.bot.reset();
    if (std::optional<BotOnField> found = find(f, entity)) last.bot.emplace(*found);
    last.entity = entity;
    last.changes = changes;
    last.character = last.bot ? last.bot->character() : EntityRef();
  }
  return last.bot;
}

std::optional<BotOnField> BotOnField::find(Frame& f, EntityRef entity) {
  std::optional<Bot> bot = Bot::Of(f, entity);
  if (!bot) return {};
  auto* hero = bot->get<PlayerCharacter>();
  auto* transform = bot->get<Transform2D>();
  auto* vertical = bot->get<TransformVertical>();
  auto* live = bot->get<LiveData>();
  auto* aim = bot->get<AimData>();
  auto* manager = bot->get<PlayerAbilityManager>();
  auto* random = bot->get<RandomGenerator>();
  if (!hero || !transform || !vertical || !live || !aim || !manager || !random || !bot->get<Weapon>()) return {};
  return BotOnField{*bot, *hero, *transform, *vertical, *live, *aim, *manager, random->RNG};
}

const GameMapData& BotOnField::map() const { return mapData(f); }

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
