// Clans. Who is in one says so in his own record.
#include "framework/content/tables/ClanTables.h"
#include "outside/gameserver/Social.h"

// An empty id means no clan; enter() writes one when a player leaves.
static std::string clanOf(const json& player) { return textAt(player, "/allianceId"); }
static int64_t rankOf(const json& player) { return numberAt(player.at("alliancePlayerData"), "rank"); }

// Answers a copy parsed from the table. Changes to it last only when save() or changeMembers() is
// called with it.
static json clan(Call& call, const std::string& id) {
  std::string record = call.database.value("SELECT record FROM clans WHERE id = ?", {id});
  if (record.empty()) throw Refusal{4507, "there is no clan " + id};
  return json::parse(record);
}
static json ownClan(Call& call, Rank least = MEMBER) {
  // Membership is tested before the rank, because a player who left a clan still has a rank in his
  // record.
  if (clanOf(call.player).empty()) throw Refusal{4504, "the player is in no clan"};
  if (rankOf(call.player) < least) throw Refusal{4506, "the player's rank is too low"};
  return clan(call, clanOf(call.player));
}
// Serves new clans and changed ones alike. It also puts the clan into the reply, so handlers that
// end with it need no answer of their own.
static void save(Call& call, const json& clan) {
  call.database.run("INSERT OR REPLACE INTO clans VALUES (?, ?)", {clan["id"], clan.dump()});
  call.reply["alliance"] = clan;
}

// Also used for leaving, with an empty id and MEMBER, so that a former rank isn't carried into the
// next clan.
static void enter(json& player, const std::string& clanId, Rank rank) {
  player["allianceId"] = clanId;
  player["alliancePlayerData"]["rank"] = int(rank);
}

// Keeps the clan's count in step with the players' records, so it has to go with each enter() that
// moves somebody in or out of a clan that goes on. When the last member leaves, the count falls
// from 1 to 0 and the clan's row is deleted; the reply then gets no clan from here.
static void changeMembers(Call& call, json clan, int by) {
  add(clan["memberCount"], by);
  if (clan["memberCount"] > 0) return save(call, clan);
  call.database.run("DELETE FROM clans WHERE id = ?", {clan["id"]});
}

// Another member, or whoever wants to be one. The form's field names him.
static void changeOther(Call& call, const char* field, const std::function<void(json&)>& change) {
  if (call.form(field) == call.playerId) throw Refusal{4506, "not to oneself"};
  const std::string& id = otherPlayer(call, field);
  json other = recordOf(call, id);
  // A refusal thrown by the change skips keepRecord(), so the other one's record stays as it was.
  change(other);
  keepRecord(call.database, id, other);
}
// One of the own clan, with a lower rank.
static void changeMember(Call& call, const json& clan, const char* field, const std::function<void(json&)>& change) {
  // Both checks look at the record just loaded, before the change touches it. An equal rank is
  // refused as well, so two officers can't remove each other.
  changeOther(call, field, [&](json& other) {
    if (clanOf(other) != clan["id"]) throw Refusal{4505, "not a member"};
    if (rankOf(other) >= rankOf(call.player)) throw Refusal{4506, "the other one's rank is too high"};
    change(other);
  });
}

static void found(Call& call, const json& wishes) {
  if (!clanOf(call.player).empty()) throw Refusal{4500, "the player is in a clan"};
  // Founder and time make up the id, so a clan he founds later gets another one.
  std::string id = "clan-" + call.playerId + "-" + std::to_string(call.now);
  enter(call.player, id, LEADER);
  json clan{{"id", id}, {"memberCount", 1}, {"xp", 0}, {"autoJoin", true}, {"autoJoinThreshold", 0}, {"division", 6}};
  // The wishes are laid over the defaults and win where both name a key, as with autoJoin from
  // createAlliance().
  clan.update(wishes);
  levelClan(clan);
  save(call, clan);
}

static void changeName(Call& call) {
  json own = ownClan(call, DEPUTY);
  pay(call, "Gold", call.number("hardPrice"));
  if (call.has("newTag")) own["tag"] = call.form("newTag");
  // A new tag alone doesn't count as a change of name.
  if (call.has("newName")) {
    own["name"] = call.form("newName");
    add(own["nameChanges"], 1);
  }
  save(call, own);
}

