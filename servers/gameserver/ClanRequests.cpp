#include "servers/gameserver/ClanRequests.h"

#include "engine/core/Utf8.h"
#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/server/GameServerErrors.h"
#include "game/requests/SocialServices.h"
#include "servers/gameserver/ClanWars.h"
#include "servers/gameserver/FriendRequests.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/PlayerRequests.h"
#include "servers/gameserver/Social.h"

using QV::ClanChatMessageType;
using QV::Server::DatabaseErrorCodes;
using enum QV::Server::DatabaseErrorCodes;
using enum QV::Server::DatabaseMessageType;

static std::string clanOf(const json& player) { return textAt(player, "/allianceId"); }
static int64_t rankOf(const json& player) { return numberAt(player.at("alliancePlayerData"), "rank"); }
static int64_t clanConstant(const char* name) { return rowOf<ClanConstants>("ClanConstants", name).Value; }

// ---- A clan's record

json newClan(const std::string& id) {
  json clan{{"id", id},
            {"name", ""},
            {"memberCount", 0},
            {"xp", 0},
            {"autoJoin", true},
            {"autoJoinThreshold", 1},
            {"division", 6},
            {"nameChanges", 0},
            {"topic", ""},
            {"lastTopicChange", 0},
            {"ico", "0-3"},
            {"flag", 0},
            {"recruitMessage", ""},
            {"recruitMessageChanges", 0}};
  levelClan(clan);
  return clan;
}

json clanRecord(Call& call, const std::string& id) {
  endWars(call);
  constexpr int64_t REFRESH = 600;  // seconds until clients ask for the clan again, and see what others have won for it
  json clan = json::parse(call.database.value("SELECT record FROM clans WHERE id = ?", {id}), nullptr, false);
  if (!clan.is_object()) return json();
  renewWar(clan, call.now);
  clan["refresh"] = std::min(call.now + REFRESH, warCounted(call.now));
  return clan;
}

static json clan(Call& call, const std::string& id) {
  json found = clanRecord(call, id);
  if (found.is_null()) throw Refusal{ClanNotExist, "there is no clan " + id};
  return found;
}
static json ownClan(Call& call, Rank least = MEMBER) {
  if (clanOf(call.player).empty()) throw Refusal{ClanNotIn, "the player is in no clan"};
  if (rankOf(call.player) < least) throw Refusal{ClanNoPermission, "the player's rank is too low"};
  return clan(call, clanOf(call.player));
}

// The clan's members, as this request has changed them. The database still lacks the caller's change: his record is
// written after the request.
static std::vector<std::string> presentMembers(Call& call, const std::string& clan) {
  std::vector<std::string> ids = membersOf(call.database, clan);
  std::erase(ids, call.playerId);
  if (clanOf(call.player) == clan) ids.push_back(call.playerId);
  return ids;
}
static int64_t countOf(Call& call, const std::string& clan, int64_t rank, const std::string& except) {
  const std::vector<std::string> members = presentMembers(call, clan);
  return std::ranges::count_if(
      members, [&](const std::string& id) { return id != except && rankOf(recordOf(call, id)) == rank; });
}

// A clan without members is deleted.
static void save(Call& call, json clan) {
  clan["memberCount"] = presentMembers(call, clan["id"]).size();
  if (clan["memberCount"] == 0) return call.database.run("DELETE FROM clans WHERE id = ?", {clan["id"]});
  call.database.run("INSERT OR REPLACE INTO clans VALUES (?, ?)", {clan["id"], clan.dump()});
  call.reply["alliance"] = clan;
}

// Writes a line into the clan's chat. Members read it, and their clients learn from it what has changed.
static void tell(Call& call, const std::string& clan, ClanChatMessageType type, const json& about = json::object()) {
  json line{{"t", std::to_string(int(type))}, {"name", textAt(call.player, "/player/playerName")}};
  line.update(about);
  call.lines.push_back({clan, call.playerId, line, call.now});
}
void tellLevel(Call& call, const json& clan) {
  tell(call, clan["id"], ClanChatMessageType::ClanLevelUp, {{"cNum", std::to_string(numberAt(clan, "level"))}});
}
void tellDivision(Call& call, const json& clan, int64_t former) {
  using enum ClanChatMessageType;
  const int64_t division = clan["division"];
  tell(call, clan["id"], division < former ? ClanWarDivisionPromote : ClanWarDivisionDemote,
       {{"cNum", std::to_string(division)}});
}

