/*
 * Ties the server's short keys to the fields of player cards and decides the order of friends.
 */
#include "game/requests/PlayerCards.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

// Also serves FriendData and FriendRequestData, which add no fields to the base.
template <class Each> void fields(FriendDataBase& r, Each each) {
  each("id", r.playerId);
  each("name", r.playerName);
  each("lvl", r.level);
  each("flag", r.flag);
  each("ico", r.icon);
  each("title", r.title);
  each("trophies", r.trophies);
  each("rank", r.rank);
  each("lac", r.lastOnline);
  each("bat", r.inBattle);
  each("ex", r.expire);
}
template <class Each> void fields(FriendPartyInviteData& r, Each each) {
  // Without the cast this overload would call itself instead of the one for the base.
  fields(static_cast<FriendDataBase&>(r), each);
  each("partyCode", r.partyCode);
}
JSON_RECORD(std::vector<FriendData>)
JSON_RECORD(std::vector<FriendRequestData>)
JSON_RECORD(std::vector<IdExpirePair>)
JSON_RECORD(FriendPartyInviteData)
JSON_RECORD(FriendsRaw)

int FriendData::CustomCompare(const FriendData& other, int64_t now) const {
  const bool isOnline = IsOnline(now);
  if (isOnline != other.IsOnline(now)) return isOnline ? 1 : -1;
  if (isOnline && trophies != other.trophies) return trophies > other.trophies ? 1 : -1;
  if (!isOnline && lastOnline != other.lastOnline) return lastOnline > other.lastOnline ? 1 : -1;
  // The operands are swapped so that names run upwards: Anna against Bob compares "Bob" with
  // "Anna", which is above 0, and Anna stands first.
  return other.playerName.compare(playerName);
}

}  // namespace QV::Meta
