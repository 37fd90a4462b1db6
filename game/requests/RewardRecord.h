#pragma once
// The JSON of rewards and of inbox messages, for .cpp files with replies that contain them.

#include "framework/server/ReplyRecord.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

void readJson(const nlohmann::json& from, RewardDataRaw& reward);
void writeJson(nlohmann::json& to, const RewardDataRaw& reward);  // type, amount, and what isn't empty

template <class Each> void fields(DatabaseMessage& r, Each each) {
  each("created", r.created);
  each("expiration", r.expiration);
  each("read", r.read);
  each("important", r.important);
  each("claimed", r.claimed);
  each("preview", r.preview);
  each("text", r.text);
  each("title", r.title);
  each("rewards", r.rewards);
  each("sender", r.sender);
  each("playerId", r.playerId);
  each("messageId", r.messageId);
  each("type", r.messageType);
  each("data", r.data);
}

}  // namespace QV::Server
