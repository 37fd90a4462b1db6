#pragma once
#include <functional>

#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/home/HowToPlayData.h"

namespace QV::Gui {

// A mode in a few steps. Play shows it before the first battle of a mode; everybody else may look at it at any time.
class HowToPlayDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  enum class Reading { Quick, Whole };  // whole: going on has to wait a little

  void ShowDialog(Mode mode, std::function<void()> continueAction = nullptr, Reading reading = Reading::Quick);
  void onCreated() override;
  void Initialize() override;
  void ConnectEvents() override;
  void DisconnectEvents() override;
  bool NeedBlockRefresh() const override { return bool(m_ContinueAction); }  // it stands between Play and the battle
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
