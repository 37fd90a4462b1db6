#pragma once

namespace QV::Game {

// What the match's scene asks of who brought the player there.
struct IMatchHost {
  virtual ~IMatchHost() = default;
  virtual bool canShowEnemyHpBars() const = 0;         // of the started mode
  virtual bool keepInGameAfterDisconnect() const = 0;  // the last picture of the match stays
  virtual void LeaveMatch() = 0;                       // out of the room; who is in none goes back to the menu
};

}  // namespace QV::Game