static void changeRecruitMessage(Call& call) {
  json own = ownClan(call, DEPUTY);
  pay(call, "Bucks", call.number("softPrice"));
  own["recruitMessage"] = call.form("newValue");
  add(own["recruitMessageChanges"], 1);
  save(call, own);
}

static void createClan(Call& call) {
  // The client sends the price it showed; it must match the content's, or nothing is founded or
  // paid.
  if (call.number("cost") != rowOf<ClanConstants>("ClanConstants", "CreateCost").Value)
    throw Refusal{NOT_VALID, "not the price of a clan"};
  found(call, {{"name", call.form("clanName")}, {"ico", call.form("clanIco")}, {"flag", call.number("clanFlag")}});
  pay(call, "Gold", call.number("cost"));
  call.reply["clanData"] = call.player["alliancePlayerData"];
}

// Unlike createClan(), it sets its own rules for joining, which replace the defaults in found().
// Only the exact text "True" turns autoJoin on.
static void createAlliance(Call& call) {
  found(call, {{"name", call.form("name")},
               {"icon", call.form("icon")},
               {"tag", call.form("tag")},
               {"recruitMessage", call.form("recruitMessage")},
               {"autoJoin", call.form("autoJoin") == "True"},
               {"autoJoinThreshold", call.number("autoJoinThreshold")}});
  if (call.has("softPrice")) pay(call, "Bucks", call.number("softPrice"));
  if (call.has("hardPrice")) pay(call, "Gold", call.number("hardPrice"));
  call.reply["alliancePlayerData"] = call.player["alliancePlayerData"];
}

// Called where somebody becomes a member, in join() and acceptJoin(). Asking to join doesn't need
// it, so a request can wait until there is room.
static void requireRoom(const json& clan) {
  if (clan["memberCount"] >= clan["maxMembers"]) throw Refusal{4510, "the clan is full"};
}

// The field differs because two requests lead here, one with "clanid" and one with "allianceId".
// All refusals come before enter(), so a refused player's record isn't touched.
static void join(Call& call, const char* field) {
  if (!clanOf(call.player).empty()) throw Refusal{4500, "the player is in a clan"};
  json wanted = clan(call, call.form(field));
  if (!wanted["autoJoin"]) throw Refusal{4508, "one has to ask"};
  // Exactly the threshold is enough: with 500 asked for, 500 trophies pass and 499 don't.
  if (numberAt(call.player["trophies"], "overall") < wanted["autoJoinThreshold"])
    throw Refusal{4509, "too few trophies"};
  requireRoom(wanted);
  enter(call.player, wanted["id"], MEMBER);
  changeMembers(call, wanted, 1);
}

static void requestJoin(Call& call, const char* field) {
  if (!clanOf(call.player).empty()) throw Refusal{4500, "the player is in a clan"};
  // Loading the clan refuses an unknown id before a request is stored for it.
  std::string id = clan(call, call.form(field))["id"];
  call.database.run("INSERT OR IGNORE INTO clanRequests VALUES (?, ?)", {id, call.playerId});
  // Members are found through the players' own records, since the clan's record holds no list of
  // them. enter() stores the rank as a number, which lets the query compare it.
  for (auto& row : call.database.rows("SELECT id FROM players WHERE json_extract(record, '$.allianceId') = ? AND "
                                      "json_extract(record, '$.alliancePlayerData.rank') >= 1",
                                      {id}))
    call.pushes.emplace_back(row[0], CLAN_REQUESTS);
}

static void acceptJoin(Call& call) {
  json own = ownClan(call, OFFICER);
  const std::string& id = call.form("playerId");
  // Without a request of his own, nobody can be drawn into a clan.
  if (call.database.rows("SELECT 1 FROM clanRequests WHERE clan = ? AND sender = ?", {own["id"], id}).empty())
    throw Refusal{4517, "nobody asked"};
  requireRoom(own);
  // His requests to other clans go too, as he can be in only one.
  call.database.run("DELETE FROM clanRequests WHERE sender = ?", {id});
  changeOther(call, "playerId", [&](json& other) {
    // He may have entered another clan since he asked, so his present record decides.
    if (!clanOf(other).empty()) throw Refusal{4500, "the other one is in a clan"};
    enter(other, own["id"], MEMBER);
  });
  changeMembers(call, own, 1);
  sendMessage(call, id, 5, "");
}

