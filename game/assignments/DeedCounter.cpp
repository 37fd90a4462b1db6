/*
 * Turns events of the match, the menu and the simulation into deeds and passes them to the
 * AssignmentManager. Handlers for the first two are registered once, in InitAsync; those for the
 * simulation belong to one Session, so they are set up again whenever a game starts or is
 * reconnected. Many handlers pass their condition as the amount: true counts 1, and false reaches
 * Count as 0.
 */
#include "engine/core/ComponentClass.h"
#include "game/assignments/AssignmentManager.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/PlayerLegend.h"
#include "game/progression/AdsManager.h"
#include "lockstep/session/Session.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"

namespace QV::Meta {

// Hears what the player does, and counts it for his assignments.
class DeedCounter : public GameManager {
 public:
  NEEDS(m_Assignments)
  engine::Task<> InitAsync() override {
    hearMatch();
    hearMenu();
    hear<Events::GameStart>([this](auto&) { hearSession(); });
    hear<Events::GameReconnected>([this](auto&) { hearSession(); });  // the match goes on in a new Session
    co_return;
  }

 private:
  void count(Deed deed, int64_t amount = 1, std::string_view what = "") { m_Assignments->Count(deed, amount, what); }

  void hearMatch() {
    hear<Events::PlayerKilledByLocalEvent>([this](auto& kill) { count(Deed::KillPlayer, !kill.infoOnly); });
    hear<Events::KillSomethingByLocal>([this](auto& kill) {
      // Mercenaries are told by their entity type alone, while zombies need their parent data as
      // well; a zombie of a kind other than the two below counts for nothing.
      if (kill.entityType == EntityTypes::SimpleNPC) count(Deed::KillMercenary);
      if (kill.entityType != EntityTypes::Zombie) return;
      if (kill.killedEntityParentData == GREEN_ZOMBIE) count(Deed::KillZombie);
      if (kill.killedEntityParentData == RED_ZOMBIE) count(Deed::KillExplosiveZombie);
    });
    hear<Events::LocalPlayerDealDamage>([this](auto& hit) {
      // The cast gives null unless the damage came with the data of a player as its source, so
      // other damage isn't counted.
      if (dynamic_cast<const Events::KilledByPlayer*>(hit.damageSourceData.get())) count(Deed::DealDamage, hit.damage);
    });
    hear<Events::SomeoneDiedEvent>([this](auto& death) {
      if (death.killed.isLocal) m_Assignments->playerDied();
    });
  }

  void hearMenu() {
    hear<Events::HeroCardsGained>([this](auto& cards) {
      // The rarity's name goes along, so that an assignment can ask for cards of one rarity; the
      // amount is the number of cards, not 1.
      if (cards.hero) count(Deed::GainHeroCard, cards.count, nameOf(cards.hero->rarity()));
    });
    hear<Events::LootboxOpenedEvent>([this](auto& crate) {
      if (crate.rewards) count(Deed::OpenLootbox, crate.count);
    });
    hear<Events::UnlockableCrateUnlockSkipped>([this](auto&) { count(Deed::SpeedUpLootbox); });
    hear<Events::ShortenUnlockableCrateProgress>([this](auto&) { count(Deed::SpeedUpLootbox); });
    hear<Events::AdRewardEvent>([this](auto&) { count(Deed::WatchAd); });
  }

  // Counts only events of verified ticks: an event of a predicted tick may turn out not to have happened.
  void hearSession() {
    Session* game = Session::Default();
    if (!game) return;  // only in tests: they publish GameStart without a match
    const PlayerRef me(game->localSlot(0));
    auto& events = game->events;
    // Assigning the list replaces the subscriptions made for the previous Session. The handlers
    // copy `game` and `me`, as both are locals of this method. A revival counts if this player
    // brought back somebody else, not when he himself spawns.
    m_Heard = {events.subscribeVerified<EventUsedPlayerAbility>(
                   [=, this](auto& use, int32_t) { count(Deed::UseAbility, use.player == me); }),
               events.subscribeVerified<EventDashUsed>(
                   [=, this](auto& dash, int32_t) { count(Deed::Dash, dash.player == me); }),
               events.subscribeVerified<EventUseGadgetEvent>(
                   [=, this](auto& use, int32_t) { count(Deed::UseGadget, use.player == me, nameOf(use.gadget)); }),
               events.subscribeVerified<EventPlayerSpawnFinished>(
                   [=, this](auto& spawn, int32_t) { count(Deed::Revive, spawn.aliveBy == me && spawn.player != me); }),
               events.subscribeVerified<EventJumppadUsed>([=, this](auto& jump, int32_t) {
                 // The event names a character, not a player, so the owner is looked up in the
                 // verified frame; if the character is no longer there, the amount is 0.
                 const auto* jumper = game->verified().get<LiveData>(jump.character);
                 count(Deed::UseJumppad, jumper && jumper->myOwner == me);
               }),
               events.subscribeVerified<EventItemTaken>([=, this](auto& taken, int32_t) {
                 if (taken.byPlayer == me) take(taken.itemData);
               }),
               events.subscribeVerified<EventItemDisassembled>([=, this](auto& taken, int32_t) {
                 // Taking a gadget apart counts as taking it, but brings no TakeItem, unlike
                 // picking it up in take().
                 count(Deed::TakeGadget, taken.byPlayer == me && taken.itemData.gadget());
               })};
  }

  void take(const TakeableItemData& item) {
    // For coins the quality is the amount: a coin item of quality 5 counts as 5 coins.
    if (const CommonItemType* common = item.common(); common && *common == CommonItemType::Coin)
      count(Deed::TakeCoin, item.quality);
    const GadgetType* gadget = item.gadget();
    if (!gadget) return;
    // A gadget counts twice, once as any gadget and once under its own name.
    count(Deed::TakeGadget);
    count(Deed::TakeItem, 1, nameOf(*gadget));
  }

  static constexpr int GREEN_ZOMBIE = 0, RED_ZOMBIE = 1;  // kinds of zombies in content/Definitions/Npcs.json
  engine::Ref<AssignmentManager> m_Assignments;
  std::vector<EventSubscription> m_Heard;
};
COMPONENT(DeedCounter)

}  // namespace QV::Meta
