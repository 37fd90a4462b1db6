#pragma once
#include "framework/gui/GUIModule.h"

namespace Corvane::Core {

// For a dialog that dialogs above it can lead back to: from a player to his clan, from there to another player, and to
// his clan. If the dialog is shown already, this closes all dialogs above it. False: the dialog isn't shown yet.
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
