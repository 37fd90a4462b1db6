#pragma once
// The one message dialog of the game. A window asks by `co_await ask(title, question, button)`; a service publishes:
//
//   m_EventAggregator->Publish(GenericDialogData::CreateDialog("ID_Oops", "ID_NoSpace", "ID_Ok", [this] { retry(); }));

#include "framework/gui/GUIWindow.h"

namespace engine {
class Button;
class Image;
class Label;
}  // namespace engine

namespace QV::Gui {

struct GenericDialogData {
  using Action = std::function<void()>;
  Action closeButtonAction;  // called when the close button or the second button was pressed
  Action mainButtonAction;
  std::string titleText, descriptionText, buttonTitle;
  bool hideXButton = false;  // true: there is no close button, and the back key does nothing
  std::optional<engine::Color> customColor;
  bool needLocalize = false;                       // the texts are ids
  bool twoButtonVariant = false;                   // two buttons: buttonTitle, or yes if it is empty, and no
  engine::Ref<Corvane::Core::GUIDialog> toHide;    // the dialog that this one replaces
  std::function<void(bool isConfirmed)> answered;  // called once, however the dialog ends
  // The dialog opens by itself, so the player may be pressing something else: it waits until he has seen it, and a tap
  // beside it is no answer.
  bool isUnasked = false;

  static GenericDialogData CreateDialog(std::string title, std::string text, std::string buttonText, Action mainAction,
                                        bool hideExitButton = false, std::optional<engine::Color> customizeColor = {},
                                        bool isLocalized = false);
  static GenericDialogData CreateDialog(std::string title, std::string text, std::string buttonText, Action mainAction,
                                        Action closeAction, std::optional<engine::Color> customizeColor = {},
                                        bool isLocalized = false);
  static GenericDialogData CreateConfirmCancelDialog(std::string title, std::string text, Action mainAction,
                                                     Action closeAction,
                                                     std::optional<engine::Color> customizeColor = {},
                                                     bool isLocalized = false);
};

// Shows one request at a time: when a new one comes, the former is answered with no.
class GenericDialog : public Corvane::Core::GUIDialog {
 public:
  void ShowFor(const GenericDialogData& data);
  void Initialize() override;
  void OnBack() override;
  void close() override;
  bool closesBeside() const override { return !m_Data.isUnasked; }
  void confirm();
  FIELDS(m_Window, m_Title, m_Text, m_Main, m_Confirm, m_Cancel, m_Close)

 protected:
  void Hide() override;

 private:
  void leave(bool isConfirmed, GenericDialogData::Action action);
  void answer(bool isConfirmed);
  GenericDialogData m_Data;
  bool m_IsLeaving = false;
  engine::Ref<engine::Image> m_Window;
  engine::Ref<engine::Label> m_Title, m_Text;
  engine::Ref<engine::Button> m_Main, m_Confirm, m_Cancel, m_Close;
};

}  // namespace QV::Gui
