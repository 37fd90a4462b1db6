#pragma once
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/match/control/EndGameScreenData.h"
#include "game/match/hub/IMatchControl.h"

namespace QV::Gui {

class TitleWings;

// The result in large letters, over the last frame of the match. After some seconds, the end screen of the game type
// follows.
class GameWinScreen : public GUIScreen {
 public:
  NEEDS(m_Control)
  void ShowScreen(const EndGameScreenData& data);
  void Initialize() override;
  void onFrame() override;
  void onDisabled() override;
  FIELDS(m_Above, m_Wings, m_Result, m_Glow, m_Confetti, m_GameWinSound, m_GameEndSound)

 private:
  struct Words {
    std::string above, result;  // two lines of text; an empty one isn't shown
    bool isWon = false, hasGlow = true;
    float seconds = 4;
  };
  Words words() const;
  void animate(const Words& words);
  void goOn();

  EndGameScreenData m_Data;
  Ref<Label> m_Above, m_Result;
  Ref<TitleWings> m_Wings;
  Ref<Image> m_Glow;
  Ref<Object> m_Confetti;
  OptionalRef<SoundEntryBase> m_GameWinSound, m_GameEndSound;
  OptionalRef<Game::IMatchControl> m_Control;
  float m_Timer = 0;
  Sequence m_ShowSequence;
};

}  // namespace QV::Gui
