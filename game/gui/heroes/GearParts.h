#pragma once
// How a piece of gear looks, and the events by which the windows for gear open each other.

#include "framework/gui/WindowKit.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/PlayerLegend.h"

namespace QV::Gui {

struct OpenGear {  // opens the dialog for a piece that the player has
  Meta::PlayerLegend* hero;
  AttachmentRaw piece;
};
struct GearMerged {  // of three pieces, the first became better, and the others are gone
  Meta::PlayerLegend* hero;
  std::array<AttachmentRaw, 3> pieces;
};

// A piece of gear, or a free place for one. The colour tells its quality, the sign the slot in which it is worn.
class WAItemRecordGui : public GUIElement {
 public:
  NEEDS(m_Gear)
  void showPiece(const AttachmentRaw& piece, std::function<void()> pressed = nullptr);
  void showPlace(WeaponAttachmentSlot slot, int quality = -1);  // -1: for a piece of any quality
  void showNothing();
  void setName(const std::string& name);  // the name stands below the piece, and may be wider than the piece
  void setLevel(const std::string& level, bool isLimited = false);
  void setWearers(int heroes);  // shows how many heroes wear the piece
  void setNews(bool isThere) { m_News->setActive(isThere); }
  enum class Mark { None, Used, Locked };
  void setMark(Mark mark);
  void setFaded(bool isFaded);
  void press() {
    if (m_Pressed) m_Pressed();
  }
  FIELDS(m_Core, m_Plate, m_Icon, m_Kind, m_Sign, m_Pluses, m_Marks, m_Name, m_Level, m_Wearers, m_News, m_Used,
         m_Locked)

 private:
  void setQuality(int quality);
  Ref<Meta::WeaponAttachmentsManager> m_Gear;
  std::function<void()> m_Pressed;
  Ref<Group> m_Core;
  Ref<Image> m_Plate, m_Icon, m_Kind;
  Ref<Tiles> m_Pluses, m_Marks;
  Ref<Label> m_Name, m_Level, m_Wearers;
  Ref<Object> m_Sign, m_News, m_Used, m_Locked;
};

}  // namespace QV::Gui
