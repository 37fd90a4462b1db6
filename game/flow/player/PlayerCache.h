#pragma once
// What chat messages told of their authors. A message may be old: for each fact, the newest message counts.

#include "engine/core/Ref.h"
#include "framework/server/Chat.h"

namespace QV::Meta {

class PlayerInfo {
 public:
  template <class T> struct Fact {
    T value;
    int64_t timestamp = 0;  // of the message that told it; 0: none did
  };
  std::string playerId;
  Fact<std::string> name{""};
  Fact<int64_t> vipExpire{0};
  Fact<int32_t> playerLevel{1}, ico{0}, title{0}, flag{0}, rank{1};

  void UpdateFromChat(const Corvane::Core::CoreChatMessage& message);
};

class PlayerCache : public engine::Referable {
 public:
  void UpdateFromChat(const Corvane::Core::CoreChatMessage& message);
  const PlayerInfo* GetForPlayer(const std::string& playerId) const;  // none: nothing was heard of him

 private:
  std::map<std::string, PlayerInfo> m_Cache;
};

}  // namespace QV::Meta
