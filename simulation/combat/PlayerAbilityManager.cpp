#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Frame.h"
#include "simulation/model/Signals.h"

int PlayerAbilityManager::GadgetIndex(GadgetType gadget) const {
  for (int slot = 0; slot < GADGET_SLOTS; slot++)
    if (takenGadgets[size_t(slot)].gadgetType == gadget) return slot;
  return -1;
}

void PlayerAbilityManager::ReturnTakenGadget(Frame& f) const {
  for (const GadgetCommonData& slot : takenGadgets)
    if (slot.gadgetType != GadgetType::NOABILITY) f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, slot.gadgetType);
}

void PlayerAbilityManager::UpdateGadgetCooldowns(const Frame& f) {
  for (Fixed& timer : gadgetTimers)
    if (timer > 0) timer -= f.DeltaTime();
}

void PlayerAbilityManager::ReportEntityDestroyed(const Frame& f) {
  playerAbilityCustomCounter -= 1;
  if (playerAbilityCustomCounter <= 0)
    playerAbilityRemainingDuration = fixed::min(playerAbilityRemainingDuration, f.DeltaTime());
}

void PlayerAbilityManager::ForceStopAbility(Frame& f, EntityRef character, PlayerAbility ability) {
  auto* manager = f.get<PlayerAbilityManager>(character);
  if (manager && manager->HaveActive(ability)) manager->StopSoon();
}

bool PlayerAbilityManager::CanCancelAbility(PlayerAbility ability) {
  using enum PlayerAbility;
  return ability == SelfTransform || ability == Minigun || ability == MakeItRain || ability == Wunderwaffe ||
         ability == WraithDrone;
}
