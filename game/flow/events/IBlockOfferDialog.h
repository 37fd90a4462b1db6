#pragma once

namespace QV {

// The mark of a window that isn't to be disturbed: while it is seen, nothing opens by itself at home. Dialogs need
// none, as nothing comes over them.
struct IBlockOfferDialog {
  virtual ~IBlockOfferDialog() = default;
};

}  // namespace QV