// ---- Members

static void enter(json& player, const std::string& clanId, Rank rank) {
  player["allianceId"] = clanId;
  player["alliancePlayerData"]["rank"] = int(rank);
}

// Applies `change` to the record of the player whose id is in the form's `field`. Returns his id and name, for a
// message in the clan's chat.
static json changeOther(Call& call, const char* field, const std::function<void(json&)>& change) {
  if (call.form(field) == call.playerId) throw Refusal{ClanNoPermission, "not to oneself"};
  const std::string& id = otherPlayer(call, field);
  json other = recordOf(call, id);
  change(other);
  keepRecord(call.database, id, other);
  return {{"u2id", id}, {"u2name", textAt(other, "/player/playerName")}};
}
// Like changeOther, but for a member of the caller's clan whose rank is lower than the caller's.
static json changeMember(Call& call, const json& clan, const char* field, const std::function<void(json&)>& change) {
  return changeOther(call, field, [&](json& other) {
    if (clan["id"] != clanOf(other)) throw Refusal{ClanAlreadyDone, "not a member any more"};
    if (rankOf(other) >= rankOf(call.player)) throw Refusal{ClanNoPermission, "the other one's rank is too high"};
    change(other);
  });
}

static void requireRoom(const json& clan) {
  if (clan["memberCount"] >= clan["maxMembers"]) throw Refusal{ClanIsFull, "the clan is full"};
}
// A clan whose record is damaged doesn't count: its members may join others.
static bool isInClan(Call& call, const json& player) {
  return !clanOf(player).empty() && !clanRecord(call, clanOf(player)).is_null();
}
static void requireNoClan(Call& call, const json& player) {
  if (isInClan(call, player)) throw Refusal{AlreadyInClan, "already in a clan"};
}
// Whoever joins, asks or founds a clan must be in none, and have come so far that clans are open to him.
static void requireWayIn(Call& call) {
  requireNoClan(call, call.player);
  if (!call.player.at("alliancePlayerData").value("isUnlockded", false))
    throw Refusal{ClanLocked, "clans aren't open to him yet"};
}

static void join(Call& call, const char* field) {
  requireWayIn(call);
  const json wanted = clan(call, call.form(field));
  if (!wanted["autoJoin"]) throw Refusal{ClanAutojoinOff, "one has to ask"};
  if (numberAt(call.player["player"], "level") < wanted["autoJoinThreshold"])
    throw Refusal{ClanAutojoinLimited, "the player's level is too low"};
  requireRoom(wanted);
  enter(call.player, wanted["id"], MEMBER);
  call.database.run("DELETE FROM joinRequests WHERE sender = ?", {call.playerId});
  save(call, wanted);
  tell(call, wanted["id"], ClanChatMessageType::ClanJoined);
}

static void leaveClan(Call& call) {
  if (!clanOf(call.player).empty() && !isInClan(call, call.player)) return enter(call.player, "", MEMBER);
  const json own = ownClan(call);
  if (rankOf(call.player) == LEADER && own["memberCount"] > 1)
    throw Refusal{ClanLeaderCanNotLeave, "the leader stays until last"};
  enter(call.player, "", MEMBER);
  save(call, own);
  tell(call, own["id"], ClanChatMessageType::ClanLeft);
}

static void dissolveClan(Call& call) {
  const std::string id = ownClan(call, LEADER)["id"];
  for (const std::string& member : presentMembers(call, id)) {
    if (member == call.playerId) continue;
    json other = recordOf(call, member);
    enter(other, "", MEMBER);
    keepRecord(call.database, member, other);
    sendMessage(call, member, int(ClanKicked), "");
  }
  enter(call.player, "", MEMBER);
  call.database.run("DELETE FROM clans WHERE id = ?", {id});
}

