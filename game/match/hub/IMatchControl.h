#pragma once

namespace QV::Game {

// What the windows of a match ask of the service that runs it.
struct IMatchControl {
  virtual ~IMatchControl() = default;
  virtual bool isGameInProgress() const = 0;      // it has begun, and nobody has won yet
  virtual bool gameWaitingNextRound() const = 0;  // between two rounds
  // The player leaves. `keepInGameScene`: the match's scene stays until he closes its end screen.
  virtual void EndGame(bool keepInGameScene) = 0;
  // For a player who returns and can't play on: the match is over (`isOver`), or goes on without him.
  virtual void giveUp(bool isOver) = 0;
};

}  // namespace QV::Game
