#pragma once
#include <functional>

#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/home/HowToPlayData.h"

namespace QV::Gui {

// Explains a mode in a few steps. It opens before the player's first battle in a mode, or whenever he asks for it.
class HowToPlayDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  enum class Reading { Quick, Whole };  // Whole: the closing button appears later, so that the player reads all of it

  void ShowDialog(Mode mode, std::function<void()> continueAction = nullptr, Reading reading = Reading::Quick);
  void onCreated() override;
  void Initialize() override;
  void ConnectEvents() override;
  void DisconnectEvents() override;
  // A refresh of the player's data would close the dialog, and the battle that follows it wouldn't begin.
  bool NeedBlockRefresh() const override { return bool(m_ContinueAction); }
  // PLAY lies beside the window: whoever taps it again would close the text, and the next tap would open it anew.
  bool closesBeside() const override { return m_Reading == Reading::Quick; }
  void goOn();
  FIELDS(m_Mode, m_Panels, m_Continue)

 private:
  Mode m_ShowForMode;
  std::function<void()> m_ContinueAction;
  Reading m_Reading = Reading::Quick;
  Ref<Label> m_Mode;
  Ref<Tiles> m_Panels;
  Ref<Rect> m_Continue;
  Vector2 m_ContinueAt;
  Tween m_Slide;
};

}  // namespace QV::Gui
