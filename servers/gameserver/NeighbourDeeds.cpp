// What simulated players (Neighbours.h) do: they answer players, and follow a plan for each day.
#include "servers/gameserver/Dice.h"
#include "servers/gameserver/Neighbours.h"

static const json& sentences(const char* kind) { return liveContent("Clans")[kind]; }

static void plan(Database& database, const Deed& deed) {
  database.run("INSERT INTO neighbourDeeds (time, neighbour, request, form) VALUES (?, ?, ?, ?)",
               {std::to_string(deed.time), deed.neighbour, deed.request, json(deed.form).dump()});
}

// The deed that this row of the neighbours' plan holds. None: the row is damaged, or its neighbour no longer exists.
static std::optional<Deed> deedIn(const Database::Row& row) {  // the row's number, time, neighbour, request and form
  const json form = json::parse(row[4], nullptr, false);
  const bool isWhole = form.is_object() && (!row[3].empty() || form.contains("text"));
  if (!isWhole || !isNeighbour(row[2])) return std::nullopt;
  return Deed{std::stoll(row[1]), row[2], row[3], form.get<Form>()};
}

// Notes that the neighbour was online at the time of this deed.
static void rememberSeen(Database& database, const Deed& deed) {
  database.run(
      "INSERT INTO neighbourTimes VALUES (?, ?) ON CONFLICT (what) DO UPDATE SET time = MAX(time, excluded.time)",
      {deed.neighbour, std::to_string(deed.time)});
}

// The time of an answer: people need a while to read and think.
static int64_t soonAfter(int64_t now, const std::string& neighbour) {
  return now + 30 + Dice{now, int64_t(std::hash<std::string>()(neighbour))}.below(50);
}

static std::vector<std::string> clanMates(Database& database, const std::string& clan) {
  std::vector<std::string> ids;
  for (auto& row : database.rows("SELECT id FROM neighbours WHERE clan = ? ORDER BY rank DESC, id", {clan}))
    ids.push_back(row[0]);
  return ids;
}
static const std::string& oneOf(const std::vector<std::string>& ids, Dice& dice) {
  return ids[size_t(dice.below(int64_t(ids.size())))];
}

// ---- What they say

// A sentence that isn't among the chat's last lines, nor planned already; empty: there is none.
static std::string newSentence(Database& database, const std::string& clan, const char* kind, const std::string& name,
                               Dice& dice) {
  std::string said;
  for (auto& row : database.rows("SELECT text FROM chat WHERE channel = ? ORDER BY number DESC LIMIT 30", {clan}))
    said += row[0];
  for (auto& row : database.rows("SELECT form FROM neighbourDeeds WHERE request = ''")) said += row[0];
  const json& all = sentences(kind);
  for (size_t tries = 0; tries < all.size(); tries++) {
    std::string text = all[size_t(dice.below(int64_t(all.size())))];
    if (size_t at = text.find("NAME"); at != text.npos) text.replace(at, 4, name);
    if (said.find(json(text).dump()) == said.npos) return text;
  }
  return "";
}

static void planSentence(Database& database, const std::string& neighbour, const std::string& clan, const char* kind,
                         const std::string& playerId, int64_t now) {
  Dice dice{now, int64_t(std::hash<std::string>()(neighbour))};
  const std::string name = textAt(recordOf(database, playerId, now), "/player/playerName"),
                    text = newSentence(database, clan, kind, name, dice);
  if (!text.empty()) plan(database, {soonAfter(now, neighbour), neighbour, "", {{"text", text}}});
}

static bool contains(const std::string& text, std::initializer_list<const char*> words) {
  return std::any_of(words.begin(), words.end(), [&](const char* word) { return text.find(word) != text.npos; });
}

// A player who writes to his clan gets an answer from one neighbour; until it has come, no other neighbour answers.
void tellNeighbours(Database& database, const std::string& clan, const std::string& playerId, const json& line,
                    int64_t now) {
  const std::vector<std::string> mates = clanMates(database, clan);
  if (mates.empty()) return;
  for (auto& row : database.rows("SELECT neighbour FROM neighbourDeeds WHERE request = '' AND time < ?",
                                 {std::to_string(now + 90)}))
    if (std::find(mates.begin(), mates.end(), row[0]) != mates.end()) return;
  std::string text = " " + textAt(line, "/text") + " ";
  std::transform(text.begin(), text.end(), text.begin(),
                 [](unsigned char letter) { return char(std::tolower(letter)); });
  const char* kind = line.contains("partycode")                                                     ? "parties"
                     : contains(text, {"?"})                                                        ? "answers"
                     : contains(text, {" hi ", " hello ", " hey ", " hallo ", " hola ", " salut "}) ? "hellos"
                                                                                                    : "remarks";
  Dice dice{now, int64_t(text.size())};
  planSentence(database, oneOf(mates, dice), clan, kind, playerId, now);
}

// ---- What they answer

