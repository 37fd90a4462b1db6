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
  static std::string withoutEnd(const std::string& text);  // without blanks at the end: the player may still write on
  Server::NameLength m_Length = Server::PLAYER_NAME;
  std::optional<FontPreloadManager> m_FontPreloadManager;
};

}  // namespace QV::Gui
