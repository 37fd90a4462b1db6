#pragma once
// Tells whether a text may be the name of a player or of a clan.

#include "framework/gui/WindowKit.h"
#include "framework/texts/FontPreloadManager.h"
#include "game/requests/NameRules.h"

namespace QV::Gui {

class NameChangeBase : public GUIElement {
 public:
  void Construct(LocalizationModule& localization);
  // What is wrong with a name, in the player's language; empty: nothing.
  std::string IsNameOk(const std::string& newName) const;

 protected:
  // Cuts off blanks at the end. While the player is still writing, a blank before his next word is no mistake.
  static std::string withoutEnd(const std::string& text);
  Server::NameLength m_Length = Server::PLAYER_NAME;
  std::optional<FontPreloadManager> m_FontPreloadManager;
};

}  // namespace QV::Gui