static void kick(Call& call, const char* field) {
  const json own = ownClan(call, OFFICER);
  const json other = changeMember(call, own, field, [](json& member) { enter(member, "", MEMBER); });
  save(call, own);
  sendMessage(call, other["u2id"], int(ClanKicked), "");
  tell(call, own["id"], ClanChatMessageType::ClanKicked, other);
}

// A member can be raised up to the caller's own rank. A clan has one leader: when he makes another member the leader,
// he becomes a deputy himself.
static void changeRank(Call& call) {
  const json own = ownClan(call, OFFICER);
  const int64_t rank = call.number("rank");
  int64_t former = 0;
  json other = changeMember(call, own, "playerId", [&](json& member) {
    former = rankOf(member);
    if (rank < MEMBER || rank > rankOf(call.player) || rank == former)
      throw Refusal{ClanWrongRank, "no such change of rank"};
    // A leader who hands over his rank becomes a deputy.
    const int64_t gainingRank = rank == LEADER ? int64_t(DEPUTY) : rank;
    const char* limit = gainingRank == OFFICER ? "OfficerCount" : "DeputyCount";
    if (gainingRank != MEMBER && countOf(call, own["id"], gainingRank, call.form("playerId")) >= clanConstant(limit))
      throw Refusal{ClanTooManyRank, "there are enough of this rank"};
    member["alliancePlayerData"]["rank"] = rank;
  });
  if (rank == LEADER) call.player["alliancePlayerData"]["rank"] = int(DEPUTY);
  other["cNum"] = std::to_string(rank);
  tell(call, own["id"], rank > former ? ClanChatMessageType::Promoted : ClanChatMessageType::Demoted, other);
}

// ---- Requests to join

static void dropOldRequests(Call& call) {
  call.database.run("DELETE FROM joinRequests WHERE sent < CAST(? AS INTEGER)",
                    {std::to_string(call.now - clanConstant("JoinRequestTTL") * DAY)});
}
static bool hasAsked(Call& call, const json& clan, const std::string& player) {
  dropOldRequests(call);
  return !call.database.rows("SELECT 1 FROM joinRequests WHERE clan = ? AND sender = ?", {clan["id"], player}).empty();
}

static void requestJoin(Call& call, const char* field) {
  requireWayIn(call);
  const std::string id = clan(call, call.form(field))["id"];
  json& own = call.player["alliancePlayerData"];
  json& locked = own["requestPlayerData"][id]["lockedUntil"];
  if (locked.is_number() && call.now <= locked)
    throw Refusal{ClanRequestAgain, "this clan was asked a short while ago"};
  if (numberAt(own, "requestCount") >= clanConstant("JoinRequestsPerDay"))
    throw Refusal{ClanTooManyRequest, "enough for today"};
  locked = call.now + clanConstant("JoinRequestAgainDuration") * 3600;
  add(own["requestCount"], 1);
  call.database.run("INSERT OR REPLACE INTO joinRequests VALUES (?, ?, CAST(? AS INTEGER))",
                    {id, call.playerId, std::to_string(call.now)});
  for (const std::string& member : presentMembers(call, id))
    if (rankOf(recordOf(call, member)) >= OFFICER) call.pushes.emplace_back(member, CLAN_REQUESTS);
}

static void acceptJoin(Call& call) {
  const json own = ownClan(call, OFFICER);
  const std::string& id = call.form("playerId");
  if (!hasAsked(call, own, id)) throw Refusal{ClanRequestNotExist, "nobody asked"};
  requireRoom(own);
  const json other = changeOther(call, "playerId", [&](json& player) {
    requireNoClan(call, player);
    enter(player, own["id"], MEMBER);
  });
  call.database.run("DELETE FROM joinRequests WHERE sender = ?", {id});
  save(call, own);
  sendMessage(call, id, int(ClanAccepted), "");
  tell(call, own["id"], ClanChatMessageType::ClanAccepted, other);
}

