/*
 * Keeps friendships and friend requests in the database and lets players join each other's
 * parties. A friendship is two rows in friends, one for each direction; an open request is one row
 * in friendAsks, where player is the one asked and sender the one who asks. A request that can't
 * be granted ends with a thrown Refusal, and in requestFriend, acceptFriend and joinTeam those
 * checks come before the request is written, accepted or passed on. Functions that depend on open
 * requests call dropOldAsks first, so that expired ones don't count.
 */
#include "servers/gameserver/FriendRequests.h"

#include "framework/basics/Cipher.h"
#include "framework/server/GameServerErrors.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/Neighbours.h"
#include "servers/gameserver/Social.h"

using enum QV::Server::DatabaseErrorCodes;

// The durations are set in minutes, while call.now and the stored times count seconds: a setting
// of 5 gives 300.
static int64_t seconds(const char* minutes) { return generalNumber(minutes) * 60; }

// Neighbours are accepted without a row in players; the database is asked only for other ids. The
// caller's own id gets the same refusal as an unknown one.
const std::string& otherPlayer(Call& call, const char* field) {
  const std::string& id = call.form(field);
  const bool isKnown = isNeighbour(id) || !call.database.value("SELECT id FROM players WHERE id = ?", {id}).empty();
  if (id == call.playerId || !isKnown) throw Refusal{friendlistNoRequest, "no such player: " + id};
  return id;
}

static std::vector<std::string> friendsOf(Call& call, const std::string& player) {
  std::vector<std::string> ids;
  for (auto& row : call.database.rows("SELECT friend FROM friends WHERE player = ?", {player})) ids.push_back(row[0]);
  return ids;
}
// The comparison is strict: with a limit of 50, a player with 49 friends has room and one with 50
// has none.
static bool haveRoom(Call& call, const std::string& player) {
  return int64_t(friendsOf(call, player).size()) < generalNumber("SocialFriendListSize");
}

// Whether `sender` has an open friend request to `player`.
static bool hasAsked(Call& call, const std::string& sender, const std::string& player) {
  return !call.database.rows("SELECT 1 FROM friendAsks WHERE player = ? AND sender = ?", {player, sender}).empty();
}
static void forgetAsk(Call& call, const std::string& sender, const std::string& player) {
  call.database.run("DELETE FROM friendAsks WHERE player = ? AND sender = ?", {player, sender});
}
// If a player has more requests than the limit, the oldest are dropped.
static void dropAsksBeyondLimit(Call& call, const std::string& player) {
  // The subquery picks the newest requests, and those outside it go. With a limit of 2 and
  // requests sent at 10, 20 and 20, the one sent at 10 is dropped. The rowid decides between
  // requests of the same second.
  call.database.run(
      "DELETE FROM friendAsks WHERE player = ?1 AND rowid NOT IN (SELECT rowid FROM friendAsks WHERE player = ?1 "
      "ORDER BY sent DESC, rowid DESC LIMIT CAST(?2 AS INTEGER))",
      {player, std::to_string(generalNumber("SocialFriendRequestsLimit"))});
}
static void dropOldAsks(Call& call) {
  // With a duration of 60 minutes and now at 10000, requests sent before 6400 go. One sent at
  // exactly 6400 stays for now, and endOf gives 10000 for it.
  call.database.run("DELETE FROM friendAsks WHERE sent < ?",
                    {std::to_string(call.now - seconds("SocialFriendRequestDuration"))});
}
// Must use the same duration as dropOldAsks, or the client would show another end than the one the
// server keeps to.
static int64_t endOf(const std::string& sent) { return std::stoll(sent) + seconds("SocialFriendRequestDuration"); }

