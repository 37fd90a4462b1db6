#pragma once
// What the player can do about his party, and who is in it. Its state is IGameFlow's. Windows ask for it as a pointer:
// without parties nothing of them is seen.

#include <string>

class GameModeSetting;

namespace QV::Meta {
struct DatabasePlayerInfo;
}

namespace QV {

class IParty {
 public:
  virtual ~IParty() = default;
  // The others in it, from 0. None: there aren't so many, or he is in no party.
  virtual const Meta::DatabasePlayerInfo* GetTeamMate(int index) const = 0;
  // Whether there is one.
  static bool hasTeamMates(const IParty* party) { return party && party->GetTeamMate(0); }
  virtual std::string whoIsMissing() const = 0;  // friends who aren't ready; after them the leader, who begins
  virtual std::string whoHasNoPlaceIn(const GameModeSetting& mode) const = 0;  // and would have to leave him
  virtual bool inviteButtonEnabled() const = 0;
  virtual bool tellIfFull(const std::string& invited = "") = 0;  // for whom he invites, or anybody; true: it is

  virtual void SetReady() = 0;  // only members say so, not the leader
  virtual void SetNotReady() = 0;
  virtual void LeaveTeam() = 0;
  virtual void KickPlayer(int index) = 0;  // only the leader can
};

}  // namespace QV