static void kick(Call& call, const char* field) {
  json own = ownClan(call, OFFICER);
  // changeMember() refuses strangers, oneself and equal or higher ranks by throwing, so the count
  // below falls only after somebody was really removed. Whoever kicks stays, so this doesn't empty
  // the clan.
  changeMember(call, own, field, [](json& other) { enter(other, "", MEMBER); });
  changeMembers(call, own, -1);
  sendMessage(call, call.form(field), 4, "");
}

static void claimClanLevel(Call& call) {
  int64_t level = call.number("allianceLevel");
  // Claimed levels are the keys of an object. Where there is none yet the value is null:
  // contains() then says false, and the assignment below turns it into an object.
  json& claimed = call.player["alliancePlayerData"]["claimedAllianceLevels"];
  // In a clan of level 3, the levels 1 to 3 can be claimed, each of them once.
  if (level < 1 || level > ownClan(call)["level"] || claimed.contains(std::to_string(level)))
    throw Refusal{NOT_VALID, "no reward of this level is due"};
  claimed[std::to_string(level)] = true;
}

// With the player's own part under a name of the caller's.
static void tellOwnClan(Call& call, const char* player) {
  call.reply.update({{"alliance", ownClan(call)}, {player, call.player["alliancePlayerData"]}});
}

static void tellMembers(Call& call) {
  json members = json::array();
  for (const std::string& id : membersOf(call.database, call.form("allianceId")))
    members.push_back({{"playerId", id}, {"alliancePlayerData", recordOf(call, id)["alliancePlayerData"]}});
  // Any clan may be asked for, not just one's own. An unknown id is refused here, by clan().
  call.reply.update({{"alliance", clan(call, call.form("allianceId"))}, {"allianceMembers", members}});
}

static void tellJoinRequests(Call& call) {
  json requests = json::array();
  std::string own = ownClan(call)["id"];
  for (auto& row : call.database.rows("SELECT sender FROM clanRequests WHERE clan = ?", {own}))
    requests.push_back({{"allianceId", own}, {"playerId", row[0]}});
  call.reply["allianceJoinRequests"] = requests;
}

static void leaveClan(Call& call) {
  json own = ownClan(call);
  // A leader may go when he is alone, and changeMembers() then deletes the clan. Otherwise
  // dissolveClan() is his way out.
  if (rankOf(call.player) == LEADER && own["memberCount"] > 1) throw Refusal{4511, "the leader stays until last"};
  enter(call.player, "", MEMBER);
  changeMembers(call, own, -1);
}

static void dissolveClan(Call& call) {
  const std::string id = ownClan(call, LEADER)["id"];
  // Each member's record names the clan, so all of them have to be changed, or they would point to
  // a clan that is gone.
  for (const std::string& member : membersOf(call.database, id)) {
    json record = recordOf(call, member);
    enter(record, "", MEMBER);
    keepRecord(call.database, member, record);
  }
  call.database.run("DELETE FROM clans WHERE id = ?", {id});
  // call.player is a separate object from the records loaded above, so it has to be cleared as
  // well.
  enter(call.player, "", MEMBER);
}

// Makes a handler that sets one key of the clan from one field of the form. `price` names the
// field that holds the price, not an amount; null means that nothing is paid. The handler outlives
// this call, so it captures the parameters by value; the pointers stay valid because the table
// passes string literals.
static Handler changeClan(const char* key, const char* field, bool isNumber = false, const char* price = nullptr) {
  return [=](Call& call) {
    json own = ownClan(call, DEPUTY);
    if (price) pay(call, "Bucks", call.number(price));
    own[key] = isNumber ? json(call.number(field)) : json(call.form(field));
    save(call, own);
  };
}

static void changeAutoJoin(Call& call) {
  json own = ownClan(call, DEPUTY);
  own["autoJoin"] = call.form("newValue") == "True";
  // Without a new threshold the former one stays.
  if (call.has("newThreshold")) own["autoJoinThreshold"] = call.number("newThreshold");
  save(call, own);
}

