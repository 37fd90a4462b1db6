#pragma once
// Lets a script play a match through the touch screen: what it decides becomes touches on the stick and the buttons.
// With a single thumb, the script can't walk and shoot at the same time.

#include "engine/core/Object.h"
#include "game/gui/hud/parts/HoldShootButton.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "game/match/hub/IPlayerCamera.h"
#include "game/match/input/Sticks.h"

namespace QV::Gui {

class ScriptedThumbs : public engine::Component {
 public:
  void onCreated() override;
  void onDisabled() override;
  int thumbs = 2;

 private:
  struct Thumb {
    int finger;
    std::optional<engine::Vector2> at;
    void touch(std::optional<engine::Vector2> place, bool isDrawn = false);
  };
  void play();
  void think(Frame& f, PlayerRef player);
  void walk(Thumb& thumb, std::optional<engine::Vector2> way);
  void press(Thumb& thumb, const Script& script);
  std::optional<engine::Vector2> buttonFor(const Script& script) const;
  std::optional<engine::Vector2> wayOn();

  Thumb m_Left{101}, m_Right{102};  // numbers that no other finger has
  Script m_Script;
  int m_Thought = 0;      // the match's frame in which the script last decided
  double m_WentOnAt = 0;  // seconds: when the match last ran
  engine::Ref<Game::PlayerMover> m_Stick;
  engine::Ref<Game::IPlayerCamera> m_Camera;
  engine::Ref<HoldShootButton> m_Shoot;
  std::optional<engine::Vector2> m_WayOn;
  int m_Looked = 0;  // frames since wayOn last searched
  std::optional<engine::Vector2> m_Tapped;
  int m_TapPictures = 0, m_SwipePictures = 0;  // frames that are left of a tap, and of a swipe
};

}  // namespace QV::Gui