static void tellJoinRequests(Call& call) {
  const std::string own = ownClan(call)["id"];
  call.reply["allianceJoinRequests"] = json::array();
  for (auto& row : call.database.rows("SELECT sender FROM joinRequests WHERE clan = ?", {own}))
    call.reply["allianceJoinRequests"].push_back({{"allianceId", own}, {"playerId", row[0]}});
}
void tellWhoAsks(Call& call, const char* key) {
  const std::string own = clanOf(call.player);
  if (own.empty() || rankOf(call.player) < OFFICER) return;
  dropOldRequests(call);
  json& cards = call.reply[key] = json::array();
  for (auto& row : call.database.rows("SELECT sender, sent FROM joinRequests WHERE clan = ? ORDER BY sent", {own})) {
    json card = cardOf(call, row[0]);
    if (card.is_null()) continue;
    card["ex"] = std::stoll(row[1]) + clanConstant("JoinRequestTTL") * DAY;
    cards.push_back(std::move(card));
  }
}

// ---- A clan's name, texts and look

static void requireName(Call& call, const std::string& name) {
  if (!isName(name, QV::Server::CLAN_NAME)) throw Refusal{NOT_VALID, "a clan can't be called " + name};
  if (!call.database.rows("SELECT 1 FROM clans WHERE lower(json_extract(record, '$.name')) = lower(?)", {name}).empty())
    throw Refusal{Corvane::Core::DatabaseResult::AllianceNameAlreadyTaken, "there is a clan called " + name};
}

template <class Table>
static void requirePart(const char* reward, int64_t id, int64_t level, DatabaseErrorCodes refusal) {
  const auto& parts = designTables().need<Table>().rows;
  if (std::ranges::any_of(parts, [&](const EmblemPartRow& part) { return part.ID == id && part.Owned; })) return;
  for (const ClanLevelsRow& row : designTables().need<ClanLevels>().rows)
    if (row.Level <= level && row.RewardType == reward && row.RewardValue == id) return;
  throw Refusal{refusal, std::string(reward) + " " + std::to_string(id) + " is locked"};
}
static void requireEmblem(const std::string& ico, int64_t level) {
  int frame = -1, icon = -1, end = 0;
  if (std::sscanf(ico.c_str(), "%4d-%4d%n", &frame, &icon, &end) != 2 || size_t(end) != ico.size())
    throw Refusal{ClanEmblemWrongBg, "no emblem: " + ico};
  requirePart<EmblemBG>("emblem-bg", frame, level, ClanEmblemWrongBg);
  requirePart<EmblemIco>("emblem-ico", icon, level, ClanEmblemFrongFg);
}

// A text about the clan, for others to read. It may be as long as the client's text field allows.
static const std::string& messageIn(const Call& call, const char* field) {
  constexpr size_t MOST = 100;  // characters
  const std::string& message = call.form(field);
  if (engine::characters(message).size() > MOST) throw Refusal{NOT_VALID, "too long a message"};
  return message;
}

static void requirePrice(int64_t told, int64_t price) {
  if (told != price) throw Refusal{NOT_VALID, "not the price of it"};
}
// Each change of the clan's text makes the next one dearer. If the client names the lower price, another deputy or the
// leader has changed the text meanwhile.
static void requireMessagePrice(int64_t told, int64_t price) {
  if (told != price) throw Refusal{ClanAlreadyDone, "somebody has changed it meanwhile"};
}

static void found(Call& call, const json& wishes) {
  requireWayIn(call);
  requireName(call, wishes["name"]);
  const std::string id = "clan-" + call.playerId + "-" + std::to_string(call.now);
  enter(call.player, id, LEADER);
  json clan = newClan(id);
  clan.update(wishes);
  renewWar(clan, call.now);
  call.database.run("DELETE FROM joinRequests WHERE sender = ?", {call.playerId});
  save(call, clan);
  tell(call, id, ClanChatMessageType::ClanCreated);
}

static void payForFounding(Call& call, const char* told) {
  requirePrice(call.numberOr0(told), clanConstant("CreateCost"));
  pay(call, "Gold", clanConstant("CreateCost"));
}

static void createClan(Call& call) {
  requireEmblem(call.form("clanIco"), 1);
  // The clan gets its founder's flag, unless he chooses another one. New players have none.
  const int64_t flag = call.number("clanFlag") == 0 ? 0 : flagIn(call, "clanFlag");
  found(call, {{"name", call.form("clanName")}, {"ico", call.form("clanIco")}, {"flag", flag}});
  payForFounding(call, "cost");
  call.reply["clanData"] = call.player["alliancePlayerData"];
}