static void answerFriendship(Call& call) {
  const std::string& neighbour = call.form("toadd");
  if (!isNeighbour(neighbour)) return;
  const auto friends = call.database.rows("SELECT 1 FROM friends WHERE player = ?", {call.playerId});
  const bool accepts = friends.size() < 3 || Dice{int64_t(friends.size()), call.now}.below(8) > 0;
  plan(call.database, {soonAfter(call.now, neighbour),
                       neighbour,
                       accepts ? "friendaccept" : "frienddeny",
                       {{accepts ? "toadd" : "toAdd", call.playerId}}});
}

// A clan of neighbours refuses a player only if his level is far below that of its weakest member, or far below the one
// that the clan asks for.
static void answerJoinRequest(Call& call, const std::string& clan) {
  const std::vector<std::string> mates = clanMates(call.database, clan);
  if (mates.empty() || numberAt(recordOf(call.database, mates[0], call.now)["alliancePlayerData"], "rank") < 3) return;
  const json record = json::parse(call.database.value("SELECT record FROM clans WHERE id = ?", {clan}));
  int64_t weakest = INT64_MAX;
  for (const std::string& mate : mates)
    weakest = std::min(weakest, numberAt(recordOf(call.database, mate, call.now)["player"], "level"));
  const int64_t wanted = std::max(numberAt(record, "autoJoinThreshold"), weakest);
  constexpr int64_t PATIENCE = 12;  // levels that he may lack
  const bool accepts = wanted <= numberAt(call.player["player"], "level") + PATIENCE;
  plan(call.database, {soonAfter(call.now, mates[0]),
                       mates[0],
                       accepts ? "acceptclanrequest" : "declinejoinalliancerequest",
                       {{"playerId", call.playerId}}});
}

// Lines that neighbours wrote before the player joined the clan stand in its chat above the news that he has joined.
static void tellPast(Call& call, const std::string& clan) {
  std::vector<ChannelLine> said;
  for (auto& row :
       call.database.rows("SELECT number, time, neighbour, request, form FROM neighbourDeeds WHERE "
                          "request = '' AND time <= ? AND neighbour IN (SELECT id FROM neighbours WHERE clan = ?) "
                          "ORDER BY time, number",
                          {std::to_string(call.now), clan})) {
    call.database.run("DELETE FROM neighbourDeeds WHERE number = ?", {row[0]});
    const std::optional<Deed> deed = deedIn(row);
    if (!deed) continue;
    rememberSeen(call.database, *deed);
    if (auto line = lineOf(call.database, *deed)) said.push_back(std::move(*line));
  }
  call.lines.insert(call.lines.begin(), said.begin(), said.end());
}

// Two neighbours greet a new member; if he is a neighbour himself, it is he who says hello.
static void greet(Call& call, const std::string& clan, const std::string& newcomer) {
  if (isNeighbour(newcomer)) return planSentence(call.database, newcomer, clan, "joins", newcomer, call.now);
  // Talks are planned only for clans with real players: before `newcomer` came, this clan may have had none.
  planNeighbours(call.database, call.now);
  tellPast(call, clan);
  const std::vector<std::string> mates = clanMates(call.database, clan);
  for (size_t i = 0; i < std::min<size_t>(mates.size(), 2); i++)
    planSentence(call.database, mates[(size_t(call.now) + i) % mates.size()], clan, "greets", newcomer, call.now);
}

void tellNeighbours(Call& call) {
  using Hear = void (*)(Call&);
  static const std::map<std::string_view, Hear> HEARD{
      {"friendrequest", answerFriendship},
      {"requestjoinclan", [](Call& call) { answerJoinRequest(call, call.form("clanid")); }},
      {"requestjoinalliance", [](Call& call) { answerJoinRequest(call, call.form("allianceId")); }},
      {"createClan", [](Call& call) { planNeighbours(call.database, call.now); }},
      {"joinClan", [](Call& call) { greet(call, call.form("clanid"), call.playerId); }},
      {"acceptclanrequest", [](Call& call) { greet(call, textAt(call.player, "/allianceId"), call.form("playerId")); }},
      {"updateallianceplayerrank",
       [](Call& call) {
         const std::string& other = call.form("playerId");
         if (isNeighbour(other) && call.number("rank") > 0)
           planSentence(call.database, other, textAt(call.player, "/allianceId"), "thanks", call.playerId, call.now);
       }},
  };
  if (auto heard = HEARD.find(call.id); heard != HEARD.end()) heard->second(call);
}

// ---- What they do of their own accord

// Plans some talks for a day; their lines follow each other within minutes. Lines for times that have passed already
// appear as if they had been written then.
static void planTalks(Database& database, const std::string& channel, const json& talks, int64_t day,
                      const std::vector<std::string>& mates) {
  Dice dice{day, int64_t(std::hash<std::string>()(channel))};
  if (talks.empty()) return;
  const int64_t wanted = 3 + dice.below(3);
  constexpr size_t A_DAY = 5;  // talks at most; the next day goes on with the next ones in the list
  size_t talk = std::hash<std::string>()(channel) % talks.size() + size_t(day) * A_DAY;
  for (int64_t lines = 0; lines < wanted; talk++) {
    int64_t time = day * DAY + lines * DAY / 6 + dice.below(DAY / 7);
    size_t speaker = size_t(dice.below(int64_t(mates.size())));
    for (const json& text : talks[talk % talks.size()]) {
      Form said{{"text", text}};
      if (channel == GLOBAL_CHANNEL) said["channel"] = channel;  // without it, he writes to his clan
      plan(database, {time, mates[speaker++ % mates.size()], "", said});
      time += 40 + dice.below(200);
      lines++;
    }
  }
}

