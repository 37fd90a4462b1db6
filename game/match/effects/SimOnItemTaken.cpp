// Effects of items that are taken, and of abilities that hit the ground.

#include "game/match/effects/EventControledSpawning.h"
#include "game/match/entities/FlyItemInto.h"
#include "game/match/entities/ItemToTake.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/AbilityComponents.h"

using namespace engine;

namespace QV::Game {

// Answers two events of a match, an item that is taken and an ability that strikes, with
// particles, sounds, text and camera shake. Both handlers first turn the event's position into a
// place in the world and leave when that is out of view. For an item, its kind picks the sound's
// name, to which the handler adds the taker's side, and the text appears just for the local or
// spectated player. A hammer blow starts a routine that goes on after its handler has returned.
static std::string soundOf(const GameResourceManager& resources, const Moment& moment, const TakeableItemData& item) {
  // Tokens sound like scrap, as does every common item that isn't a coin. A pack of coins has no
  // type of its own here: its mesh tells it from a single coin.
  if (const auto* common = item.common())
    return *common != CommonItemType::Coin                 ? "TakeScrap"
           : meshOf(resources, moment, item) == "coinPack" ? "TakeCoinPack"
                                                           : "TakeCoin";
  if (!item.gadget()) return "";
  return *item.gadget() == GadgetType::Medkit   ? "TakeMedkit"
         : *item.gadget() == GadgetType::Kevlar ? "TakeKevlar"
                                                : "TakeGadget";
}

// The text for an item that was taken: "+3 🪙", or the item's name.
std::string EventControledSpawning::textOf(const TakeableItemData& item) const {
  // A quality of 0 or less gives an empty string, so OnItemTaken shows no text for it. Otherwise
  // the quality serves as the count, cut to a whole number.
  auto amount = [&](const std::string& sign) {
    return item.quality > 0 ? m_Localization->LocalizeFormat("ID_SymbolPlusX", int(item.quality)) + " " + sign : "";
  };
  // A common kind without a case leaves the switch and goes on to the gadget part below.
  if (const CommonItemType* common = item.common()) switch (*common) {
      case CommonItemType::Scrap: return m_Localization->Localize("ID_Scrap");
      case CommonItemType::Coin: return amount("🪙");
      case CommonItemType::HeroToken: return amount("💀");
      case CommonItemType::ScavengeToken: return amount("<icon=" + m_Resources->huntTheme().token + ">");
    }
  const GadgetType* gadget = item.gadget();
  // A medkit or armour that is used at once needs no name: the health or armour that it gives is shown as a number.
  const bool isUsedAtOnce = gadget && item.quality >= TakeableItemData::USED_AT_ONCE &&
                            (*gadget == GadgetType::Medkit || *gadget == GadgetType::Kevlar);
  return gadget && !isUsedAtOnce ? m_Localization->Localize("ID_Gadget_" + std::string(nameOf(*gadget))) : "";
}

void EventControledSpawning::OnItemTaken(const Moment& moment, const EventItemTaken& taken) {
  const Vector3 place = toWorld(taken.position, taken.hPos);
  if (!IsWithinViewLimit(place) || m_Resources->isHidden(taken.itemData)) return;
  const bool isMe = IsLocalOrSpectated(taken.byPlayer);
  const CommonItemType* common = taken.itemData.common();
  if (common && *common == CommonItemType::Coin) playParticle("TakeCoin", place);
  SimObjectPooled* taker = m_View->GetByEntityRef(taken.character);
  // Common items fly, and they need a taker who has a view. If Rent gives null, the flight is left
  // out, but sound and text still follow.
  auto* flight = common && taker ? m_Pool->Rent<FlyItemInto>() : nullptr;
  if (flight)
    flight->FlyCommonToPlayer(meshOf(*m_Resources, moment, taken.itemData), toWorld(taken.position, taken.y),
                              taker->object());
  m_Resources->PlaySound(place, soundOf(*m_Resources, moment, taken.itemData) +
                                    (isMe                                            ? "-you"
                                     : IsSameTeamAsSpectated(moment, taken.byPlayer) ? "-ally"
                                                                                     : "-enemy"));
  if (const std::string text = isMe ? textOf(taken.itemData) : ""; !text.empty())
    ShowIngameText(text, IngameText::common);
}

// Shows a wave in the ground, which runs as far as the hammer hits.
Routine EventControledSpawning::breakGround(Vector3 place, Quaternion turn, float length) {
  constexpr int BURSTS = 4;
  constexpr float REACH = 1.3f, EACH = 0.1f;  // REACH: units that a burst reaches; EACH: seconds between two bursts
  for (int i = 0; i < BURSTS; i++) {
    // The first burst begins at the start and the last ends at `length`, as each centre keeps
    // REACH away from the ends. A length of 8 gives centres at 1.3, 3.1, 4.9 and 6.7. BURSTS must
    // stay above 1, or this divides by zero.
    const float ahead = mix(REACH, length - REACH, float(i) / (BURSTS - 1));
    playParticle("hammerImpact", place + turn * Vector3{0, 0, ahead}, turn);
    co_await seconds(EACH);
  }
}

void EventControledSpawning::OnImpactParticle(const Moment& moment, const EventImpactParticle& impact) {
  const Vector3 place = toWorld(impact.pos, impact.h + 0.1_fp);
  if (!IsWithinViewLimit(place)) return;
  const Quaternion turn = turnOf(impact.rot);
  switch (impact.particle) {
    case ParticleType::hammerImpact:
      m_PlayerCamera->SmallCameraShake(0.37f);
      // The routine takes its arguments by value, because it still waits between bursts when this
      // event is over.
      start(breakGround(place, turn, real(impact.area.y)));
      break;
    case ParticleType::bioticFieldCharge: {
      // The hero's view gives the place if there is one, since it may stand elsewhere than the
      // event says. Without a view the event's place has to do.
      SimObjectPooled* view = m_View->GetByEntityRef(impact.originEntity);
      const bool heals = impact.particleVariant == BioticField::HEAL;
      playParticle(heals ? "bioticFieldCharge" : "bioticFieldBurn", view ? view->GetPosition() : place, {},
                   view ? &view->object() : nullptr, sideOf(moment, impact.originPlayer));
      break;
    }
    case ParticleType::electricTrap:
    case ParticleType::electricExplosion:
      playParticle(nameOf(impact.particle), place, turn, nullptr, sideOf(moment, impact.originPlayer));
      break;
    default: break;
  }
}

}  // namespace QV::Game
