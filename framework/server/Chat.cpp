/*
 * Reads chat messages from JSON and publishes them as events for their channel. Both methods of
 * ChatParser go through parsed(), whose empty result means that no event follows.
 */
#include "framework/server/Chat.h"

#include "engine/core/Log.h"
#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

// The wire uses short keys: {"a":"p1","d":{"text":"hi"},"ts":5} is "hi" from p1.
template <class Each> void fields(CoreChatMessage& r, Each each) {
  each("a", r.author);
  each("d", r.data);
  each("ts", r.timestamp);
}
JSON_RECORD(CoreChatMessage)
JSON_RECORD(std::vector<CoreChatMessage>)
JSON_RECORD(CoreChatData<CoreChatMessage>)

std::string CoreChatMessage::value(const std::string& key) const {
  auto found = data.find(key);
  return found == data.end() ? "" : found->second;
}

template <class T> static std::optional<T> parsed(const std::string& channelName, const std::string& text) {
  try {
    T value{};
    readJsonText(text, value);
    return value;
  } catch (...) {
    engine::logCaught("#CHAT# unreadable message in " + channelName);
    return std::nullopt;
  }
}

// Publishing lies outside the try block of parsed(), so an exception from a subscriber isn't
// logged as an unreadable message.
void ChatParser::ParseMessage(const std::string& channelName, const std::string& message) {
  if (auto one = parsed<CoreChatMessage>(channelName, message))
    m_EventAggregator.Publish(ChatMessageReceivedEvent<CoreChatMessage>{channelName, *one});
}

// The list is read as one value: if reading one message throws, the whole history is dropped.
void ChatParser::ParseMessages(const std::string& channelName, const std::string& message) {
  if (auto all = parsed<std::vector<CoreChatMessage>>(channelName, message))
    m_EventAggregator.Publish(ChatHistoryReceivedEvent<CoreChatMessage>{channelName, *all});
}

}  // namespace Corvane::Core