// Each day one neighbour joins, or asks to join, a clan that players have founded.
static void planGuest(Database& database, const json& clan, int64_t now) {
  constexpr size_t GUESTS = 8;
  const std::string id = clan["id"];
  const std::vector<std::string> alone = clanMates(database, "");
  if (clanMates(database, id).size() >= GUESTS || alone.empty() || clan["memberCount"] >= clan["maxMembers"]) return;
  Dice dice{now / DAY, int64_t(std::hash<std::string>()(id))};
  std::string guest;
  int64_t level = INT64_MAX;
  for (int tries = 0; tries < 4; tries++) {  // picks the weakest of four neighbours without a clan
    const std::string& one = oneOf(alone, dice);
    const int64_t its = numberAt(recordOf(database, one, now)["player"], "level");
    if (its < level) std::tie(guest, level) = std::tie(one, its);
  }
  const bool mayEnter = clan["autoJoin"] == true && numberAt(clan, "autoJoinThreshold") <= level;
  plan(database, {soonAfter(now, guest), guest, mayEnter ? "joinClan" : "requestjoinclan", {{"clanid", id}}});
}

// The first time, yesterday's talks are planned, too: the first player who comes finds that people have talked.
static void planGlobalTalks(Database& database, int64_t today) {
  const std::vector<std::string> alone = clanMates(database, "");
  const std::string last = database.value("SELECT time FROM neighbourTimes WHERE what = ?", {GLOBAL_CHANNEL});
  if (alone.empty() || last == std::to_string(today)) return;
  database.run("INSERT OR REPLACE INTO neighbourTimes VALUES (?, ?)", {GLOBAL_CHANNEL, std::to_string(today)});
  for (int64_t day = last.empty() ? today - 1 : today; day <= today; day++)
    planTalks(database, GLOBAL_CHANNEL, sentences("strangers"), day, alone);
}

// Whether a player has written to the global channel within the last hour: then neighbours are silent there.
static bool havePlayersTalked(Database& database, int64_t now) {
  for (auto& row : database.rows("SELECT text FROM chat WHERE channel = ? AND time >= CAST(? AS INTEGER)",
                                 {GLOBAL_CHANNEL, std::to_string(now - HOUR)}))
    if (!isNeighbour(textAt(json::parse(row[0], nullptr, false), "/a"))) return true;
  return false;
}

// Plans once a day what neighbours do: in the global channel, and in each clan with players.
void planNeighbours(Database& database, int64_t now) {
  planGlobalTalks(database, now / DAY);
  for (auto& row : database.rows("SELECT record FROM clans WHERE id IN "
                                 "(SELECT DISTINCT json_extract(record, '$.allianceId') FROM players) AND id NOT IN "
                                 "(SELECT what FROM neighbourTimes WHERE time = ?)",
                                 {std::to_string(now / DAY)})) {
    const json clan = json::parse(row[0], nullptr, false);
    if (!clan.is_object()) continue;  // damaged
    const std::string id = clan["id"];
    database.run("INSERT OR REPLACE INTO neighbourTimes VALUES (?, ?)", {id, std::to_string(now / DAY)});
    const std::vector<std::string> mates = clanMates(database, id);
    if (mates.size() > 1) planTalks(database, id, sentences("talks"), now / DAY, mates);
    if (!id.starts_with("neighbours-")) planGuest(database, clan, now);
  }
}

std::optional<ChannelLine> lineOf(Database& database, const Deed& deed) {
  const json player = recordOf(database, deed.neighbour, deed.time);
  const bool isToAll = deed.form.contains("channel");
  const std::string channel = isToAll ? GLOBAL_CHANNEL : textAt(player, "/allianceId");
  if (channel.empty() || (isToAll && havePlayersTalked(database, deed.time))) return std::nullopt;
  json data = chatCardOf(player);
  data["text"] = deed.form.at("text");
  return ChannelLine{channel, deed.neighbour, std::move(data), deed.time};
}

std::optional<Deed> dueDeed(Database& database, int64_t now) {
  std::optional<Deed> deed;
  while (!deed) {
    auto rows = database.rows(
        "SELECT number, time, neighbour, request, form FROM neighbourDeeds WHERE time <= ? "
        "ORDER BY time, number LIMIT 1",
        {std::to_string(now)});
    if (rows.empty()) return std::nullopt;
    database.run("DELETE FROM neighbourDeeds WHERE number = ?", {rows[0][0]});
    deed = deedIn(rows[0]);
  }
  rememberSeen(database, *deed);
  return deed;
}
