// Friends, and the parties to which they invite each other.
#include "outside/gameserver/Neighbours.h"
#include "outside/gameserver/Social.h"

json cardsOf(Call& call, const char* sql, const std::string& key) {
  json cards = json::array();
  for (auto& row : call.database.rows(sql, {key})) cards.push_back(cardOf(call, row[0]));
  return cards;
}

const std::string& otherPlayer(Call& call, const char* field) {
  const std::string& id = call.form(field);
  const bool isKnown = isNeighbour(id) || !call.database.value("SELECT id FROM players WHERE id = ?", {id}).empty();
  if (id == call.playerId || !isKnown) throw Refusal{4192, "no such player: " + id};
  return id;
}

static void tellFriends(Call& call) {
  call.reply["friends"] = cardsOf(call, "SELECT friend FROM friends WHERE player = ?", call.playerId);
}
static void tellFriendRequests(Call& call) {
  call.reply["friendRequest"] = cardsOf(call, "SELECT sender FROM friendRequests WHERE player = ?", call.playerId);
}
void allFriends(Call& call) {
  tellFriends(call);
  tellFriendRequests(call);
}
void getFriends(Call& call) {
  if (call.has("friendList")) tellFriends(call);
  if (call.has("friendRequests")) tellFriendRequests(call);
}

static void requestFriend(Call& call) {
  const std::string& other = otherPlayer(call, "toadd");
  if (!call.database.rows("SELECT 1 FROM friends WHERE player = ? AND friend = ?", {call.playerId, other}).empty())
    throw Refusal{4195, "they are friends"};
  if (!call.database.rows("SELECT 1 FROM friendRequests WHERE player = ? AND sender = ?", {call.playerId, other})
           .empty())
    throw Refusal{4194, "the other one has asked"};
  call.database.run("INSERT OR IGNORE INTO friendRequests VALUES (?, ?)", {other, call.playerId});
  call.pushes.emplace_back(other, FRIENDS);
  allFriends(call);
}

static void acceptFriend(Call& call) {
  const std::string& other = otherPlayer(call, "toadd");
  if (call.database.rows("SELECT 1 FROM friendRequests WHERE player = ? AND sender = ?", {call.playerId, other})
          .empty())
    throw Refusal{4192, "nobody asked"};
  call.database.run("DELETE FROM friendRequests WHERE player = ? AND sender = ?", {call.playerId, other});
  call.database.run("INSERT OR IGNORE INTO friends VALUES (?1, ?2), (?2, ?1)", {call.playerId, other});
  call.pushes.emplace_back(other, FRIENDS);
  allFriends(call);
}

static void cancelFriend(Call& call) {
  const std::string& other = otherPlayer(call, "toremove");
  call.database.run("DELETE FROM friends WHERE (player = ?1 AND friend = ?2) OR (player = ?2 AND friend = ?1)",
                    {call.playerId, other});
  call.pushes.emplace_back(other, FRIENDS);
}

static void joinTeam(Call& call) {
  constexpr int64_t LONGEST_BATTLE = 600;  // seconds; after that it was cut off
  std::string leader =
      call.form("teamCode").size() != 6
          ? ""
          : call.database.value("SELECT id FROM players WHERE substr(id, 1, 6) = ?", {call.form("teamCode")});
  if (leader.empty()) throw Refusal{4091, "nobody has this code"};
  if (leader == call.playerId) throw Refusal{4092, "it is the player's own"};
  const json player = recordOf(call, leader), card = cardOf(call, leader);
  if (call.now - numberAt(player["server"], "battle") < LONGEST_BATTLE) throw Refusal{4310, "he is in a battle"};
  constexpr int64_t WAITS = 15;  // seconds that the friend looks for the party
  sendMessage(call, leader, {{"type", 1}, {"data", call.playerId}, {"expiration", call.now + WAITS}});
  const std::string hero = textAt(player, "/heroes/selected");
  const json own = player["heroes"]["heroes"].value(hero, json::object());
  int64_t strength = 0;
  for (const json& mode : player.value("gameModes", json::object()))
    strength = std::max(strength, numberAt(mode, "mmv"));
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

static const Answers ANSWERS{
    {"refreshfrienddata", getFriends},
    {"friendrequest", requestFriend},
    {"friendaccept", acceptFriend},
    {"friendcancel", cancelFriend},
    {"frienddeny",
     [](Call& call) {
       call.database.run("DELETE FROM friendRequests WHERE player = ? AND sender = ?",
                         {call.playerId, call.form("toAdd")});
     }},
    {"partyinvite",
     [](Call& call) {
       json card = cardOf(call, call.playerId);
       card["code"] = call.playerId;
       sendMessage(call, otherPlayer(call, "toinvite"), 3, card.dump());
     }},
    {"generateteambattlecode",
     [](Call& call) { call.reply["teamCode"] = call.player["player"]["teamCode"] = call.playerId.substr(0, 6); }},
    {"jointeam", joinTeam},
};