static void createAlliance(Call& call) {
  found(call, {{"name", call.form("name")},
               {"icon", messageIn(call, "icon")},
               {"tag", messageIn(call, "tag")},
               {"recruitMessage", messageIn(call, "recruitMessage")},
               {"autoJoin", call.form("autoJoin") == "True"},
               {"autoJoinThreshold", call.number("autoJoinThreshold")}});
  payForFounding(call, "hardPrice");
  call.reply["alliancePlayerData"] = call.player["alliancePlayerData"];
}

static void changeName(Call& call) {
  json own = ownClan(call, DEPUTY);
  requirePrice(call.number("hardPrice"), clanConstant("ChangeNameCost"));
  pay(call, "Gold", call.number("hardPrice"));
  if (call.has("newTag")) own["tag"] = messageIn(call, "newTag");
  if (call.has("newName")) {
    requireName(call, call.form("newName"));
    own["name"] = call.form("newName");
    add(own["nameChanges"], 1);
  }
  save(call, own);
}

static void changeRecruitMessage(Call& call) {
  json own = ownClan(call, DEPUTY);
  const bool isFirst = numberAt(own, "recruitMessageChanges") == 0;
  requireMessagePrice(call.number("softPrice"), isFirst ? 0 : clanConstant("ChangeRecruitMessage"));
  pay(call, "Bucks", call.number("softPrice"));
  own["recruitMessage"] = messageIn(call, "newValue");
  add(own["recruitMessageChanges"], 1);
  save(call, own);
}

static void changeTopic(Call& call) {
  json own = ownClan(call, DEPUTY);
  const bool wasToday = call.now < numberAt(own, "lastTopicChange") + DAY;
  requireMessagePrice(call.number("bucks"), wasToday ? clanConstant("ChangeTopicMessage") : 0);
  pay(call, "Bucks", call.number("bucks"));
  own["topic"] = messageIn(call, "topic");
  own["lastTopicChange"] = call.now;
  save(call, own);
}

static void changeIcon(Call& call) {
  json own = ownClan(call, DEPUTY);
  requireEmblem(call.form("ico"), own["level"]);
  own["ico"] = call.form("ico");
  save(call, own);
}

static Handler changeClan(const char* key, const char* field) {
  return [=](Call& call) {
    json own = ownClan(call, DEPUTY);
    own[key] = messageIn(call, field);
    save(call, own);
  };
}

static void changeAutoJoin(Call& call) {
  json own = ownClan(call, DEPUTY);
  own["autoJoin"] = call.form("newValue") == "True";
  if (call.has("newThreshold")) own["autoJoinThreshold"] = call.number("newThreshold");
  save(call, own);
}

// ---- What clients ask about clans

// `player` is the key under which the reply holds what the clan knows of this player, such as his rank.
static void tellOwnClan(Call& call, const char* player) {
  call.reply.update({{"alliance", ownClan(call)}, {player, call.player["alliancePlayerData"]}});
}
// Clients also send this request when their player was removed from the clan: the reply then says that he is in none.
static void refreshClan(Call& call) {
  call.reply["clanData"] = call.player["alliancePlayerData"];
  if (!clanOf(call.player).empty()) call.reply["alliance"] = ownClan(call);
}

static void tellMembers(Call& call) {
  json members = json::array();
  for (const std::string& id : presentMembers(call, call.form("allianceId")))
    members.push_back({{"playerId", id}, {"alliancePlayerData", recordOf(call, id)["alliancePlayerData"]}});
  call.reply.update({{"alliance", clan(call, call.form("allianceId"))}, {"allianceMembers", members}});
}

static void tellClanAndProfiles(Call& call) {
  json found = clan(call, call.form("clanid"));
  call.reply["members"] = json::array();
  for (const std::string& id : presentMembers(call, found["id"])) call.reply["members"].push_back(profileOf(call, id));
  found["memberCount"] = call.reply["members"].size();
  call.reply["alliance"] = std::move(found);
}

