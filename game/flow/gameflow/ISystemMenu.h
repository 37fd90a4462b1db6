#pragma once

namespace QV {

// What the game flow needs of the windows that lie over all scenes.
struct ISystemMenu {
  virtual ~ISystemMenu() = default;
  virtual void ShowLoading() = 0;
  virtual void HideLoading() = 0;
  virtual void showBackdrop() = 0;  // the loading cover without text: a background for questions when no scene is there
  virtual bool isLoadingBussy() const = 0;  // the loading cover is appearing or disappearing
  virtual bool isgenericDialogShowed() const = 0;
};

}  // namespace QV
