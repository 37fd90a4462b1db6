#pragma once
// Where a clan's emblem and flag are chosen. When the dialog closes, and the choice has changed, it calls the function
// that it was opened with:
//
//   m_Emblems->ShowFor(EmblemChangeDialog::EMBLEM_TAB, {frame, icon, flag}, [this](const ClanLook& chosen) { ... });

#include "framework/gui/WindowKit.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui::Clan {

struct ClanLook {
  static constexpr int ANY_FLAG = -1;
  int frame = Meta::ClanManager::EMBLEM_DEFAULT_FRAME, icon = Meta::ClanManager::EMBLEM_DEFAULT_ICO, flag = 0;
  bool operator==(const ClanLook&) const = default;
};

class EmblemChangeDialog : public GUIDialog {
 public:
  static constexpr int EMBLEM_TAB = 0, FLAG_TAB = 1;
  using Chosen = std::function<void(const ClanLook& look)>;
  void ShowFor(int tab, const ClanLook& look, Chosen chosen);
  // For a search: only a flag is chosen, and ANY_FLAG is offered as well.
  void ShowSpecialFlagFilterVariant(int flag, Chosen chosen);

  void Initialize() override;
  void ConnectEvents() override { refreshOn<GuiTabHiddenEvent>(); }  // the title changes with the tab
  void DisconnectEvents() override;
  const ClanLook& look() const { return m_Look; }
  void choose(const ClanLook& look) { m_Look = look; }
  bool isSpecialFlagFilerVariant() const { return m_IsFilter; }
  FIELDS(m_Title, m_TabButtons)

 private:
  void show(int tab, const ClanLook& look, bool isFilter, Chosen chosen);
  ClanLook m_Look, m_Former;
  Chosen m_Chosen;
  bool m_IsFilter = false;
  Ref<Label> m_Title;
  Ref<Object> m_TabButtons;
};

}  // namespace QV::Gui::Clan
