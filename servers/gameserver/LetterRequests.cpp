#include "servers/gameserver/LetterRequests.h"

#include "framework/content/tables/ConstantTables.h"
#include "servers/gameserver/ClanRequests.h"
#include "servers/gameserver/ClanWars.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/FriendRequests.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Social.h"

static int64_t daysOf(const char* kind) { return rowOf<MessagesConfig>("MessagesConfig", kind).Value; }  // 0: for good

// Stores a letter. Unless `content` has an "expiration", a letter without rewards expires after a day.
static json keepMessage(Call& call, const std::string& to, const json& content) {
  constexpr int64_t FOR_GOOD = 3650;  // days; "for ever" doesn't fit into the 32 bits in which clients count seconds
  int64_t days = content.contains("rewards") ? daysOf("unclaimedRewardsExpiration") : 1;
  if (days <= 0) days = FOR_GOOD;
  json message{{"created", call.now}, {"expiration", call.now + days * DAY}, {"playerId", call.playerId}};
  message.update(content);
  call.database.run("INSERT INTO messages (player, record) VALUES (?, ?)", {to, message.dump()});
  message["messageId"] = call.database.value("SELECT last_insert_rowid()");
  return message;
}
void sendMessage(Call& call, const std::string& to, const json& content) {
  keepMessage(call, to, content);
  call.pushes.emplace_back(to, MESSAGES);
}
void sendMessage(Call& call, const std::string& to, int type, const std::string& data) {
  sendMessage(call, to, {{"type", type}, {"data", data}});
}

// ---- Rewards that are owed

// Rewards of the same kind become one, if they can be counted. Others can't: the "amount" of a picture, for example, is
// the picture's number.
void owe(json& player, const json& reward) {
  using enum RewardType;
  constexpr RewardType COUNTED[] = {Currency, Lootbox, HeroCard, Blueprint, WeaponAttachment, XpDoubler};
  json& all = player["server"]["owed"];
  if (std::ranges::count(COUNTED, RewardType(reward.at("type").get<int>())))
    for (json& other : all)
      if (other["type"] == reward["type"] && other.value("param", "") == reward.value("param", ""))
        return add(other["amount"], reward["amount"]);
  all.push_back(reward);
}

void sendOwed(Call& call) {
  const json owed = std::exchange(call.player["server"]["owed"], nullptr);
  if (owed.is_null()) return;
  json letter = liveContent("Letters")["owed"];
  letter["rewards"] = owed;
  call.reply["message"] = keepMessage(call, call.playerId, letter);
  call.pushes.emplace_back(call.playerId, MESSAGES);
}

// ---- To all players

// Sends the letters that go to all players. A player gets each of them once, if he comes in the days when it is handed
// out. The client asks again when the next letter's days begin.
static void sendLettersToAll(Call& call) {
  json& known = call.player["server"]["letters"];
  if (known.is_null()) known = json::array();
  int64_t next = 0;  // 0: no letter is to come
  for (json letter : liveContent("Letters").value("toAll", json::array())) {
    const int64_t from = dayNamed(letter["from"]), until = dayNamed(letter["until"]);
    if (from > call.now && from != NEVER) next = next > 0 ? std::min(next, from) : from;
    if (from > call.now || until <= call.now) continue;
    const std::string title = letter["title"], id = title + " " + std::string(letter["from"]);
    std::ranges::replace(known, json(title), json(id));  // older records have only the title
    if (has(known, id)) continue;
    known.push_back(id);
    for (const char* day : {"from", "until"}) letter.erase(day);
    if (!letter.contains("rewards")) letter["expiration"] = until;
    keepMessage(call, call.playerId, letter);
  }
  call.player["messageArchive"] = {{"nextGlobalMessageCheck", next}};
}

// ---- Letters

// Sets when the letter expires, now that the player has read it or claimed its rewards.
static void keepFor(json& message, int64_t now) {
  const bool hasRewards = message.contains("rewards") && !message["rewards"].empty();
  const char* days = !hasRewards                        ? "messageExpiration"
                     : numberAt(message, "claimed") > 0 ? "claimedRewardsExpiration"
                                                        : "unclaimedRewardsExpiration";
  if (const int64_t value = daysOf(days); value > 0) message["expiration"] = now + value * DAY;
}

