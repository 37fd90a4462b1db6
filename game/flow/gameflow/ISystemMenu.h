#pragma once

namespace QV {

// The windows that lie over all scenes, as far as the game flow waits for them.
struct ISystemMenu {
  virtual ~ISystemMenu() = default;
  virtual void ShowLoading() = 0;
  virtual void HideLoading() = 0;
  virtual void showBackdrop() = 0;  // the loading cover without text: a background for questions when no scene is there
  virtual bool isLoadingBussy() const = 0;  // the loading cover is coming or going
  virtual bool isgenericDialogShowed() const = 0;
};

}  // namespace QV
