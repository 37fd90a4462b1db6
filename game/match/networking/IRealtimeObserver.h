#pragma once
#include "game/heroes/roster/BotForGame.h"
#include "game/match/networking/ConnectionEvents.h"

namespace Corvane::Core {
enum class DisconnectCause;
}

namespace QV::Networking {

enum class ConnectGameStatus { disconnected, startConnecting, preparingGame, inGame };

// A way to gather the players of a battle. Those that meet others over the relay hear what it says by themselves
// (OnlineObserver.h).
struct IRealtimeObserver {
  virtual ~IRealtimeObserver() = default;
  virtual bool IsRunning() const = 0;  // a stopped one is told nothing any more
  virtual void Disconnect() = 0;
  virtual void DoUpdate(ConnectGameStatus) {}  // once in each picture, until the match runs
  virtual void OnAllresourcesLoaded() {}       // the match's scene is ready, and the players are known

  // ---- The line to the relay
  virtual bool Reconnect() { return false; }  // into the last match; false: there is none
  virtual void OnConnectionFail(Corvane::Core::DisconnectCause, bool /*isInitial*/) {}  // not opened, or lost
  virtual void OnDisconnectedFromRealtime() {}                                    // then, and when it was the own wish
  virtual bool goesOnElsewhere(Corvane::Core::DisconnectCause) { return false; }  // true: it costs him nothing
  virtual bool OnMaxCCuReached(RealtimeMaxCCUReached&) { return false; }          // true: a battle offline will do

  // ---- What the match asks
  virtual int matchMakingDifficulty() const { return 0; }
  virtual int maxPlayedBattles() const { return 0; }  // of those who play together
  virtual int GetBotCount() const { return 0; }
  virtual BotForGame GetBot(int) const { return {}; }  // behind the bots stand those who replace players
};

}  // namespace QV::Networking