static void tellFriends(Call& call) {
  json& cards = call.reply["friends"] = json::array();
  // A friend without a card is left out of the reply, but still takes up a place in haveRoom,
  // which counts rows.
  for (const std::string& id : friendsOf(call, call.playerId))
    if (json card = cardOf(call, id); !card.is_null()) cards.push_back(std::move(card));
}
static void tellFriendRequests(Call& call) {
  dropOldAsks(call);
  json& cards = call.reply["friendRequest"] = json::array();
  for (auto& row : call.database.rows("SELECT sender, sent FROM friendAsks WHERE player = ?", {call.playerId})) {
    json card = cardOf(call, row[0]);
    if (card.is_null()) continue;
    card["ex"] = endOf(row[1]);
    cards.push_back(std::move(card));
  }
}
// Looks at friendAsks from the sender's side, so the id in each entry is the player who was asked.
void tellAsked(Call& call) {
  json& asked = call.reply["friendAsked"] = json::array();
  for (auto& row : call.database.rows("SELECT player, sent FROM friendAsks WHERE sender = ?", {call.playerId}))
    asked.push_back({{"id", row[0]}, {"expiration", endOf(row[1])}});
}
void allFriends(Call& call) {
  tellFriends(call);
  tellFriendRequests(call);
}
void getFriends(Call& call) {
  if (call.has("friendList")) tellFriends(call);
  if (call.has("friendRequests")) tellFriendRequests(call);
}

// A friendship adds a row to both lists, so both need room. The two codes tell the client whose
// list is full.
static void requireRoom(Call& call, const std::string& other) {
  if (!haveRoom(call, call.playerId)) throw Refusal{friendlistFullMy, "the player has as many friends as he may"};
  if (!haveRoom(call, other)) throw Refusal{friendlistFullOther, "the other one has as many friends as he may"};
}

// Refuses if the two are friends already, or if the other one has asked first; in that case the
// player has to accept instead.
static void requestFriend(Call& call) {
  const std::string& other = otherPlayer(call, "toadd");
  dropOldAsks(call);
  if (has(friendsOf(call, call.playerId), other)) throw Refusal{friendlistAlreadyFriend, "they are friends"};
  if (hasAsked(call, other, call.playerId)) throw Refusal{friendlistCrossRequest, "the other one has asked"};
  requireRoom(call, other);
  // The values go by position: the one asked, the sender, the time. Where the table's key already
  // holds this request, the new row replaces it and its duration starts anew.
  call.database.run("INSERT OR REPLACE INTO friendAsks VALUES (?, ?, ?)",
                    {other, call.playerId, std::to_string(call.now)});
  // Runs after the insert, so that the new request is counted and, being the newest, outlasts
  // older ones.
  dropAsksBeyondLimit(call, other);
  call.pushes.emplace_back(other, FRIENDS);
  allFriends(call);
}

static void acceptFriend(Call& call) {
  const std::string& other = otherPlayer(call, "toadd");
  dropOldAsks(call);
  if (!hasAsked(call, other, call.playerId)) throw Refusal{friendlistNoRequest, "nobody asked"};
  // Checked again here, because either list may have filled up since the request was sent. A
  // refusal leaves the request in place, as it is deleted only afterwards.
  requireRoom(call, other);
  forgetAsk(call, other, call.playerId);
  forgetAsk(call, call.playerId, other);
  // friendsOf searches by the player column alone, so each of the two needs a row of their own. A
  // row that already exists is kept.
  call.database.run("INSERT OR IGNORE INTO friends VALUES (?1, ?2), (?2, ?1)", {call.playerId, other});
  call.pushes.emplace_back(other, FRIENDS);
  allFriends(call);
}

// Deletes both directions, or one of the two would still see the other as a friend. If they aren't
// friends, nothing is deleted and there is no refusal.
static void cancelFriend(Call& call) {
  const std::string& other = otherPlayer(call, "toremove");
  call.database.run("DELETE FROM friends WHERE (player = ?1 AND friend = ?2) OR (player = ?2 AND friend = ?1)",
                    {call.playerId, other});
  call.pushes.emplace_back(other, FRIENDS);
}

