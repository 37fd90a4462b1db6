#pragma once
// What players write to each other, and what of it is kept on the device.

#include "framework/events/EventAggregator.h"
#include "tools/names/Fields.h"

namespace Corvane::Core {

struct CoreChatMessage {
  static constexpr char TEXT_DATA_KEY[] = "text", AUTOR_NAME[] = "name";
  std::string author;                       // a player's id
  std::map<std::string, std::string> data;  // the text, and what is shown about its author
  int64_t timestamp = 0;                    // in seconds; the server sets it

  std::string value(const std::string& key) const;  // empty, if there is none
};

template <class T> struct CoreChatChannel {
  std::vector<T> messages;  // the oldest first
  int64_t lastShownMessageTime = 0;
  int chatSize = 10;
  FIELDS(messages, lastShownMessageTime, chatSize)

  const T* GetNewestMessage() const { return messages.empty() ? nullptr : &messages.back(); }
  void AddMessage(T message) {  // keeps only the latest chatSize - 1 messages
    messages.push_back(std::move(message));
    while (int(messages.size()) >= std::max(chatSize, 1)) messages.erase(messages.begin());
  }
};

template <class T> struct CoreChatData {
  std::map<std::string, CoreChatChannel<T>> channels;
  FIELDS(channels)

  const T* GetNewestMessage(const std::string& channelId) const {
    auto found = channels.find(channelId);
    return found == channels.end() ? nullptr : found->second.GetNewestMessage();
  }
  void AddMessage(const std::string& channelId, T message) { channels[channelId].AddMessage(std::move(message)); }
};

template <class T> struct ChatMessageReceivedEvent {
  std::string channelId;
  T message;
};
template <class T> struct ChatHistoryReceivedEvent {
  std::string channelId;
  std::vector<T> messages;
};

// Turns messages from the socket into events. Other players wrote them, so a message that isn't JSON is dropped and
// logged.
struct IChatParser {
  virtual ~IChatParser() = default;
  virtual void ParseMessage(const std::string& channelName, const std::string& message) = 0;
  virtual void ParseMessages(const std::string& channelName, const std::string& message) = 0;
};
class ChatParser : public IChatParser {
 public:
  explicit ChatParser(EventAggregator& events) : m_EventAggregator(events) {}
  void ParseMessage(const std::string& channelName, const std::string& message) override;
  void ParseMessages(const std::string& channelName, const std::string& message) override;

 private:
  EventAggregator& m_EventAggregator;
};

}  // namespace Corvane::Core
