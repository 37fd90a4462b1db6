#pragma once
// A match with all its screens, but without a menu behind it: for ./run watch, and for tests.
//
//   LooseMatch match({.mode = "HeadHunter", .seed = 3}, {.thumbs = 2});

#include "game/gui/hud/screens/TimedCommand.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/Verdict.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/input/LocalInput.h"

namespace QV::Game {
class MatchRunner;
}

namespace QV::Gui {

class LooseMatch : public engine::Referable, public Game::IMatchControl {
 public:
  struct Player {
    bool isPerson = true;  // false: bots play all slots
    int thumbs = 0;        // if any, a script plays in the person's place, with so many thumbs on the screen
    double from = 0;       // seconds of the match that are skipped; only for bots
    Verdict verdict{};     // how the match ends for the player
    std::vector<TimedCommand> commands;  // developers' commands, sent in the player's name
    bool isFilmed = false;               // CinematicScreen takes the place of the HUD
  };
  LooseMatch(MatchChoice choice, Player player);  // starts the game's services (Project), and loads a match's scene
  ~LooseMatch() override;                         // the scene may be destroyed before this object, or after it

  HeadlessMatch& match() { return *m_Match; }
  bool isGameInProgress() const override { return !m_Match->isOver() && !m_Match->frame().Global().gameEnded; }
  bool gameWaitingNextRound() const override { return !m_Match->isOver() && m_Match->frame().Global().gameEnded; }
  void giveUp(bool) override {}
  void EndGame(bool keepInGameScene) override;  // when the player leaves the match, the program ends

 private:
  void show();
  void sendDue();
  void film();
  Player m_Player;
  int32_t m_LastSent = -1;  // the tick of the last command
  std::unique_ptr<HeadlessMatch> m_Match;
  engine::Ref<Game::MatchRunner> m_Runner;
  engine::Ref<Game::LocalInput> m_Input;  // kept, as a search for it in each tick took longer than the match
};

}  // namespace QV::Gui
