#pragma once

namespace QV {

// A window that implements this isn't to be disturbed: while it is shown, no other window opens by itself on the main
// screen. Dialogs don't need it, as nothing opens over them.
struct IBlockOfferDialog {
  virtual ~IBlockOfferDialog() = default;
};

}  // namespace QV
