#pragma once
#include "framework/gui/GUIModule.h"

namespace Corvane::Core {

// For a dialog to which others lead back: from a player to his clan, and from there to another player. False: it isn't
// shown yet. Else what lies over it goes:
//
//   uncover(*m_GuiModule, *this) ? Initialize() : ShowDialog();
inline bool uncover(GUIModule& module, const GUIDialog& dialog) {
  const GUIModule::Dialogs& shown = module.visibleDialogs;
  const auto place = std::ranges::find(shown, &dialog, [](auto& each) { return each.get(); });
  if (place == shown.end()) return false;
  module.HideAndShowDialogs({place + 1, shown.end()}, {});
  return true;
}

}  // namespace Corvane::Core
