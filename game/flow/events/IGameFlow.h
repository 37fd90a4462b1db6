#pragma once
// What services ask of the game flow, which stands above all of them. The container finds it, as any other need.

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

  // Of the battle that is being started, loaded or played, and of the last one in the menu. None before the first.
  virtual std::shared_ptr<const GameModeSetting> StartedGameMode() const = 0;
  virtual bool isInGameState() const = 0;
  virtual bool keepInGameAfterDisconnect() const = 0;  // the end screen stands until its Continue
  virtual void setKeepInGameAfterDisconnect(bool keep) = 0;
  virtual const AttachmentSlotsData& attachmentSlotsData() const = 0;  // how strong the player's gear is in it
  virtual int cachedModifiersDifficulty() const = 0;                   // code of the battle's effects; 0: it has none

  virtual Events::TeamCreatingState teamState() const = 0;
  bool isInParty() const { return teamState() != Events::TeamCreatingState::NoTeam; }
  virtual bool isFree() const = 0;        // for a party: he has none, or nobody leads it now
  virtual bool mayJoin() const = 0;       // another one, by his own press: free, or a guest who sees nobody of his
  virtual int inTeamIndex() const = 0;    // the player's own seat in his party; 0: its leader
  virtual int othersInParty() const = 0;  // without himself
  virtual int GetInPartyIndex(const std::string& playerId) const = 0;
  virtual bool NeedBoostedBattle() const = 0;  // weak enemies and strong friends, after too many defeats

  virtual void ModeChanged() = 0;     // the player chose another one: his party must hear of it
  virtual void AllowReconnect() = 0;  // the battle that was cut off may go on: no menu yet
  virtual void EndGame() = 0;         // back to the menu
};

}  // namespace QV