static void changeMessage(Call& call, const std::function<void(json&)>& change) {
  const Database::Row letter{call.playerId, call.form("messageId")};
  json message = json::parse(
      call.database.value("SELECT record FROM messages WHERE player = ? AND number = CAST(? AS INTEGER)", letter),
      nullptr, false);
  if (!message.is_object()) throw Refusal{NOT_VALID, "there is no such message"};
  change(message);
  call.database.run("UPDATE messages SET record = ?3 WHERE player = ?1 AND number = CAST(?2 AS INTEGER)",
                    {letter[0], letter[1], message.dump()});
}

static void readMessage(Call& call) {
  changeMessage(call, [&](json& message) {
    if (std::exchange(message["read"], true) != true) keepFor(message, call.now);
  });
}

static void claimMessage(Call& call) {
  changeMessage(call, [&](json& message) {
    if (numberAt(message, "claimed") > 0) throw Refusal{NOT_VALID, "the message's rewards were claimed before"};
    message.update({{"claimed", call.now}, {"read", true}});
    keepFor(message, call.now);
    call.reply["rewards"] = json::array();
    if (!message.contains("rewards")) return;
    for (const json& reward : message["rewards"]) grantUnlessOwned(call, reward);
  });
}

static void getAllMessages(Call& call) {
  endWars(call);
  sendOwed(call);
  sendLettersToAll(call);
  constexpr int64_t CLOCKS_GO_WRONG = 365 * DAY;  // expired letters stay for a year: a wrong clock may be set right
  call.database.run(
      "DELETE FROM messages WHERE player = ? AND json_valid(record) AND "
      "json_extract(record, '$.expiration') < CAST(? AS INTEGER)",
      {call.playerId, std::to_string(call.now - CLOCKS_GO_WRONG)});
  json messages = json::array();
  for (auto& row :
       call.database.rows("SELECT number, record FROM messages WHERE player = ? ORDER BY number", {call.playerId})) {
    json message = json::parse(row[1], nullptr, false);
    if (!message.is_object()) continue;  // damaged
    if (message.contains("expiration") && message["expiration"] < call.now) continue;
    message["messageId"] = row[0];
    messages.push_back(std::move(message));
  }
  call.reply.update({{"inbox", {{"messages", messages}}},
                     {"archive", call.player["messageArchive"]},
                     {"nextClanWarCheck", nextWarCheck(call)}});
  getFriends(call);
}

// Called when the player has answered the studio's survey. The first time, a letter brings him a reward.
static void thankForAnswers(Call& call) {
  json& isAnswered = call.player["player"]["quesAns"];
  if (isAnswered != true)
    sendMessage(call, call.playerId,
                {{"type", 0},
                 {"title", "ID_QuestionaryThanks"},
                 {"text", "ID_QuestionaryThanksText"},
                 {"rewards", {gold(50)}}});
  isAnswered = true;
  getAllMessages(call);
}

// A new player finds a letter that opens by itself.
static void welcome(Call& call) {
  json& isWelcome = call.player["server"]["welcomed"];
  if (!isWelcome.is_null()) return;
  isWelcome = true;
  keepMessage(call, call.playerId, liveContent("Letters")["welcome"]);
}

void tellFromOthers(Call& call) {
  welcome(call);
  getAllMessages(call);
  allFriends(call);
  tellAsked(call);
  const json clan = clanRecord(call, textAt(call.player, "/allianceId"));
  if (!clan.is_null()) call.reply["clan"] = clan;
  else if (!textAt(call.player, "/allianceId").empty()) handlerOf("leavealliance")(call);  // its record is damaged
}

static const Answers LETTER_ANSWERS{
    {"getallmessages",
     [](Call& call) {
       getAllMessages(call);
       tellWhoAsks(call, "clanRequests");
     }},
    {"questionaryopen", thankForAnswers},
    {"readmessage", readMessage},
    {"claimmessage", claimMessage},
    {"deletemessage",
     [](Call& call) {
       call.database.run("DELETE FROM messages WHERE player = ? AND number = CAST(? AS INTEGER)",
                         {call.playerId, call.form("messageId")});
     }},
};
