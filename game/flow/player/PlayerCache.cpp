/*
 * Collects facts about players from chat messages, one entry per author, and lets each fact age on
 * its own.
 */
#include "game/flow/player/PlayerCache.h"

#include <charconv>

namespace QV::Meta {

static bool parse(const std::string& text, std::string& value) {
  value = text;
  return true;
}
// The whole text must be a number that fits: "12a" or an empty text fails and leaves `value` as it
// was.
template <class Number> static bool parse(const std::string& text, Number& value) {
  Number number{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  value = number;
  return true;
}

void PlayerInfo::UpdateFromChat(const Corvane::Core::CoreChatMessage& message) {
  auto take = [&](const char* key, auto& fact) {
    auto told = message.data.find(key);
    // The time moves on only with a value that could be read, so a broken newer message doesn't
    // shut out an older good one. At equal times the first stays.
    if (fact.timestamp < message.timestamp && told != message.data.end() && parse(told->second, fact.value))
      fact.timestamp = message.timestamp;
  };
  take("name", name);
  take("level", playerLevel);
  take("vip", vipExpire);
  take("ico", ico);
  take("title", title);
  take("flag", flag);
  take("rank", rank);
}

void PlayerCache::UpdateFromChat(const Corvane::Core::CoreChatMessage& message) {
  // Blank authors would otherwise all share one entry.
  if (message.author.find_first_not_of(" \t\r\n") == message.author.npos) return;
  PlayerInfo& info = m_Cache[message.author];
  info.playerId = message.author;
  info.UpdateFromChat(message);
}
const PlayerInfo* PlayerCache::GetForPlayer(const std::string& playerId) const {
  auto found = m_Cache.find(playerId);
  return found == m_Cache.end() ? nullptr : &found->second;
}

}  // namespace QV::Meta
