#pragma once
// Who is in the player's party, and what he can do there: get ready, leave, remove a member. The party's state is in
// IGameFlow. Where there is no IParty, windows work all the same, and show nothing of parties.

#include <string>

class GameModeSetting;

namespace QV::Meta {
struct DatabasePlayerInfo;
}

namespace QV {

class IParty {
 public:
  virtual ~IParty() = default;
  // The party's other members, counted from 0. Null: there aren't so many, or the player is in no party.
  virtual const Meta::DatabasePlayerInfo* GetTeamMate(int index) const = 0;
  static bool hasTeamMates(const IParty* party) { return party && party->GetTeamMate(0); }
  // For whom the party waits: friends who aren't ready or, if all are, the leader, who starts the battle.
  virtual std::string whoIsMissing() const = 0;
  // Friends for whom the mode has no place: they would have to leave the party.
  virtual std::string whoHasNoPlaceIn(const GameModeSetting& mode) const = 0;
  virtual bool inviteButtonEnabled() const = 0;
  virtual const std::string& lastUsedTeamCode() const = 0;  // of the party that the player joined last
  // True if the party has no place for `invited` or, if `invited` is empty, no free place at all. Tells the player so.
  virtual bool tellIfFull(const std::string& invited = "") = 0;

  virtual void SetReady() = 0;  // for members; the leader starts the battle instead
  virtual void SetNotReady() = 0;
  virtual void LeaveTeam() = 0;
  virtual void KickPlayer(int index) = 0;  // only the leader can
};

}  // namespace QV
