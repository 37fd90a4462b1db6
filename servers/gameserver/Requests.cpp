#include "servers/gameserver/Requests.h"

#include <charconv>
#include <ctime>

#include "engine/core/Utf8.h"
#include "framework/basics/Cipher.h"
#include "servers/gameserver/Bans.h"
#include "servers/gameserver/ClanRequests.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/Neighbours.h"

const std::string& Call::form(const std::string& name) const {
  static const std::string NONE;
  auto found = fields.find(name);
  return found == fields.end() ? NONE : found->second;
}

int64_t Call::number(const std::string& name) const {
  const std::string& text = form(name);
  int64_t number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size())
    throw Refusal{NOT_VALID, id + ": " + name + " must be a whole number"};
  return number;
}

int64_t Call::counted(const std::string& name, int64_t most) const {
  return std::clamp<int64_t>(numberOr0(name), 0, most);
}

static bool isUtf8(const std::string& text) { return engine::utf8(engine::characters(text)) == text; }

std::optional<Form> parseForm(std::string_view body) {
  Form form;
  std::string name, value, *part = &name;
  auto finish = [&] {
    if (!name.empty()) form[name] = value;
    name.clear();
    value.clear();
    part = &name;
  };
  for (size_t i = 0; i < body.size(); i++) {
    if (body[i] == '&') finish();
    else if (body[i] == '=' && part == &name) part = &value;
    else if (body[i] == '+') *part += ' ';
    else if (body[i] != '%') *part += body[i];
    else {
      int code = 0;
      const char* digits = body.data() + i + 1;
      if (i + 2 >= body.size() || std::from_chars(digits, digits + 2, code, 16).ptr != digits + 2) return std::nullopt;
      *part += char(code);
      i += 2;
    }
  }
  finish();
  for (const auto& [key, text] : form)
    if (!isUtf8(key) || !isUtf8(text) || isTooDeep(text)) return std::nullopt;
  return form;
}

Requests::Requests(const std::string& file, std::string version, bool hasVeterans, bool isShared)
    : m_Database(file, PLAYERS),
      m_Identity(m_Database),
      m_Store(m_Database),
      m_Version(std::move(version)),
      m_HasVeterans(hasVeterans) {
  // The file's check doesn't compare rows with their indexes, and a row that differs from its index can't be deleted.
  try {
    m_Database.run("REINDEX");
  } catch (const std::runtime_error& error) {  // a damaged file can have two equal keys: the server starts anyway
    std::fprintf(stderr, "game server: %s\n", error.what());
  }
  for (const char* table :
       {"buffers (player TEXT, id TEXT, result TEXT, PRIMARY KEY (player, id))",
        "replacedTokens (token TEXT PRIMARY KEY)",  // of sessions that ended when another device signed in
        "usedReceipts (receipt TEXT PRIMARY KEY, player TEXT, request TEXT)",
        "givenReplies (player TEXT, uid TEXT, request TEXT, text TEXT, PRIMARY KEY (player, uid, request))",
        "battles (player TEXT, battle TEXT, reply TEXT, PRIMARY KEY (player, battle))",
        "ranks (season INTEGER, player TEXT, rank INTEGER, trophies INTEGER, PRIMARY KEY (season, player))",
        "boards (rank INTEGER PRIMARY KEY, turn INTEGER, rows TEXT)",  // leaderboards, kept for some seconds
        "clans (id TEXT PRIMARY KEY, record TEXT)",                    // the record is JSON, like a player's
        "friends (player TEXT, friend TEXT, PRIMARY KEY (player, friend))",
        "friendAsks (player TEXT, sender TEXT, sent INTEGER, PRIMARY KEY (player, sender))",
        "joinRequests (clan TEXT, sender TEXT, sent INTEGER, PRIMARY KEY (clan, sender))",
        "wars (day INTEGER PRIMARY KEY)",  // the war that runs now
        "messages (number INTEGER PRIMARY KEY, player TEXT, record TEXT)",
        "logs (number INTEGER PRIMARY KEY, player TEXT, name TEXT, text TEXT)",
        "tickets (number INTEGER PRIMARY KEY, text TEXT)",  // players' messages to the support
        "neighbours (id TEXT PRIMARY KEY, clan TEXT, rank INTEGER)",
        "neighbourDeeds (number INTEGER PRIMARY KEY, time INTEGER, neighbour TEXT, request TEXT, form TEXT)",
        "neighbourTimes (what TEXT PRIMARY KEY, time INTEGER)",
        "chat (number INTEGER PRIMARY KEY, channel TEXT, time INTEGER, text TEXT)"})
    m_Database.run(("CREATE TABLE IF NOT EXISTS " + std::string(table)).c_str());
  completeRecords(isShared);
}

