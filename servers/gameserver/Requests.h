#pragma once
// What the server does with a request. A handler reads the form, changes the player's record and fills the reply:
//
//   static const Answers PLAYER_ANSWERS{
//       {"changeplayername", [](Call& call) { call.player["player"]["playerName"] = call.form("newName"); }},
//   };
//
// Handlers serve requests and the commands that travel with them. What a handler throws as a Refusal becomes the result
// code, and nothing of the request has happened.

#include <atomic>
#include <functional>

#include "framework/content/config/JsonFields.h"
#include "servers/database/Database.h"
#include "servers/identity/IdentityServer.h"
#include "servers/store/StoreServer.h"
#include "tools/json/json.h"

using nlohmann::json;
using Form = std::map<std::string, std::string>;

// Result codes that the client knows what to do with.
enum ResultCode {
  LOGIN_FAILED = 1000,
  PLAYED_ELSEWHERE = 1020,
  BAD_TOKEN = 3000,
  OLD_CLIENT = 3001,
  NO_PLAYER = 4000,
  NOT_VALID = 4001,
  RECEIPT_MISSING = 4050,
  RECEIPT_USED = 4051,
  WRONG_PRODUCT = 4052,
  BANNED = 4079,
  MAINTENANCE = 4156,
  TOO_LATE = 4207  // it was still possible when the client last loaded: the client shows no error, and loads anew
};

struct Refusal : std::exception {
  template <class Code> Refusal(Code code, std::string reason) : code(int(code)), reason(std::move(reason)) {}
  const char* what() const noexcept override { return reason.c_str(); }
  int code;  // a ResultCode, or one of DatabaseErrorCodes, such as ClanIsFull
  std::string reason;
};

constexpr char GLOBAL_CHANNEL[] = "QV_1_GLOBAL";  // the chat of all players

// A line in a chat channel: what somebody writes, or news such as who has joined the clan.
struct ChannelLine {
  std::string channel, author;  // author: the player who did it
  json data;                    // an object of texts, such as {"text": "Hello"}
  int64_t time = 0;
};

struct Call {
  const std::string& id;
  const Form& fields;
  Database& database;
  std::string playerId;
  json& player;  // his record
  json reply = json::object();
  int64_t now;                                       // in seconds
  std::vector<std::pair<std::string, int>>& pushes;  // player ids and codes, sent when all went well
  std::vector<ChannelLine>& lines;                   // for the chats, written there when all went well

  bool has(const std::string& name) const { return fields.contains(name); }
  const std::string& form(const std::string& name) const;  // empty, if it is missing
  int64_t number(const std::string& name) const;           // refuses a text that is no number
  int64_t numberOr0(const std::string& name) const { return has(name) ? number(name) : 0; }
  int64_t counted(const std::string& name, int64_t most) const;  // limited to what is possible, 0 to `most`
};

using Handler = std::function<void(Call&)>;
struct Answers {
  Answers(std::initializer_list<std::pair<const std::string, Handler>> answers);
};
const Handler& handlerOf(std::string_view id);  // refuses an unknown id

// The table that each file of players has, whichever version wrote it.
constexpr const char* PLAYERS = "players (id TEXT PRIMARY KEY, account TEXT UNIQUE, token TEXT UNIQUE, record TEXT)";

class Requests {
 public:
  // With isShared, a damaged record is only logged, and other players play on. Without it, the file belongs to a single
  // player, and his damaged record throws DamagedDatabase.
  Requests(const std::string& file, std::string version, bool hasVeterans = false, bool isShared = true);
  // `body` has the fields of the request `id`, such as "heroId=Sarah&skin=2".
  std::string answer(const std::string& id, const std::string& body);
  std::string answerIdentity(const std::string& operation, const std::string& body);
  std::string answerStore(const std::string& operation, const std::string& body);
  std::string keepLog(const std::string& playerId, const std::string& name, const std::string& text);
  std::string keepTicket(const std::string& text);        // a player's message to the support
  std::string playerWithToken(const std::string& token);  // empty: no player has this token
  bool isReplaced(const std::string& token);              // its player has signed in on another device since
  std::vector<std::pair<std::string, int>> takePushes() { return std::exchange(m_Pushes, {}); }
  std::vector<ChannelLine> takeLines() { return std::exchange(m_Lines, {}); }
  Database& database() { return m_Database; }
  // Adds the neighbours, who are simulated players (Neighbours.h), to this server. What they have planned is done by
  // passTime().
  void settleNeighbours();
  void passTime();
  void hear(const ChannelLine& line);  // tells neighbours what a player wrote, as they may answer
  std::atomic<int64_t> ahead = 0;      // seconds by which the server's clock runs ahead
  bool hasTesters = true;              // players may change themselves as they like (DebugRequests.cpp)
  int64_t now() const { return std::time(nullptr) + ahead; }

 private:
  class Attempt;
  json process(const std::string& id, const Form& form);
  json processFor(const std::string& playerId, const std::string& id, const Form& form, int64_t time);
  json login(const std::string& id, const Form& form);
  void completeRecords(bool isShared);
  void passFirstStart(const std::string& playerId, json& player);
  void run(Call& call);
  json applyBuffers(Call& carrier);
  int applyBuffer(const json& buffer, const Call& carrier);

  Database m_Database;
  IdentityServer m_Identity;
  StoreServer m_Store;
  std::string m_Version;
  bool m_HasVeterans;  // new players have the tutorials behind them, and only pick a hero
  bool m_HasNeighbours = false;
  int64_t m_PlannedHour = 0;  // the last hour, counted since 1970, in which planNeighbours() ran
  std::vector<std::pair<std::string, int>> m_Pushes;
  std::vector<ChannelLine> m_Lines;
};

std::string textAt(const json& from, const char* path);  // empty, if there is none
int64_t numberAt(const json& from, const char* key);     // 0, if there is none
std::optional<Form> parseForm(std::string_view body);    // none, if it is malformed
using jsonfields::isTooDeep;
