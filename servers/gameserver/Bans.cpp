#include "servers/gameserver/Bans.h"

std::string ban(Database& database, const std::string& playerId, Ban from) {
  const auto told = [](bool is) { return std::string(is ? "true" : "false"); };
  database.run(
      "UPDATE players SET record = json_set(record, '$.server.banned', json(?), '$.chb', json(?)) WHERE id = ?",
      {told(from == Ban::Game), told(from != Ban::None), playerId});
  return database.value("SELECT json_extract(record, '$.player.playerName') FROM players WHERE id = ?", {playerId});
}

json banOf(Database& database, const std::string& playerId) {
  const auto banned = database.rows(
      "SELECT json_extract(record, '$.player.playerName') FROM players "
      "WHERE id = ? AND json_extract(record, '$.server.banned')",
      {playerId});
  if (banned.empty()) return nullptr;
  return {{"id", BANNED}, {"error", "the player is banned"}, {"playerId", playerId}, {"playerName", banned[0][0]}};
}
