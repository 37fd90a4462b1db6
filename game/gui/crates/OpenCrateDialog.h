#pragma once

namespace QV::Gui {

// The player pressed a crate that is still locked.
struct OpenCrateDialog {
  int slot;
};

}  // namespace QV::Gui
