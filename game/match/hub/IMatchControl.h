#pragma once

namespace QV::Game {

// What the windows of a match ask of whoever runs it.
struct IMatchControl {
  virtual ~IMatchControl() = default;
  virtual bool isGameInProgress() const = 0;      // it has begun, and nobody has won yet
  virtual bool gameWaitingNextRound() const = 0;  // between two rounds
  virtual void EndGame(
      bool keepInGameScene) = 0;  // the player leaves; kept, the scene stands until its end screen's Continue
  virtual void giveUp() = 0;      // he wanted to come back, but it goes on without him, or not at all
};

}  // namespace QV::Game