// Adds what is new to records of older versions at once: others may read a record long before its player comes back.
void Requests::completeRecords(bool isShared) {
  Database::Change change(m_Database);
  const auto complete = [&](const std::string& table, auto fresh) {
    const std::string read = "SELECT record FROM " + table + " WHERE id = ?",
                      write = "UPDATE " + table + " SET record = ?2 WHERE id = ?1";
    for (const Database::Row& row : m_Database.rows(("SELECT id FROM " + table).c_str())) {
      const json former = json::parse(m_Database.value(read.c_str(), row), nullptr, false);
      if (!former.is_object()) {
        const std::string damage = "the record of " + row[0] + " in " + table + " is damaged";
        if (!isShared) throw DamagedDatabase(damage);
        std::fprintf(stderr, "game server: %s\n", damage.c_str());
        // Queries with json_extract() fail at a record that isn't JSON, so the damaged record is kept as a JSON string.
        const std::string quote = "UPDATE " + table + " SET record = json_quote(record) WHERE id = ? AND ";
        // LIKE '{%' finds objects with damaged UTF-8, which json_valid() accepts. JSON strings don't match.
        m_Database.run((quote + "(NOT json_valid(record) OR record LIKE '{%')").c_str(), row);
        m_Database.run("DELETE FROM ranks WHERE player = ?", row);  // else his rank's leaderboard would fail
        continue;
      }
      json record = fresh(row[0]);
      record.merge_patch(former);
      m_Database.run(write.c_str(), {row[0], record.dump()});
    }
  };
  complete("players", [this](const std::string& id) { return newPlayer(id, now()); });
  complete("clans", newClan);
  change.keep();
}

std::string Requests::playerWithToken(const std::string& token) {
  return token.empty() ? "" : m_Database.value("SELECT id FROM players WHERE token = ?", {token});
}

bool Requests::isReplaced(const std::string& token) {
  return !m_Database.value("SELECT token FROM replacedTokens WHERE token = ?", {token}).empty();
}

std::string Requests::answerIdentity(const std::string& operation, const std::string& body) {
  return m_Identity.answer(operation, isTooDeep(body) ? "" : body, now());
}

std::string Requests::answerStore(const std::string& operation, const std::string& body) {
  return m_Store.answer(operation, body, now(), liveContent("Store"));
}

// Keeps the last 20 logs, for whoever looks into a player's trouble.
std::string Requests::keepLog(const std::string& playerId, const std::string& name, const std::string& text) {
  m_Database.run("INSERT INTO logs (player, name, text) VALUES (?, ?, ?)", {playerId, name, text});
  std::string number = m_Database.value("SELECT MAX(number) FROM logs");
  m_Database.run("DELETE FROM logs WHERE number <= ? - 20", {number});
  return json{{"id", 1}, {"logId", number}}.dump();
}

std::string Requests::keepTicket(const std::string& text) {
  m_Database.run("INSERT INTO tickets (text) VALUES (?)", {text});
  return json{{"id", 1}, {"ticket", m_Database.value("SELECT MAX(number) FROM tickets")}}.dump();
}

