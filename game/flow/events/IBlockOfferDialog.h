#pragma once

namespace QV {

// A window that implements this isn't to be disturbed: while it is seen, nothing opens by itself at home. Dialogs don't
// need it, as nothing opens over them.
struct IBlockOfferDialog {
  virtual ~IBlockOfferDialog() = default;
};

}  // namespace QV
