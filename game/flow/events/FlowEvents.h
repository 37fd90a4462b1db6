#pragma once
// Events of the game flow, which leads the player from the first scene to the menu, into a battle and back.

#include "game/flow/events/TriggerEvent.h"

namespace QV::Events {

struct AppStarted {};  // the game has loaded its first scenes after the start

struct StartLoading {
  enum class LoadingType { AppStart, StartGame, EndGame, ServerError, Other };
  LoadingType type;
};
struct LoadingFinished {
  bool withError = false;
};
struct UpdateLoadingEvent {
  float progress;              // 0 to 1
  bool forceInfinite = false;  // true: it isn't known how long the loading takes
};
struct WaitForData {
  bool started;  // true: a wait begins; false: it has ended
};
struct AllScenesUnloaded {};  // despite the name: the menu and the match are only about to be unloaded
struct BattleNotLoaded {};    // the battle's scene can't be shown: the player returns to the menu

struct GameFlowEnterMenu {
  bool isAfterFinishedBattle;
};
struct GameFlowLeaveMenu {};
struct WaitingForFtue {};  // the menu is loaded, but the player is still on his first steps
struct FtueDone {};        // the player's first steps are behind him

struct TutorialStepComplete {  // a step of the first tutorial battle is done
  std::string stepName;
  float time;  // seconds from the battle's start to this step's end
};
struct Tutorial2Progress {  // a phase or a lesson of the second tutorial began
  std::string stepName;
};

struct BattleEndAnswered {};  // the player is back in the menu after a battle, and its result can be shown
struct BattleEndSeen {};      // the player has seen that result and goes on

struct PlayerDataGetDone : TriggerEventBase {};  // all of the player's record was downloaded
struct SessionStarted : TriggerEventBase {       // the player began to play, or came back after a while
  int64_t serverTime = 0;                        // in seconds
};

}  // namespace QV::Events
