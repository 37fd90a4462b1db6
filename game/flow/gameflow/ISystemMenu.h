#pragma once

namespace QV {

// The windows that lie over all scenes, as far as the game flow waits for them.
struct ISystemMenu {
  virtual ~ISystemMenu() = default;
  virtual void ShowLoading() = 0;
  virtual void HideLoading() = 0;
  virtual void showBackdrop() = 0;          // its cover without a word, behind a question, when nothing else is there
  virtual bool isLoadingBussy() const = 0;  // its cover comes or goes
  virtual bool isgenericDialogShowed() const = 0;
};

}  // namespace QV