// What is done during an Attempt is kept, and told to others, as a whole or not at all.
class Requests::Attempt {
 public:
  explicit Attempt(Requests& requests)
      : m_Requests(requests),
        m_Pushes(requests.m_Pushes.size()),
        m_Lines(requests.m_Lines.size()),
        m_Change(requests.m_Database) {}
  ~Attempt() {
    if (m_IsKept) return;
    m_Requests.m_Pushes.resize(m_Pushes);
    m_Requests.m_Lines.resize(m_Lines);
  }
  void keep() {
    m_Change.keep();
    m_IsKept = true;
  }

 private:
  Requests& m_Requests;
  size_t m_Pushes, m_Lines;
  Database::Change m_Change;
  bool m_IsKept = false;
};

std::string Requests::answer(const std::string& id, const std::string& body) {
  json reply;
  try {
    auto form = parseForm(body);
    if (!form) throw Refusal{NOT_VALID, "the form is malformed"};
    Attempt attempt(*this);
    reply = process(id, *form);
    attempt.keep();
  } catch (const Refusal& refusal) {
    reply = {{"id", refusal.code}, {"error", refusal.reason}};
  } catch (const json::exception& error) {  // malformed JSON within the form
    reply = {{"id", NOT_VALID}, {"error", error.what()}};
  } catch (const std::exception& error) {  // the client gets no answer, the server's own output says why
    throw std::runtime_error(id + ": " + error.what());
  }
  return reply.dump(-1, ' ', false, json::error_handler_t::replace);
}

json Requests::process(const std::string& id, const Form& form) {
  auto field = [&](const char* name) { return form.contains(name) ? form.at(name) : std::string(); };
  if (const int newer = strverscmp(field("clientVersion").c_str(), m_Version.c_str()); newer != 0)
    throw Refusal{newer < 0 ? OLD_CLIENT : MAINTENANCE, "this server is for clients of version " + m_Version};
  answerWithTablesOf(field("variant"));
  if (id == "registerorlogin" || id == "login") return login(id, form);

  std::string token = field("token"), playerId = playerWithToken(token);
  if (isReplaced(token)) throw Refusal{PLAYED_ELSEWHERE, "another device plays with this account"};
  if (playerId.empty()) throw Refusal{BAD_TOKEN, "nobody has this token"};
  if (json banned = banOf(m_Database, playerId); !banned.is_null()) return banned;
  std::string uid = field("uid");
  const bool isDownload = id == "getplayerdata";  // its reply isn't kept, as it tells the present time
  if (uid.empty() || isDownload) return processFor(playerId, id, form, now());
  std::string former = m_Database.value("SELECT text FROM givenReplies WHERE player = ? AND uid = ? AND request = ?",
                                        {playerId, uid, id});
  if (!former.empty()) return json::parse(former);  // it was done before, and only the reply was lost
  json reply = processFor(playerId, id, form, now());
  m_Database.run("INSERT INTO givenReplies VALUES (?, ?, ?, ?)", {playerId, uid, id, reply.dump()});
  m_Database.run(
      "DELETE FROM givenReplies WHERE player = ?1 AND rowid <= "
      "(SELECT rowid FROM givenReplies WHERE player = ?1 ORDER BY rowid DESC LIMIT 1 OFFSET 50)",
      {playerId});
  return reply;
}

json Requests::processFor(const std::string& playerId, const std::string& id, const Form& form, int64_t time) {
  json player = recordOf(m_Database, playerId, time);
  player["server"].update({{"heard", numberAt(player["server"], "seen")}, {"seen", time}});
  Call call{id, form, m_Database, playerId, player, json::object(), time, m_Pushes, m_Lines};
  json buffers = applyBuffers(call);
  run(call);
  sendOwed(call);
  if (!buffers.empty()) call.reply["bfs"] = std::move(buffers);
  keepRecord(m_Database, playerId, player);
  if (m_HasNeighbours && call.reply["id"] == 1) tellNeighbours(call);
  return std::move(call.reply);
}

// ---- Neighbours

void Requests::settleNeighbours() {
  Database::Change change(m_Database);
  ::settleNeighbours(m_Database);
  change.keep();
  m_HasNeighbours = true;
}

