/*
 * Turns the effects on an entity into a stack of small bars. effectsOf reads the frame and returns
 * a plain list; Process then matches the rented bars to such a list by index, and Cleenup gives
 * them back. A bar belongs to a place in the list, not to one effect, so it passes to the next
 * effect when an earlier one ends. Both Process and Cleenup need the aligner that the bars were
 * added to.
 */
#include "game/match/view/EffectBars.h"

#include <map>

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/StatusComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(EffectProgressBar)

void EffectProgressBar::SetValues(float part, std::string_view text, Color color) {
  m_Fill->setAmount(clamp01(part));
  m_Fill->setColor(color);
  m_Title->setText(text);
}

// The part of an effect's time that is left; below 0: there is no such effect. If it has several sources, the one that
// ends last counts.
template <class Entry> static float leftOf(const Frame& frame, const Entry* last) {
  // With endFrame 1300, a duration of 120 and the frame at 1240, half is left. The floor of 1
  // prevents a division by zero.
  return last ? float(last->endFrame - frame.Number) / float(std::max(last->duration, 1)) : -1;
}
template <class Entry> static float longest(const Frame& frame, const HeapList<Entry>& entries) {
  const Entry* last = nullptr;
  for (const Entry& entry : frame.list(entries))
    if (!last || entry.endFrame > last->endFrame) last = &entry;
  // An empty list leaves last null, which gives -1.
  return leftOf(frame, last);
}

std::vector<EffectBarsController::Effect> EffectBarsController::effectsOf(const Moment& moment, EntityRef entity,
                                                                          bool isFriendly) {
  const auto& colors = Graphic::ColorPreset::get();
  const Frame& frame = moment.now;
  std::vector<Effect> effects;
  auto add = [&](float part, std::string id, Color color) {
    // Drops effects that have just ended as well as the -1 for an effect without sources.
    if (part > 0) effects.push_back({part, std::move(id), color});
  };
  if (auto* fast = frame.get<SpeedUp>(entity))
    add(longest(frame, fast->aciveSpeedups), "ID_FASTER", colors.positiveEffectBar);
  const auto* aim = frame.get<AimData>(entity);
  // A taunt has no end frame here: its bar stays full for as long as the entity aims at the pole.
  if (aim && frame.has<TauntStationPole>(aim->aimed)) add(1, "ID_TAUNTED", colors.tauntEffectBar);
  if (auto* slow = frame.get<SlowDown>(entity))
    add(longest(frame, slow->aciveSlowdowns), "ID_SLOWER", colors.negativeEffectBar);
  if (auto* bleeding = frame.get<Bleeding>(entity))
    add(longest(frame, bleeding->aciveBleedings), "ID_DAMAGE_BLEEDING", colors.negativeEffectBar);
  if (auto* damage = frame.get<ContinuousDamage>(entity)) {
    // Each damage type gets one bar, for its source that ends last. The map also keeps the types
    // in a fixed order, so their bars don't swap places between updates.
    std::map<DamageType, const ContinuousDamageData*> byType;
    for (const auto& entry : frame.list(damage->aciveDamages))
      if (auto& last = byType[entry.damageType]; !last || entry.endFrame > last->endFrame) last = &entry;
    for (const auto& [type, last] : byType)
      add(leftOf(frame, last), "ID_DAMAGE_" + std::string(nameOf(type)), colors.negativeEffectBar);
  }
  if (auto* undying = frame.get<Undying>(entity))
    add(float(undying->endFrame - frame.Number) / float(std::max<int>(undying->durationFrames, 1)), "ID_IMMUNE",
        isFriendly ? colors.positiveEffectBar : colors.negativeEffectBar);
  return effects;
}

void EffectBarsController::Process(const std::vector<Effect>& effects, Object& anchor,
                                   Graphic::HudElementAligner& aligner, GamePool& pool,
                                   const GameResourceManager& resources) {
  using Line = Graphic::HudElementAligner::Line;
  for (size_t i = 0; i < effects.size(); i++) {
    if (i >= m_Bars.size()) {
      auto* bar = pool.Rent<EffectProgressBar>();
      // The bars so far are up to date and none is surplus, so the rest can wait for the next
      // call.
      if (!bar) return;
      bar->InitializeHudElement(anchor, {}, 1);
      bar->object().setActive(true);
      // Numbers from 10 up keep the bars in list order and apart from the 0 and 1 of
      // DamageableEntity's health and kevlar bars.
      aligner.AddItem(*bar, 10 + int(i), Line::FILL_BARS);
      m_Bars.push_back(bar);
    }
    m_Bars[i]->SetValues(effects[i].part, resources.Localize(effects[i].id.c_str()), effects[i].color);
  }
  // Surplus bars go from the end: with three bars and one effect, the first bar stays.
  while (m_Bars.size() > effects.size()) {
    aligner.RemoveItem(m_Bars.back().get());
    m_Bars.back()->Free();
    m_Bars.pop_back();
  }
}

void EffectBarsController::Cleenup(Graphic::HudElementAligner& aligner) {
  for (auto& bar : m_Bars) {
    aligner.RemoveItem(bar.get());
    if (bar) bar->Free();
  }
  m_Bars.clear();
}

}  // namespace QV::Game
