#pragma once
#include "game/heroes/roster/BotForGame.h"

namespace QV::Networking {

enum class ConnectGameStatus { disconnected, startConnecting, preparingGame, inGame };

// A way to gather the players of a battle.
struct IRealtimeObserver {
  virtual ~IRealtimeObserver() = default;
  virtual bool IsRunning() const = 0;  // a stopped one is told nothing any more
  virtual void Disconnect() = 0;
  virtual void DoUpdate(ConnectGameStatus status) = 0;  // once in each picture, until the match runs
  virtual void OnAllresourcesLoaded() = 0;              // the match's scene is ready, and the players are known

  virtual int matchMakingDifficulty() const = 0;
  virtual int GetBotCount() const = 0;
  virtual const BotForGame& GetBot(int index) const = 0;  // the player's own replacement is the last one
};

}  // namespace QV::Networking