static void search(Call& call) {
  enum JoinType { DIRECT = 1, BY_REQUEST };  // 3, or no joinType: both
  constexpr size_t MOST = 20;
  // heroPower is the player's level.
  const int64_t type = call.numberOr0("joinType"), level = call.numberOr0("heroPower");
  const auto isOpen = [level](const json& clan) {
    return clan["autoJoin"] && numberAt(clan, "autoJoinThreshold") <= level && clan["memberCount"] < clan["maxMembers"];
  };
  std::string name = call.form("allianceName");  // phones put a blank behind a word that they suggest
  name.erase(name.find_last_not_of(' ') + 1);
  name.erase(0, name.find_first_not_of(' '));
  std::vector<json> found;
  std::string meant;  // id of the clan with just this name
  for (auto& row : call.database.rows("SELECT id, lower(trim(json_extract(record, '$.name'))) = lower(?1) FROM clans "
                                      "WHERE instr(lower(json_extract(record, '$.name')), lower(?1)) > 0 ORDER BY id",
                                      {name})) {
    json clan = clanRecord(call, row[0]);
    if (row[1] == "1") meant = row[0];
    const bool isFull = clan["memberCount"] >= clan["maxMembers"];
    if (isFull && name.empty()) continue;  // full clans are found only by their name
    if (call.has("country") && numberAt(clan, "flag") != call.number("country")) continue;
    if ((type == DIRECT && !isOpen(clan)) || (type == BY_REQUEST && clan["autoJoin"])) continue;
    found.push_back(std::move(clan));
  }
  // First the clan of just this name, then the best of those that would take the player at once, then the others, the
  // weakest first.
  std::ranges::stable_sort(found, std::greater(), [&](const json& clan) {
    const int64_t points = numberAt(clan, "clanPoints");
    const bool isMeant = clan["id"] == meant;
    return isOpen(clan) ? std::tuple(isMeant, true, points) : std::tuple(isMeant, false, -points);
  });
  found.resize(std::min(found.size(), MOST));
  call.reply["alliances"] = found;
}

static void claimClanLevel(Call& call) {
  int64_t level = call.number("allianceLevel");
  json& claimed = call.player["alliancePlayerData"]["claimedAllianceLevels"];
  if (level < 1 || level > ownClan(call)["level"] || claimed.contains(std::to_string(level)))
    throw Refusal{NOT_VALID, "no reward of this level is due"};
  claimed[std::to_string(level)] = true;
}

static const Answers CLAN_ANSWERS{
    {"createClan", createClan},
    {"createalliance", createAlliance},
    {"joinClan",
     [](Call& call) {
       join(call, "clanid");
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
    {"clanrequests",
     [](Call& call) {
       ownClan(call, OFFICER);
       tellWhoAsks(call, "requests");
     }},
    {"acceptclanrequest", acceptJoin},
    {"addplayertoalliance", acceptJoin},
    {"declinejoinalliancerequest",
     [](Call& call) {
       call.database.run("DELETE FROM joinRequests WHERE clan = ? AND sender = ?",
                         {ownClan(call, OFFICER)["id"], call.form("playerId")});
     }},
    {"kickFromClan", [](Call& call) { kick(call, "toKick"); }},
    {"kickplayerfromalliance", [](Call& call) { kick(call, "playerId"); }},
    {"updateallianceplayerrank", changeRank},
    {"leavealliance", leaveClan},
    {"dissolutealliance", dissolveClan},
    {"claimalliancelevelrewards", claimClanLevel},
    {"getallianceandplayerdata", [](Call& call) { tellOwnClan(call, "playerData"); }},
    {"getallianceandplayer", [](Call& call) { tellOwnClan(call, "alliancePlayerData"); }},
    {"getallianceandmembers", tellMembers},
    {"getclandata", tellClanAndProfiles},
    {"refreshClanData", refreshClan},
    {"searchalliance", search},
    {"changeclanflag",
     [](Call& call) {
       json own = ownClan(call, DEPUTY);
       own["flag"] = flagIn(call, "flag");
       save(call, own);
     }},
    {"changeclanico", changeIcon},
    {"changeclantopic", changeTopic},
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
