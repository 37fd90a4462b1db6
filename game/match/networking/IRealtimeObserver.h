#pragma once
#include "game/heroes/roster/BotForGame.h"
#include "game/match/networking/ConnectionEvents.h"

namespace Corvane::Core {
enum class DisconnectCause;
}

namespace QV::Networking {

enum class ConnectGameStatus { disconnected, startConnecting, preparingGame, inGame };

// An observer does one task for RealtimeConnection, such as gathering the players of a battle. RealtimeConnection calls
// these functions to tell the observer what happens. Observers that use the relay derive from OnlineObserver.
struct IRealtimeObserver {
  virtual ~IRealtimeObserver() = default;
  virtual bool IsRunning() const = 0;  // a stopped observer is told nothing any more
  virtual void Disconnect() = 0;
  virtual void DoUpdate(ConnectGameStatus) {}  // once a frame, until the match runs
  virtual void OnAllresourcesLoaded() {}       // the match's scene is ready, and the players are known

  // ---- The connection to the relay
  virtual bool Reconnect() { return false; }  // into the last match; false: there is none
  virtual void OnConnectionFail(Corvane::Core::DisconnectCause, bool /*isInitial*/) {}  // not opened, or lost
  virtual void OnDisconnectedFromRealtime() {}  // after a failed connection, and when the player himself left
  // Asked when the connection is lost. True: this observer opens a new one by itself, maybe in another region.
  virtual bool goesOnElsewhere(Corvane::Core::DisconnectCause) { return false; }
  virtual bool OnMaxCCuReached(RealtimeMaxCCUReached&) { return false; }  // true: play with bots alone instead

  // ---- What the match asks
  virtual int matchMakingDifficulty() const { return 0; }
  virtual int maxPlayedBattles() const { return 0; }  // the most battles that any player of the party has played
  virtual int GetBotCount() const { return 0; }
  virtual BotForGame GetBot(int) const { return {}; }  // numbers from GetBotCount() on are bots that replace players
};

}  // namespace QV::Networking
