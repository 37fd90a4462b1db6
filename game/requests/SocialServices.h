#pragma once
// Interfaces through which requests and the socket reach the social features. The services of inbox, friends and clans
// implement them.

#include "game/requests/Rewards.h"

namespace QV {
using Corvane::Core::JsonPart;

struct IInbox {
  virtual ~IInbox() = default;
  virtual void GetAllMessages() = 0;  // asks the server for them
  virtual void DeleteMessage(const std::string& messageId) = 0;
  virtual void SetMessageResult(const Server::InboxDataRaw& inbox, const JsonPart& archive) = 0;
  virtual void stopAsking() = 0;  // while there is no connection
};
struct IFriends {
  virtual ~IFriends() = default;
  virtual void ForceRefreshFriends() = 0;
  virtual void LoadFriends(const JsonPart& friends) = 0;
  virtual void LoadRequests(const JsonPart& requests) = 0;
  virtual void PartyInviteReceived(const std::string& invitation) = 0;
  virtual void OnPlayerAcceptJoinCode(const std::string& playerId) = 0;
};
struct IClans {
  virtual ~IClans() = default;
  virtual void GetJoinRequests() = 0;
  virtual void LoadJoinRequests(const JsonPart& requests) = 0;
  virtual void ForceRefreshClanData(bool canOutsideClan) = 0;
  virtual void MarkChanged(int memberBalance) = 0;
  virtual void setNextWarCheck(int64_t time) = 0;
};

// Published when it becomes known, or changes, whether the player is in a clan.
struct ClanStateChanged {
  bool isInClan = false;
  std::string clanId;
};
enum class ClanChatMessageType {
  Normal,
  ClanCreated,
  ClanJoined,
  ClanKicked,
  ClanLeft,
  Promoted,
  Demoted,
  ClanAccepted,
  ClanLevelUp,
  ClanWarDivisionPromote,
  ClanWarDivisionDemote
};

}  // namespace QV
