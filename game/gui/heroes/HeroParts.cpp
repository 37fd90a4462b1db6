/*
 * Holds the small parts that the hero windows share: bars, lines of numbers, the class sign, the
 * perk that changes by itself, and the booster slot. A window hands a part its hero or numbers,
 * and the part sets everything it shows from these, so it can be filled again for another hero
 * without a reset. The parts that move put their pictures at a start value first and let tweens do
 * the rest. Where a tween could outlast the view, it is killed or its picture hidden on disabling.
 */
#include "game/gui/heroes/HeroParts.h"

#include <algorithm>

#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/HeroPath.h"

namespace QV::Gui {

float cardsInBar(const Meta::PlayerLegend& hero) {
  // A few cards must still be visible in the bar: 3 of 100 are drawn as 0.1, while no cards leave
  // it empty.
  constexpr float LEAST = 0.1f;
  const float part = hero.heroCardsProgress();
  return part > 0 ? std::max(part, LEAST) : 0;
}

Color edgeOfNode(const HeroUpgradeNode& node, bool isClaimed) {
  const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
  // This comes first, so an unclaimed node looks the same whatever its kind.
  if (!isClaimed) return {1, 1, 1, 0.31f};
  if (node.as<HeroUpgradeBoosterSlot>()) return colors.strokeNodeBooster;
  const bool isPerk = node.as<HeroUpgradePerkActive>() || node.as<HeroUpgradePerkPassive>();
  return isPerk ? colors.strokeNodePerk : colors.strokeNodeNormal;
}

COMPONENT(UpgradeLineGui)

void UpgradeLineGui::Initialize(int current, int heroMax, int totalMax) {
  // A negative totalMax means a plain count, where the hero's own maximum is the whole. With 3 of
  // 12 the track is at 0.25 and the text is /12. With 300, 600 and 1200 the track is at 0.25, the
  // possible part at 0.5, and the text names 600 as the limit.
  const bool isCount = totalMax < 0;
  // At least 1, so that a maximum of 0 doesn't lead to a division by zero.
  const float whole = float(std::max(isCount ? heroMax : totalMax, 1));
  const std::string most = NumberFormatting::Format(heroMax);
  m_Track->setAmount(float(current) / whole);
  m_Possible->setAmount(isCount ? 0 : float(heroMax) / whole);
  m_Value->setText(NumberFormatting::Format(current));
  m_Most->setText(current >= heroMax ? translated("ID_Max") : isCount ? "/" + most : translated("ID_UpToX", most));
}

COMPONENT(HeroUpgradeStatGui)

void HeroUpgradeStatGui::show(const std::string& icon, Color color, const std::string& what, const std::string& value) {
  m_Icon->setSprite(icon);
  m_Icon->setColor(color);
  m_What->setText(what);
  m_Value->setText(value);
  m_Value->setColor(color);
}

void HeroUpgradeStatGui::Animate(float delay) {
  constexpr float SECONDS = 0.42f;
  // The hexagon gets its start look at once, so with a delay it is already visible before it
  // begins to grow and fade.
  m_Hex->setAlpha(0.85f);
  m_Hex->object().setLocalScale(Vector3::one());
  scaleTo(m_Hex->object(), 2.85f, SECONDS).delay(delay).unscaled();
  fadeTo(*m_Hex, 0, SECONDS).delay(delay).unscaled();
}

void HeroUpgradeStatGui::onDisabled() {
  // Hides the hexagon in case the window closes before the fade is over.
  m_Hex->setAlpha(0);
  GUIElement::onDisabled();
}

// The same id is used to show and to hide the tooltip, so that hiding concerns this one.
static constexpr const char* CLASS_TIP = "hero-class";
COMPONENT(HeroDetailsHeroClass)
OPERATION(HeroDetailsHeroClass, tell)

void HeroDetailsHeroClass::Initialize(const Meta::LegendBase& hero) {
  const auto& preset = DataPresets::preset<DataPresets::HeroClassPreset>(hero.heroClass());
  m_Icon->setSprite(preset.classSprite);
  m_Icon->setColor(preset.classColor);
  m_Named->setText(hero.heroClassName());
  m_Named->setColor(mix(preset.classColor, Color(), 0.35f));  // paler than the sign, as small words need
  m_InfoText = translated(preset.classDescLoc);
  // An open tooltip would still tell of the class shown before, so it goes when the hero changes.
  m_Elements->TryHideTooltip(CLASS_TIP);
}

void HeroDetailsHeroClass::tell() { m_Elements->ShowTooltip(object(), m_InfoText, {.id = CLASS_TIP}); }

COMPONENT(HeroDetailsRotatingPerkGui)

void HeroDetailsRotatingPerkGui::InitSmart(const Meta::PlayerLegend& hero) {
  // The old sequence must end before the list is cleared, since it calls next, which divides by
  // the length of the list.
  m_Sq.kill();
  m_Data.clear();
  m_Index = 0;
  for (const Meta::PerkOfPath& perk : hero.perks())
    for (const Meta::NodePlace& node : perk.nodes)
      if (!hero.IsHeroPathNodeUnlocked(node)) {
        // Takes the first node of the perk that is still locked, and the break then leaves the
        // rest, so a perk appears at most once. A perk whose nodes are all unlocked doesn't
        // appear. An empty perk name marks a passive one.
        m_Data.push_back({nodeText(hero, node).icon, perk.perk.empty(), node});
        break;
      }
  // Sorts by level, then row, then index, so a node at level 3 comes before one at level 4
  // whatever their rows.
  std::ranges::sort(m_Data, {}, [](const PerkDisplayData& perk) {  // the perk that comes next is shown first
    return std::tuple(perk.node.level, perk.node.row, perk.node.index);
  });
  object().setActive(!m_Data.empty());
  m_Core->setAlpha(0);
  // With nothing left to unlock the part is hidden and no sequence starts, so next always finds at
  // least one perk.
  if (m_Data.empty()) return;
  constexpr float FADES = 0.35f, STAYS = 3.2f, PAUSES = 0.1f;
  // The perk is changed at the start of a round, while the core is invisible, so the change isn't
  // seen. A round takes 0.35 + 3.2 + 0.35 + 0.1 = 4 seconds.
  m_Sq = Sequence(this).call([this] { next(); }).append(fadeTo(*m_Core, 1, FADES)).wait(STAYS);
  m_Sq.append(fadeTo(*m_Core, 0, FADES)).wait(PAUSES).loops(-1).unscaled();
}

void HeroDetailsRotatingPerkGui::next() {
  // The index keeps growing and the remainder brings it round: with 3 perks the order is 0, 1, 2,
  // 0.
  const PerkDisplayData& perk = m_Data[m_Index++ % m_Data.size()];
  m_Icon->setSprite(perk.icon);
  m_Better->setActive(perk.isPassive);
  m_Title->setText(translated("ID_LevelXPerk", perk.node.level));
}

void HeroDetailsRotatingPerkGui::onDisabled() {
  // The sequence loops for ever and would otherwise go on while the part is hidden.
  m_Sq.kill();
  GUIElement::onDisabled();
}

COMPONENT(BoosterSlotGui)
OPERATION(BoosterSlotGui, press)

void BoosterSlotGui::show(Meta::PlayerLegend& hero, int slot) {
  m_Hero = hero;
  m_Slot = slot;
  // A slot number outside the hero's slots throws here.
  const Meta::BoosterSlot place = m_BoostersManager->GetSlots(hero).at(size_t(slot));
  const auto booster = m_BoostersManager->GetEquippedBooster(hero, slot);
  // A booster in a locked slot doesn't count as used, so the lock is shown and not the booster.
  const bool isUsed = place.isUnlocked && booster;
  get<Image>()->setColor(isUsed ? RaritiesGui::GetUiColor(booster->booster->rarity) : Color{0, 0, 0, 0.5f});
  m_Plus->setActive(place.isUnlocked && !booster);
  // The second sign, for a booster that could go here, needs the same empty, unlocked slot as the
  // plus.
  m_Free->setActive(place.isUnlocked && !booster && m_BoostersManager->HasAnyFreeBoosterForSlot(hero, slot));
  m_Lock->setActive(!place.isUnlocked);
  // Tells what opens the slot. For a node at level 5, a hero at level 3 reads the level, while one
  // at level 5 or above reads that an upgrade does it. Without a node it is simply locked.
  m_From->setText(!place.node                        ? translated("ID_Locked")
                  : hero.level() < place.node->level ? translated("ID_LevelX", place.node->level)
                                                     : translated("ID_ByAnUpgrade"));
  m_Booster->object().setActive(isUsed);
  if (isUsed) m_Booster->setSprite("booster-" + booster->booster->fullId);
  m_Tier->object().setActive(isUsed);
  m_Tier->setText(isUsed ? translated("ID_TierX", booster->tier) : " ");
  // A used slot shows the style of its booster, another one the style that the slot asks for. If
  // that is Any, the sign is hidden.
  const BoosterStyleType style = isUsed ? booster->booster->styleType : place.style;
  m_Style->object().setActive(style != BoosterStyleType::Any);
  m_Style->setSprite("booster-" + std::string(nameOf(style)));
  m_Style->setColor(*paletteColor(isUsed ? "white" : "dim"));
}

void BoosterSlotGui::AnimateEquipped() {
  constexpr float WAITS = 0.2f, SECONDS = 0.65f;
  // The flash stands at double size during the wait, then shrinks onto the slot. The easing of the
  // fade keeps it bright until near the end.
  m_Equipped->setAlpha(0.7f);
  m_Equipped->object().setLocalScale(Vector3::one() * 2);
  scaleTo(m_Equipped->object(), 1, SECONDS).delay(WAITS).unscaled();
  fadeTo(*m_Equipped, 0, SECONDS).ease(Ease::InCubic).delay(WAITS).unscaled();
}

void BoosterSlotGui::press() {
  // Until boosters are unlocked, a press explains how to get them instead of opening the deck.
  if (m_BoostersManager->isBoostersUnlocked())
    return m_EventAggregator->Publish(Events::OpenBoosterDeck{m_Hero, m_Slot});
  m_EventAggregator->Publish(GenericDialogData::CreateDialog(
      "ID_BoostersLocked", "ID_GenericUnlockSlotToUnlockBoosters", "ID_Continue", nullptr));
}

}  // namespace QV::Gui
