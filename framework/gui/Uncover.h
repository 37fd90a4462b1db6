#pragma once
#include "framework/gui/GUIModule.h"

namespace Corvane::Core {

// For a dialog that can be opened again from a dialog above it. For example, a player's dialog opens that of his clan,
// which opens that of another member, which opens the clan's again. If the dialog is shown already, this closes all
// dialogs above it. False: the dialog isn't shown yet.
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
