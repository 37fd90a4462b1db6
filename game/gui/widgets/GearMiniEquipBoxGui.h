#pragma once
#include "framework/gui/WindowKit.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// Shows on `sign`, an icon of the template worn-gear, how good the piece in its slot is; null: the slot is empty.
void showWornGear(Object& sign, const AttachmentRaw* piece);

// A hero's gear at a glance, a sign for each slot. A press opens the gear. Without DoInit, the selected hero's gear is
// shown.
class GearMiniEquipBoxGui : public GUIElement {
 public:
  NEEDS(m_Gear, m_LegendsManager)
  void DoInit(Meta::PlayerLegend& hero);
  void Initialize() override;
  void ConnectEvents() override;
  void press();
  FIELDS(m_Hexas, m_News)

 private:
  Meta::PlayerLegend& hero() const { return m_Hero ? *m_Hero : *m_LegendsManager->selected; }
  Ref<Meta::WeaponAttachmentsManager> m_Gear;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<Tiles> m_Hexas;
  Ref<Object> m_News;
};

}  // namespace QV::Gui
