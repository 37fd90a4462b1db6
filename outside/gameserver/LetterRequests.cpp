// Letters: what the server, the makers and other players have to tell.
#include "outside/gameserver/Social.h"

void sendMessage(Call& call, const std::string& to, const json& content) {
  json message{{"created", call.now}, {"expiration", call.now + DAY}, {"playerId", call.playerId}};
  message.update(content);
  call.database.run("INSERT INTO messages (player, record) VALUES (?, ?)", {to, message.dump()});
  call.pushes.emplace_back(to, MESSAGES);
}
void sendMessage(Call& call, const std::string& to, int type, const std::string& data) {
  sendMessage(call, to, {{"type", type}, {"data", data}});
}

static json changeMessage(Call& call, const json& change) {
  const Database::Row message{call.playerId, call.form("messageId")};
  json record = json::parse(
      call.database.value("SELECT record FROM messages WHERE player = ? AND number = CAST(? AS INTEGER)", message),
      nullptr, false);
  if (!record.is_object()) throw Refusal{NOT_VALID, "there is no such message"};
  json before = record;
  record.update(change);
  call.database.run("UPDATE messages SET record = ?3 WHERE player = ?1 AND number = CAST(?2 AS INTEGER)",
                    {message[0], message[1], record.dump()});
  return before;
}

static void claimMessage(Call& call) {
  json message = changeMessage(call, {{"claimed", call.now}, {"read", true}});
  if (numberAt(message, "claimed") > 0) throw Refusal{NOT_VALID, "the message's rewards were claimed before"};
  call.reply["rewards"] = json::array();
  if (message.contains("rewards")) grantAll(call, message["rewards"]);
}

static void getAllMessages(Call& call) {
  json messages = json::array();
  for (auto& row :
       call.database.rows("SELECT number, record FROM messages WHERE player = ? ORDER BY number", {call.playerId})) {
    json message = json::parse(row[1]);
    if (numberAt(message, "expiration") < call.now) continue;
    message["messageId"] = row[0];
    messages.push_back(std::move(message));
  }
  call.reply.update({{"inbox", {{"messages", messages}}}, {"nextClanWarCheck", 0}});
  getFriends(call);
}

// Whoever answered the questions of the makers finds something for it among his messages, once.
static void thankForAnswers(Call& call) {
  json& isAnswered = call.player["player"]["quesAns"];
  if (isAnswered != true)
    sendMessage(
        call, call.playerId,
        {{"type", 0}, {"title", "ID_QuestionaryThanks"}, {"expiration", call.now + 30 * DAY}, {"rewards", {gold(50)}}});
  isAnswered = true;
  getAllMessages(call);
}

void tellFromOthers(Call& call) {
  getAllMessages(call);
  allFriends(call);
  call.reply["friendAsked"] = cardsOf(call, "SELECT player FROM friendRequests WHERE sender = ?", call.playerId);
  std::string clan = textAt(call.player, "/allianceId");
  if (!clan.empty())
    call.reply["clan"] = json::parse(call.database.value("SELECT record FROM clans WHERE id = ?", {clan}));
}

static const Answers ANSWERS{
    {"getallmessages", getAllMessages},
    {"questionaryopen", thankForAnswers},
    {"readmessage",
     [](Call& call) {
       changeMessage(call, {{"read", true}});
     }},
    {"claimmessage", claimMessage},
    {"deletemessage",
     [](Call& call) {
       call.database.run("DELETE FROM messages WHERE player = ? AND number = CAST(? AS INTEGER)",
                         {call.playerId, call.form("messageId")});
     }},
};