// Several actions can be asked for under two names that differ in their fields or in the key of
// the answer. The shared functions take the field's name, and the small lambdas here add what
// differs.
static const Answers ANSWERS{
    {"createClan", createClan},
    {"createalliance", createAlliance},
    {"joinClan",
     [](Call& call) {
       join(call, "clanid");
       // Has to follow join(), which changes the rank that is copied here.
       call.reply["clanData"] = call.player["alliancePlayerData"];
     }},
    {"joinalliance",
     [](Call& call) {
       join(call, "allianceId");
       call.reply["playerData"] = call.player["alliancePlayerData"];
     }},
    {"requestjoinclan",
     [](Call& call) {
       requestJoin(call, "clanid");
       call.reply["clanData"] = call.player["alliancePlayerData"];
     }},
    {"requestjoinalliance", [](Call& call) { requestJoin(call, "allianceId"); }},
    {"getalliancejoinrequests", tellJoinRequests},
    {"acceptclanrequest", acceptJoin},
    {"addplayertoalliance", acceptJoin},
    {"kickFromClan", [](Call& call) { kick(call, "toKick"); }},
    {"kickplayerfromalliance", [](Call& call) { kick(call, "playerId"); }},
    {"claimalliancelevelrewards", claimClanLevel},
    {"getallianceandplayerdata", [](Call& call) { tellOwnClan(call, "playerData"); }},
    {"getallianceandplayer", [](Call& call) { tellOwnClan(call, "alliancePlayerData"); }},
    {"getallianceandmembers", tellMembers},
    {"leavealliance", leaveClan},
    {"dissolutealliance", dissolveClan},
    {"declinejoinalliancerequest",
     [](Call& call) {
       // The clan comes from the player's own record and not from the form, so an officer can
       // decline requests to his own clan only. If there is no such request, nothing happens.
       call.database.run("DELETE FROM clanRequests WHERE clan = ? AND sender = ?",
                         {ownClan(call, OFFICER)["id"], call.form("playerId")});
     }},
    {"updateallianceplayerrank",
     [](Call& call) {
       json own = ownClan(call, DEPUTY);
       changeMember(call, own, "playerId", [&](json& other) {
         // The new rank must be below that of whoever gives it, so nobody is raised to his equal.
         // changeMember() has checked the former rank in the same way. The clan isn't saved, since
         // ranks are kept in the players' records.
         if (call.number("rank") < MEMBER || call.number("rank") >= rankOf(call.player))
           throw Refusal{4513, "only ranks below one's own"};
         other["alliancePlayerData"]["rank"] = call.number("rank");
       });
     }},
    {"getclandata",
     [](Call& call) {
       // Starting with an array makes the answer a list even when no members are found.
       call.reply.update({{"alliance", clan(call, call.form("clanid"))}, {"members", json::array()}});
       for (const std::string& id : membersOf(call.database, call.form("clanid")))
         call.reply["members"].push_back(profileOf(call, id));
     }},
    {"refreshClanData", [](Call& call) { tellOwnClan(call, "clanData"); }},
    {"clanrequests",
     [](Call& call) {
       // The same requests as in tellJoinRequests(), but with a card for each sender in place of
       // the bare ids.
       json& cards = call.reply["requests"] = json::array();
       for (auto& row : call.database.rows("SELECT sender FROM clanRequests WHERE clan = ?", {ownClan(call)["id"]}))
         cards.push_back(cardOf(call, row[0]));
     }},
    {"searchalliance",
     [](Call& call) {
       call.reply["alliances"] = json::array();
       // Finds the text anywhere in a name, whatever the case of the letters: "owl" finds "Night
       // Owls". instr() takes it literally, so % and _ are no wildcards as they would be with
       // LIKE.
       for (auto& row : call.database.rows(
                "SELECT record FROM clans WHERE instr(lower(json_extract(record, '$.name')), lower(?)) > 0 LIMIT 50",
                {call.form("allianceName")}))
         call.reply["alliances"].push_back(json::parse(row[0]));
     }},
    {"changeclanflag", changeClan("flag", "flag", true)},
    {"changeclanico", changeClan("ico", "ico")},
    {"changeclantopic", changeClan("topic", "topic", false, "bucks")},
    {"changealliancename", changeName},
    {"changealliancerecruitmentmessage", changeRecruitMessage},
    {"changeclanautojoin", changeAutoJoin},
    {"changeallianceautojoin", changeAutoJoin},
    {"changeallianceautokick",
     [](Call& call) {
       json own = ownClan(call, DEPUTY);
       own["autoKick"] = call.form("newValue") == "True";
       own["autoKickDays"] = call.number("newDays");
       save(call, own);
     }},
    {"changealliancecountry", changeClan("country", "newValue")},
    {"changeallianceemblem", changeClan("icon", "newValue")},
};
