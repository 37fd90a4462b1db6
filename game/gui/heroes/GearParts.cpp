/*
 * Draws a piece of gear, a free place for one, or a bare plate, by colouring and switching parts
 * that the item already has. Showing a place is the base of the other two: it clears what the last
 * use left behind, and they then change what differs. So one item can serve for one piece after
 * another, but name, level, wearers, news and mark must be set after the show call, which wipes
 * them.
 */
#include "game/gui/heroes/GearParts.h"

#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gear/match/GearQualities.h"
#include "game/heroes/GearTexts.h"

namespace QV::Gui {

COMPONENT(WAItemRecordGui)
OPERATION(WAItemRecordGui, press)

void WAItemRecordGui::showPiece(const AttachmentRaw& piece, std::function<void()> pressed) {
  // This must come first, as it drops m_Pressed, dims the icon and hides the sign, which the lines
  // below set anew for a real piece.
  showPlace(m_Gear->GetAttachmentSlot(piece.id), piece.quality);
  m_Pressed = std::move(pressed);
  get<Button>()->setInteractable(bool(m_Pressed));
  m_Icon->setSprite(Meta::gearIcon(piece));
  m_Icon->setAlpha(1);
  m_Sign->setActive(true);
}

void WAItemRecordGui::showPlace(WeaponAttachmentSlot slot, int quality) {
  m_Pressed = nullptr;
  get<Button>()->setInteractable(false);
  const std::string& icon = DataPresets::preset<DataPresets::GearTypePreset>(slot).iconName;
  m_Icon->object().setActive(true);
  m_Icon->setSprite(icon);
  m_Icon->setAlpha(0.4f);
  m_Kind->setSprite(icon);
  m_Sign->setActive(false);
  setQuality(quality);
  setName("");
  setLevel("");
  setWearers(0);
  setNews(false);
  setMark(Mark::None);
  setFaded(false);
}

void WAItemRecordGui::showNothing() {
  showPlace({});
  m_Icon->object().setActive(false);
}

void WAItemRecordGui::setQuality(int quality) {
  // How many marks each quality has, for colour-blind players.
  constexpr int MARKS[GEAR_QUALITIES] = {0, 1, 2, 3, 3, 3, 4, 4, 4, 4, 5};
  const Color empty = Graphic::ColorPreset::get().waHexPurple.withAlpha(0.3f);
  // A negative quality has no preset, and MARKS is read only if there is one: quality -1 shows 0
  // marks, quality 6 shows 4.
  const DataPresets::GearQualityPreset* about =
      quality < 0 ? nullptr : &DataPresets::preset<DataPresets::GearQualityPreset>(std::to_string(quality));
  m_Plate->setColor(about ? about->color : empty);
  m_Plate->setEdgeColor(about ? mix(about->contrast(), Color(), 0.35f) : Color{1, 1, 1, 0.2f});
  m_Pluses->show(gearPluses(quality), [](int, Object&) {});
  m_Marks->show(about ? MARKS[quality] : 0, [](int, Object&) {});
}

void WAItemRecordGui::setName(const std::string& name) {
  m_Name->object().setActive(!name.empty());
  m_Name->setText(name);
}

void WAItemRecordGui::setLevel(const std::string& level, bool isLimited) {
  m_Level->object().setActive(!level.empty());
  m_Level->setText(level);
  m_Level->get<Image>()->setColor(*paletteColor(isLimited ? "enemy" : "good"));
}

void WAItemRecordGui::setWearers(int heroes) {
  m_Wearers->object().setActive(heroes > 0);
  m_Wearers->setText(translated("ID_EquippedXInBrackets", heroes));
}

void WAItemRecordGui::setMark(Mark mark) {
  m_Used->setActive(mark == Mark::Used);
  m_Locked->setActive(mark == Mark::Locked);
  // The mark decides the fading too, so a separate setFaded must come after setMark to have an
  // effect.
  setFaded(mark != Mark::None);
  // Taking the mark away doesn't make the button work again; showPiece does that if it gets a
  // callback.
  if (mark == Mark::Locked) get<Button>()->setInteractable(false);
}

void WAItemRecordGui::setFaded(bool isFaded) { m_Core->setAlpha(isFaded ? 0.45f : 1); }

}  // namespace QV::Gui
