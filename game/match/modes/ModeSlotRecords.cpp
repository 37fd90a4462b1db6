#include "game/match/modes/ModeSlotRecords.h"

#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(ModeSlotDataRaw& r, Each each) {
  each("mode", r.modeName);
  each("map", r.mapName);
  each("exp", r.modeExpire);
}
template <class Each> void fields(ModeSlotsRaw& r, Each each) {
  each("c", r.current);
  each("p", r.scheduled);
}
template <class Each> void fields(EventModeSlotSettingRaw& r, Each each) {
  each("mode", r.gameMode);
  each("end", r.expireTime);
}
template <class Each> void fields(EventModeSlotRewardRaw& r, Each each) {
  each("fs", r.fillState);
  each("r", r.reward);
  each("vip", r.vipOnly);
  each("lp", r.legendaryPassOnly);
}
template <class Each> void fields(EventModeSlotPlayerRaw& r, Each each) {
  each("id", r.eventId);
  each("ct", r.canFillAfter);
  each("s", r.slots);
}
template <class Each> void fields(PlayerModeSlotsRaw& r, Each each) {
  each("own", r.ownedGroups);
  each("rvl", r.revealTimes);
  each("slct", r.selectedSlot);
  each("sm", r.startMode);
  each("es", r.eventSlot);
}
JSON_RECORD(ModeSlotsDownload)
JSON_RECORD(ModeSlotsRaw)
JSON_RECORD(EventModeSlotPlayerRaw)
JSON_RECORD(EventModeSlotRewardRaw)

static const ModeSlotDataRaw* entryOf(const std::map<int, ModeSlotDataRaw>& slots, int slot, int64_t now) {
  auto found = slots.find(slot);
  return found == slots.end() || now >= found->second.modeExpire ? nullptr : &found->second;
}
const ModeSlotDataRaw* ModeSlotsRaw::GetModeData(int slot, int64_t now) const {
  const ModeSlotDataRaw* found = entryOf(current, slot, now);
  return found ? found : entryOf(scheduled, slot, now);
}
bool ModeSlotsRaw::HaveNextPrepared(int slot, int64_t now) const {
  return scheduled.contains(slot) && entryOf(current, slot, now);
}

bool EventModeSlotPlayerRaw::allRewardsSlotComplete() const {
  return std::none_of(slots.begin(), slots.end(),
                      [](const auto& slot) { return slot.fillState == FillState::notFilled; });
}
bool EventModeSlotPlayerRaw::canClaim() const {
  return allRewardsSlotComplete() &&
         std::any_of(slots.begin(), slots.end(), [](const auto& slot) { return slot.reward.has_value(); });
}

}  // namespace QV::Meta