void Requests::hear(const ChannelLine& line) {
  if (m_HasNeighbours) tellNeighbours(m_Database, line.channel, line.author, line.data, now());
}

// Does what the neighbours, who are simulated players, have planned up to now. Each deed may lead to further ones, so
// they are done one by one.
void Requests::passTime() {
  if (!m_HasNeighbours) return;
  Attempt attempt(*this);
  if (std::exchange(m_PlannedHour, now() / HOUR) != now() / HOUR) {
    letNeighboursPlay(m_Database, now());
    planNeighbours(m_Database, now());
  }
  while (auto deed = dueDeed(m_Database, now()))
    if (!deed->request.empty()) processFor(deed->neighbour, deed->request, deed->form, deed->time);
    else if (auto line = lineOf(m_Database, *deed)) m_Lines.push_back(std::move(*line));
  attempt.keep();
}

static auto& handlers() {  // filled before main() begins
  static std::map<std::string, Handler, std::less<>> all;
  return all;
}

Answers::Answers(std::initializer_list<std::pair<const std::string, Handler>> answers) {
  for (const auto& answer : answers) {
    [[maybe_unused]] bool isNew = handlers().insert(answer).second;
    assert(isNew && "a request has one answer");
  }
}

const Handler& handlerOf(std::string_view id) {
  if (auto found = handlers().find(id); found != handlers().end()) return found->second;
  throw Refusal{NOT_VALID, "no request is called " + std::string(id)};
}

// Whether the player already has what he paid for: the reply may have been lost when his game was closed. A
// subscription's receipt comes again with each renewal.
static bool wasGiven(Call& call) {
  return call.has("purchaseReceipt") && call.id != "purchaseVip" &&
         call.database.value("SELECT player FROM usedReceipts WHERE receipt = ? AND request = ?",
                             {call.form("purchaseReceipt"), call.id}) == call.playerId;
}

// Does what the request asks for; if it is refused, nothing has happened.
void Requests::run(Call& call) {
  json before = call.player;
  Attempt attempt(*this);
  try {
    call.reply["id"] = 1;
    if (!hasTesters && call.id.starts_with("debug")) throw Refusal{NOT_VALID, "this server has no testers"};
    if (wasGiven(call)) call.reply["rewards"] = json::array();
    else handlerOf(call.id)(call);
    return attempt.keep();
  } catch (const Refusal& refusal) {
    call.reply = {{"id", refusal.code}, {"error", refusal.reason}};
  } catch (const std::runtime_error&) {  // the database failed: nobody can be served
    throw;
  } catch (const std::exception& error) {  // malformed JSON within a field, or an index out of range
    call.reply = {{"id", NOT_VALID}, {"error", call.id + ": " + error.what()}};
  }
  call.player = std::move(before);
}

// Leaves a new player nothing to do but to pick a hero: a way to play is chosen for him, and both tutorials and the
// lessons of the menu count as done.
void Requests::passFirstStart(const std::string& playerId, json& player) {
  const Form choices{{"mode", "True"}};
  Call call{"", choices, m_Database, playerId, player, json::object(), now(), m_Pushes, m_Lines};
  handlerOf("pickstartmode")(call);
  player["battleAnalytics"]["gameModeAnalyticsMap"]["Tutorial"] = {{"played", 2}, {"wins", 2}, {"resultSum", 2}};
  for (const char* lesson :
       {"EndScreenExplainTokens", "FirstCrateStartUnlocking", "BoosterSlotUnlocked", "HeroActivateFirstTime",
        "HeroUpgradeFirstTime", "NewGameMode", "GearEquipAndLevel", "GearMerging", "ForceToBattle"})
    player["tutorial"]["tuts"][lesson] = true;
}

