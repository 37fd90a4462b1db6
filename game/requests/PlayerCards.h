#pragma once
// What the server tells in short of another player: a friend, or somebody who asks for friendship, asks to join the
// clan, or invites to a party.

#include "framework/server/JsonPart.h"
#include "tools/names/Fields.h"

namespace QV::Meta {

struct FriendDataBase {
  static constexpr int64_t ONLINE_WITHIN = 300, IN_BATTLE_WITHIN = 600;  // seconds since the player was last heard of

  std::string playerId, playerName = "TestQWERTY";
  int32_t level = 5, flag = 1, icon = 5, title = 5, trophies = 500, rank = 5;
  int64_t lastOnline = 0;  // the server's time in seconds
  bool inBattle = false;
  int64_t expire = 0;  // when a request or an invitation lapses; at that second it still holds

  bool IsOnline(int64_t now) const { return now - lastOnline < (inBattle ? IN_BATTLE_WITHIN : ONLINE_WITHIN); }
  bool isExpired(int64_t now) const { return expire < now; }
};

struct FriendData : FriendDataBase {
  // Above 0: this player stands before the other. Those who are online come first, ordered by trophies, then the
  // others, by the time when they were last online.
  int CustomCompare(const FriendData& other, int64_t now) const;
};
struct FriendRequestData : FriendDataBase {};  // also of players who want to join the clan
struct FriendPartyInviteData : FriendDataBase {
  std::string partyCode;
};

// A request that the player has sent.
struct IdExpirePair {
  std::string id;  // of the other player
  int64_t expiration = 0;
  FIELDS(id, expiration)
};

// The player's friends and open requests, as each download of the player's data brings them.
struct FriendsRaw {
  std::vector<FriendData> friends;
  std::vector<FriendRequestData> friendRequest;  // players who want to be friends
  std::vector<IdExpirePair> friendAsked;
  FIELDS(friends, friendRequest, friendAsked)
};

}  // namespace QV::Meta
