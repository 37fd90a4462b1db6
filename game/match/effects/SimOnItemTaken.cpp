// Somebody took something, or an ability hit the ground.

#include "game/match/effects/EventControledSpawning.h"
#include "game/match/entities/FlyItemInto.h"
#include "game/match/entities/ItemToTake.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/AbilityComponents.h"

using namespace engine;

namespace QV::Game {

static std::string soundOf(const GameResourceManager& resources, const Moment& moment, const TakeableItemData& item) {
  if (const auto* common = item.common())
    return *common == CommonItemType::Scrap                ? "TakeScrap"
           : meshOf(resources, moment, item) == "coinPack" ? "TakeCoinPack"
                                                           : "TakeCoin";
  if (!item.gadget()) return "";
  return *item.gadget() == GadgetType::Medkit   ? "TakeMedkit"
         : *item.gadget() == GadgetType::Kevlar ? "TakeKevlar"
                                                : "TakeGadget";
}

void EventControledSpawning::onItemTaken(const Moment& moment, const EventItemTaken& taken) {
  const Vector3 place = toWorld(taken.position, taken.hPos);
  if (!IsWithinViewLimit(place) || m_Resources->isHidden(taken.itemData)) return;
  const bool isMe = IsLocalOrSpectated(taken.byPlayer);
  const CommonItemType* common = taken.itemData.common();
  const bool isCoin = common && *common == CommonItemType::Coin;
  const bool isCounted = common && *common != CommonItemType::Scrap;
  if (isCoin) playParticle("TakeCoin", place);
  SimObjectPooled* taker = m_View->GetByEntityRef(taken.character);
  auto* flight = common && taker ? m_Pool->Rent<FlyItemInto>() : nullptr;
  if (flight)
    flight->FlyCommonToPlayer(meshOf(*m_Resources, moment, taken.itemData), toWorld(taken.position, taken.y),
                              taker->object());
  m_Resources->PlaySound(place, soundOf(*m_Resources, moment, taken.itemData) +
                                    (isMe                                            ? "-you"
                                     : IsSameTeamAsSpectated(moment, taken.byPlayer) ? "-ally"
                                                                                     : "-enemy"));
  if (isMe && isCounted && taken.itemData.quality > 0)
    ShowIngameText(m_Localization->LocalizeFormat("ID_SymbolPlusX", int(taken.itemData.quality)), IngameText::levelUp);
  if (isMe && common && *common == CommonItemType::Scrap)
    ShowIngameText(m_Localization->Localize("ID_Scrap"), IngameText::common);
  // What a medkit or armour gives at once is told by its own number.
  const GadgetType* gadget = taken.itemData.gadget();
  const bool isUsedAtOnce =
      gadget && taken.itemData.quality >= 64 && (*gadget == GadgetType::Medkit || *gadget == GadgetType::Kevlar);
  if (isMe && gadget && !isUsedAtOnce)
    ShowIngameText(m_Localization->Localize("ID_Gadget_" + std::string(nameOf(*gadget))), IngameText::common);
}

void EventControledSpawning::onImpactParticle(const Moment& moment, const EventImpactParticle& impact) {
  const Vector3 place = toWorld(impact.pos, impact.h + 0.1_fp);
  if (!IsWithinViewLimit(place)) return;
  const Quaternion turn = turnOf(impact.rot);
  switch (impact.particle) {
    case ParticleType::hammerImpact:
      m_PlayerCamera->SmallCameraShake(0.37f);
      for (int i = 0; i < 5; i++) playParticle("hammerImpact", place + turn * Vector3{0, 0, 2 + 2 * float(i)}, turn);
      break;
    case ParticleType::bioticFieldCharge: {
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