// Searches the stored records, not call.player. The result is empty if nobody has the code, and
// both callers rely on that.
static std::string leaderOf(Call& call, const std::string& code) {
  return call.database.value("SELECT id FROM players WHERE json_extract(record, '$.player.teamCode') = ?", {code});
}
// The code by which others join his party. It is random: knowing the player is not enough to guess it.
static std::string teamCodeOf(Call& call) {
  json& battle = call.player["server"]["battle"];
  noteInterrupted(call);
  // The code is asked for only in the menu. So a player who was in a battle has left it, and 0 says that.
  if (!battle.is_null()) battle = 0;
  json& code = call.player["player"]["teamCode"];
  // A code is drawn only if the player has none yet; later calls return the same one. Drawing
  // repeats until no stored record has the same code.
  while (!code.is_string() || code == "") {
    const std::string drawn = Corvane::Core::randomText().substr(0, 6);
    if (leaderOf(call, drawn).empty()) code = drawn;
  }
  return code;
}

static void joinTeam(Call& call) {
  // An empty code isn't looked up, since it could match a record whose code is still empty.
  const std::string leader = call.form("teamCode").empty() ? "" : leaderOf(call, call.form("teamCode"));
  if (leader.empty()) throw Refusal{TeamCodeNotFound, "nobody has this code"};
  if (leader == call.playerId) throw Refusal{CantJoinSameTeam, "it is the player's own"};
  const json player = recordOf(call, leader), card = cardOf(call, leader);
  if (card["bat"] == true) throw Refusal{PlayerInBattle, "he is in a battle"};
  constexpr int64_t SEEKS_PARTY_FOR = 15;  // seconds for which the joining player's client looks for the party
  // The leader learns who is joining from the id in data. If now is 1000, the message expires at
  // 1015.
  sendMessage(call, leader, {{"type", 1}, {"data", call.playerId}, {"expiration", call.now + SEEKS_PARTY_FOR}});
  const std::string hero = textAt(player, "/heroes/selected");
  const json own = player["heroes"]["heroes"].value(hero, json::object());
  int64_t strength = 0;
  // Takes the largest of the values, or 0 if there are none: 3, 7 and 5 give 7.
  for (const int64_t rivals : rivalsOf(player)) strength = std::max(strength, rivals);
  // Describes the leader, so that the client can show the party. A negative skin number is sent as
  // 0.
  call.reply["teamLeader"] = {{"playerId", leader},
                              {"name", card["name"]},
                              {"level", card["lvl"]},
                              {"flg", card["flag"]},
                              {"ic", card["ico"]},
                              {"tit", card["title"]},
                              {"selectedHero", hero},
                              {"selectedSkin", std::max<int64_t>(numberAt(own, "selected"), 0)},
                              {"selectedHeroLevel", numberAt(own, "l")},
                              {"heroLevelForMatchmaking", numberAt(own, "l")},
                              {"matchMakingDifficulty", strength}};
}

// A denied request is just deleted: the one who asked gets no push, and the reply carries no
// lists.
static const Answers FRIEND_ANSWERS{
    {"refreshfrienddata", getFriends},
    {"friendrequest", requestFriend},
    {"friendaccept", acceptFriend},
    {"friendcancel", cancelFriend},
    {"frienddeny", [](Call& call) { forgetAsk(call, call.form("toAdd"), call.playerId); }},
    {"partyinvite",
     [](Call& call) {
       const std::string& other = otherPlayer(call, "toinvite");
       if (!has(friendsOf(call, call.playerId), other)) throw Refusal{friendlistNoRequest, "only friends are invited"};
       json card = cardOf(call, call.playerId);
       const int64_t end = call.now + seconds("SocialFriendPartyInviteDuration");
       // The friend gets the caller's own card with the code that jointeam expects. The card and
       // the message around it carry the same end, so neither outlasts the other.
       card.update({{"partyCode", teamCodeOf(call)}, {"ex", end}});
       sendMessage(call, other, {{"type", 3}, {"data", card.dump()}, {"expiration", end}});
     }},
    {"generateteambattlecode", [](Call& call) { call.reply["teamCode"] = teamCodeOf(call); }},
    {"jointeam", joinTeam},
};
