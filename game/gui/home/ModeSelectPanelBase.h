#pragma once
#include "framework/gui/WindowKit.h"
#include "game/gui/home/HowToPlayDialog.h"

namespace Corvane::Core {
class RemoteImage;
}
namespace QV {
class IParty;
}
namespace QV::Meta {
class ModeSlotsManager;
class PlayerManager;
}  // namespace QV::Meta

namespace QV::Gui {

// A panel for a mode that can be chosen: its name, its map, and how it is played. It flies in from a side.
class ModeSelectPanelBase : public GUIElement {
 public:
  enum class Side { Left, Top, Right, Bottom };
  NEEDS(m_ModeSlotsManager, m_PlayerManager, m_Party, m_HowToPlayDialog)
  void DoShow(Side side, float delay);
  void DisconnectEvents() override;

  virtual void press() = 0;
  void explain();
  FIELDS(m_Plate, m_Picture, m_Ground, m_Name, m_Map, m_Heads, m_Kind, m_Coop, m_Players, m_Left, m_Details, m_Chosen)

 protected:
  using Mode = std::shared_ptr<const GameModeSetting>;
  void InitCore(int slot, int64_t expires);
  int secondsUntil(int64_t time) const;  // `time`: by the server's clock
  Task<> choose(int slot);               // closes the dialog, too; asks first, if friends would have to leave the party

  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Button> m_Plate;

 private:
  OptionalRef<IParty> m_Party;
  GUIReference<HowToPlayDialog> m_HowToPlayDialog;
  Mode m_Mode;
  Tween m_ShowAnim;
  Ref<RemoteImage> m_Picture, m_Ground;
  Ref<Label> m_Name, m_Map, m_Kind, m_Players;
  Ref<Tiles> m_Heads;  // a head for each player of a team
  Ref<Object> m_Coop, m_Details, m_Chosen;
  Ref<TimeUpdater> m_Left;
};

}  // namespace QV::Gui