json Requests::login(const std::string& id, const Form& form) {
  auto token = form.find("firebaseToken"), wanted = form.find("firebaseId");
  std::string account = token == form.end() ? "" : m_Identity.userWithToken(token->second, now());
  // Not LOGIN_FAILED, at which the client would register again at once, for ever.
  if (account.empty() || (wanted != form.end() && wanted->second != account))
    throw Refusal{BAD_TOKEN, "the identity token doesn't belong to the account"};
  std::string playerId = m_Database.value("SELECT id FROM players WHERE account = ?", {account}),
              session = Corvane::Core::randomText();
  const bool isNew = playerId.empty();
  if (isNew) {
    if (id == "login") throw Refusal{NO_PLAYER, "this account has no player yet"};
    playerId = Corvane::Core::randomText().substr(0, 12);
    m_Database.run("INSERT INTO players VALUES (?, ?, ?, ?)", {playerId, account, session, "{}"});
  }
  json player = newPlayer(playerId, now());  // initial values; those in the stored record replace them below
  player.merge_patch(recordOf(m_Database, playerId, now()));
  if (isNew && m_HasVeterans) passFirstStart(playerId, player);
  // A known player's new day doesn't begin here, but when his client downloads his record (getplayerdata). What the
  // client reports before that, such as his last battle, still belongs to the day before.
  if (isNew) renew(player, now());
  std::string former = m_Database.value("SELECT token FROM players WHERE id = ?", {playerId});
  auto own = form.find("token");
  if (!isNew && (own == form.end() || own->second != former))
    m_Database.run("INSERT INTO replacedTokens VALUES (?)", {former});
  m_Database.run("UPDATE players SET token = ?, record = ? WHERE id = ?", {session, player.dump(), playerId});
  return {{"id", 1}, {"token", session}, {"hashedId", playerId}};
}

// ---- Commands

// Applies the commands that came with a request, in buffers. The server remembers for ever which buffers it has
// applied, as a buffer may come again much later.
json Requests::applyBuffers(Call& carrier) {
  constexpr size_t MOST_COMMANDS = 5000;  // they take a second or two; whoever plays sends some dozens
  size_t commands = 0;
  json results = json::object();
  for (int i = 0; carrier.has("buffer" + std::to_string(i)); i++) {
    json buffer = json::parse(carrier.form("buffer" + std::to_string(i)), nullptr, false);
    std::string id;
    if (buffer.is_array() && !buffer.empty()) id = textAt(buffer[0], "/Item2/bufferId");
    if (id.empty()) throw Refusal{NOT_VALID, "a buffer is malformed"};
    if ((commands += buffer.size()) > MOST_COMMANDS) throw Refusal{NOT_VALID, "these are too many commands"};
    std::string result =
        m_Database.value("SELECT result FROM buffers WHERE player = ? AND id = ?", {carrier.playerId, id});
    if (result.empty()) {
      result = std::to_string(applyBuffer(buffer, carrier));
      m_Database.run("INSERT INTO buffers VALUES (?, ?, ?)", {carrier.playerId, id, result});
    }
    results[id] = {{"id", std::stoi(result)}};
  }
  return results;
}

// A command that is refused doesn't keep the others from being done.
int Requests::applyBuffer(const json& buffer, const Call& carrier) {
  int result = 1;
  for (size_t i = 1; i < buffer.size(); i++) {
    std::string id = textAt(buffer[i], "/Item1");
    Form fields;
    if (buffer[i].contains("Item2"))
      for (const auto& [name, value] : buffer[i]["Item2"].items())
        fields[name] = value.is_string() ? value.get<std::string>() : value.dump();
    Call command{id,          fields,   m_Database, carrier.playerId, carrier.player, json::object(),
                 carrier.now, m_Pushes, m_Lines};
    run(command);
    if (command.reply["id"] != 1) result = command.reply["id"];
  }
  return result;
}

std::string textAt(const json& from, const char* path) {
  json::json_pointer place(path);
  return from.is_object() && from.contains(place) && from[place].is_string() ? from[place].get<std::string>() : "";
}

int64_t numberAt(const json& from, const char* key) {
  return from.is_object() && from.contains(key) && from[key].is_number() ? from[key].get<int64_t>() : 0;
}
