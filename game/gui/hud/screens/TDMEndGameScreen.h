#pragma once
#include "game/gui/hud/screens/EndScreen.h"

namespace QV::Gui {

// How far the payload was pushed, and by which side, as on the panel at the top of the match.
class EndPayloadGui : public Component {
 public:
  void show(const Events::PayloadEndGameData& data);
  FIELDS(m_Track, m_Ours, m_Theirs, m_Crusher, m_Number)

 private:
  Ref<Rect> m_Track;
  Ref<Image> m_Ours, m_Theirs, m_Crusher;
  Ref<Label> m_Number;
};

// The end screen of modes with two sides. It lists the players of each side, below the player's killer or, after the
// match, the result.
class TDMEndGameScreen : public EndScreen {
 public:
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void OnUpdateGame(const Game::MatchView& match);
  void onDisabled() override;
  FIELDS(m_Title, m_Timer, m_KilledBy, m_Best, m_GameEndMvp, m_LeftScore, m_RightScore, m_LeftRows, m_RightRows, m_Race,
         m_LeftWay, m_RightWay, m_Kills, m_Counted, m_Payload, m_Stars)

 private:
  void showBest(const Events::TeamEndGameDataBase& data);
  void showSides(const Events::TeamEndGameDataBase& data);
  void showScore(const Events::TeamEndGameDataBase& data);
  void bringExit();
  Ref<Label> m_Title, m_LeftScore, m_RightScore;
  Ref<Object> m_Timer, m_GameEndMvp, m_Kills;
  Ref<Image> m_Counted;  // the icon of what is counted: kills, or how long places were held
  Ref<Object> m_Race;    // how near to its goal each side came
  Ref<Image> m_LeftWay, m_RightWay;
  Ref<EndPayloadGui> m_Payload;
  Ref<Tiles> m_Best, m_Stars;
  Sequence m_ArrivalSequence;
  Tween m_Exit;           // the button's flight
  bool m_GoesOn = false;  // whether the screen tells that the match goes on
  Ref<EndScreenKilledByGui> m_KilledBy;
  Ref<Tiles> m_LeftRows, m_RightRows;
};

}  // namespace QV::Gui
