#pragma once
// What services ask of the game flow. The game flow itself uses these services, so they know it only by this interface.
// They get it like any other dependency.

#include <climits>
#include <memory>
#include <string>

#include "game/flow/events/PartyEvents.h"

class GameModeSetting;
struct AttachmentSlotsData;

namespace QV {

class IGameFlow {
 public:
  static constexpr int NOT_IN_PARTY = INT_MAX;
  virtual ~IGameFlow() = default;

  // The mode of the battle that is being started, loaded or played; in the menu, that of the last battle. None before
  // the first battle.
  virtual std::shared_ptr<const GameModeSetting> StartedGameMode() const = 0;
  virtual bool isInGameState() const = 0;
  // Whether the end screen stays until the player presses Continue, though the connection to the match has ended.
  virtual bool keepInGameAfterDisconnect() const = 0;
  virtual void setKeepInGameAfterDisconnect(bool keep) = 0;
  virtual const AttachmentSlotsData& attachmentSlotsData() const = 0;  // how strong the player's gear is in the battle
  virtual int cachedModifiersDifficulty() const = 0;                   // how hard the battle's effects may be; 0: none

  virtual Events::TeamCreatingState teamState() const = 0;
  bool isInParty() const { return teamState() != Events::TeamCreatingState::NoTeam; }
  virtual bool isJoining() const = 0;     // the player has used a party's code, but isn't let in yet
  virtual bool isFree() const = 0;        // the player has no party, or its leader is away
  virtual bool mayJoin() const = 0;       // the player may leave his party, if he is in one, to join another
  virtual int inTeamIndex() const = 0;    // the player's own seat in his party; 0: its leader
  virtual int othersInParty() const = 0;  // members without the player himself
  virtual int GetInPartyIndex(const std::string& playerId) const = 0;
  virtual bool NeedBoostedBattle() const = 0;  // after too many defeats, the next battle is easier

  virtual void ModeChanged() = 0;  // the player chose another mode: his party must hear of it
  // Called before the first menu is shown: the player may return to the battle from which he was cut off.
  virtual void AllowReconnect() = 0;
  virtual void EndGame() = 0;  // back to the menu
};

}  // namespace QV
