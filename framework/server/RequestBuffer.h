#pragma once
// Commands on their way to the server. They are collected in buffers. A buffer travels with the next action, or alone
// after 15 seconds without a new command or action. Until the server confirms it, a buffer is kept on the device and
// sent again, also by the next run. The server knows buffers by their ids and applies each once.

#include "engine/core/Task.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/server/ServerAction.h"

namespace Corvane::Core {

class ServerModule;

struct ServerActionsBuffer {
  std::string id;
  std::vector<std::string> serverActions;  // as they are sent

  bool isEmpty() const { return serverActions.empty(); }
  std::string text() const;
  FIELDS(id, serverActions)
};

template <class T> struct CommandAdded { const T& command; };

class RequestBuffer : public engine::Referable {
 public:
  static constexpr double bufferSendDelay = 15;

  void Init(EventAggregator& events, ServerModule& server, PersistenceModule& persistence);
  // Called after the player's data was downloaded. Starts sendLoop(), which sends commands that have waited for
  // bufferSendDelay.
  void StartBuffer();

  template <class T> void AddCommand(const T& command) {
    add(command);
    m_EventAggregator->Publish(CommandAdded<T>{command});
  }
  engine::Task<> SentCurrentBufferAsync();        // sends the current buffer in a request of its own
  void Pause(bool pause) { m_IsPaused = pause; }  // true: no request carries commands

  // Adds all waiting buffers to a request's form, as fields buffer0, buffer1 and so on. Returns their ids.
  std::vector<std::string> attachTo(TextMap& form);
  void confirm(const std::vector<std::string>& sent, const DatabaseResultObject& reply);

  void SaveCurrentBuffer();  // stores the current buffer on the device, so that the next run of the game can send it
  void ClearSavedBuffers();
  void clearAll();  // for another player, who must not get the commands of the one before
  size_t savedCount() const { return m_Saved.size(); }
  const ServerActionsBuffer& currentBuffer() const { return *m_CurrentBuffer; }

 private:
  using Shared = std::shared_ptr<ServerActionsBuffer>;
  void add(const ServerCommand& command);
  void startCurrentBuffer();
  void UpdateSendTimer();
  void SaveData();
  void forget(const std::vector<std::string>& ids);
  engine::Task<> sendLoop();

  engine::Ref<EventAggregator> m_EventAggregator;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<PersistenceModule> m_PersistenceModule;
  std::vector<Shared> m_Saved;  // buffers that are kept on the device; SaveCurrentBuffer() adds m_CurrentBuffer to them
  Shared m_CurrentBuffer;
  int m_Number = 0;
  double m_SendTime = 0;
  bool m_IsPaused = false, m_IsSending = false;
};

struct SendBufferResult : DatabaseResultObject {
  bool reDownloadConfigs = false;
  REPLY(DatabaseResultObject, reDownloadConfigs)
};
class ServerActionSendBuffer : public ServerActionOf<SendBufferResult> {
 public:
  ServerActionSendBuffer() : ServerActionOf("processbuffer") {}

 protected:
  void OnSuccess() override;
};

}  // namespace Corvane::Core
