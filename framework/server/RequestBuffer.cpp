#include "framework/server/RequestBuffer.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/server/CommandsRefused.h"
#include "framework/server/ReplyRecord.h"
#include "framework/server/ServerModule.h"

namespace Corvane::Core {

namespace {
struct BufferedActionsData {
  std::vector<ServerActionsBuffer> buffers;
  int number = -1;  // of the last buffer; -1: none was saved yet
  FIELDS(buffers, number)
};

std::string joined(const std::vector<std::string>& parts, std::string_view between) {
  std::string text;
  for (const std::string& part : parts) (text += text.empty() ? "" : between) += part;
  return text;
}
}  // namespace

JSON_RECORD(BufferedActionsData)
JSON_RECORD(SendBufferResult)

std::string ServerActionsBuffer::text() const {
  return R"([{"Item1":"bufferInfo","Item2":{"bufferId":")" + id + "\"}}," + joined(serverActions, ",") + "]";
}

// Buffers are stored for each server. Older versions had one record for all servers.
static std::string recordNameOf(const ServerModule& server) {
  return ISerializationProvider::nameOf<BufferedActionsData>() + " " + server.enviroment->object().name();
}

void RequestBuffer::Init(EventAggregator& events, ServerModule& server, PersistenceModule& persistence) {
  m_EventAggregator = events;
  m_ServerModule = server;
  m_PersistenceModule = persistence;
  const std::string name = recordNameOf(server);
  const bool isFirst = !persistence.Load(name);
  auto saved = isFirst ? persistence.Load<BufferedActionsData>() : persistence.Load<BufferedActionsData>(name);
  for (auto& buffer : saved.buffers) m_Saved.push_back(std::make_shared<ServerActionsBuffer>(std::move(buffer)));
  m_Number = saved.number >= 0 ? saved.number : engine::Random::between(0, 100000);
  startCurrentBuffer();
  if (!isFirst) return;
  SaveData();
  persistence.Save(BufferedActionsData());
}

// A buffer's id is the time in seconds and a number of five digits, which counts up from a random one, also over
// restarts. With a random number each time, two buffers of a busy second could get the same id, and the server would
// take the later one for a repetition.
void RequestBuffer::startCurrentBuffer() {
  m_CurrentBuffer = std::make_shared<ServerActionsBuffer>();
  m_Number = (m_Number + 1) % 100000;
  m_CurrentBuffer->id = std::to_string(int64_t(engine::Time::date())) + "-" + std::to_string(m_Number);
}

void RequestBuffer::StartBuffer() {
  ClearSavedBuffers();
  if (!std::exchange(m_IsSending, true)) (void)sendLoop();
}

void RequestBuffer::UpdateSendTimer() { m_SendTime = engine::Time::unscaledNow() + bufferSendDelay; }

void RequestBuffer::add(const ServerCommand& command) {
  UpdateSendTimer();
  m_CurrentBuffer->serverActions.push_back(R"({"Item1":)" + jsonText(command.id()) + R"(,"Item2":)" +
                                           command.postData.json() + "}");
}

void RequestBuffer::SaveData() {
  BufferedActionsData data;
  for (const Shared& buffer : m_Saved) data.buffers.push_back(*buffer);
  data.number = m_Number;
  m_PersistenceModule->Save(recordNameOf(*m_ServerModule), data);
}

void RequestBuffer::SaveCurrentBuffer() {
  if (!m_CurrentBuffer->isEmpty() && std::find(m_Saved.begin(), m_Saved.end(), m_CurrentBuffer) == m_Saved.end())
    m_Saved.push_back(m_CurrentBuffer);
  SaveData();
}

void RequestBuffer::ClearSavedBuffers() {
  m_Saved.clear();
  SaveData();
}

void RequestBuffer::clearAll() {
  ClearSavedBuffers();
  startCurrentBuffer();
}

void RequestBuffer::forget(const std::vector<std::string>& ids) {
  std::erase_if(m_Saved,
                [&](const Shared& buffer) { return std::find(ids.begin(), ids.end(), buffer->id) != ids.end(); });
  SaveData();
}

std::vector<std::string> RequestBuffer::attachTo(TextMap& form) {
  if (m_IsPaused) return {};
  UpdateSendTimer();
  std::vector<Shared> all = m_Saved;
  if (!m_CurrentBuffer->isEmpty()) all.push_back(m_CurrentBuffer);
  std::vector<std::string> ids;
  for (const Shared& buffer : all) {
    form.set("buffer" + std::to_string(ids.size()), buffer->text());
    ids.push_back(buffer->id);
  }
  if (!m_CurrentBuffer->isEmpty()) {
    SaveCurrentBuffer();
    startCurrentBuffer();
  }
  return ids;
}

// Only what this request carried may be forgotten: another request may be under way with buffers of its own.
void RequestBuffer::confirm(const std::vector<std::string>& sent, const DatabaseResultObject& reply) {
  if (!reply.processedBuffers) {
    engine::logError("#Server# processedBuffers from the server is null");
    // After these replies, the commands are sent again later. If this version of the game is too old, the next version
    // that the player installs sends them.
    const bool willBeBack = reply.id == DatabaseResult::Maintenance || reply.id == DatabaseResult::OldClientVersion ||
                            reply.id == DatabaseResult::ThroughputException;
    if (reply.id == DatabaseResult::Success || willBeBack) return;
    UpdateSendTimer();
    return forget(sent);
  }
  std::string failed;
  for (const auto& [id, result] : *reply.processedBuffers)
    if (result.id != DatabaseResult::Success) failed += "\n" + id + " with error code " + nameOf(result.id);
  if (!failed.empty()) {
    engine::logError("#Server# following buffers were failed when processed on server: " + failed);
    m_EventAggregator->Publish(CommandsRefused());
  }

  std::vector<std::string> missing;
  for (const std::string& id : sent)
    if (!reply.processedBuffers->contains(id)) missing.push_back(id);
  if (!missing.empty()) {
    engine::logError("#Server# following buffers were missed after processed on server: " + joined(missing, ", "));
    return;
  }
  if (failed.empty()) UpdateSendTimer();
  forget(sent);
}

engine::Task<> RequestBuffer::SentCurrentBufferAsync() {
  if (!m_IsPaused && !m_CurrentBuffer->isEmpty())
    co_await m_ServerModule->LoadRequest(std::make_shared<ServerActionSendBuffer>());
}

engine::Task<> RequestBuffer::sendLoop() {
  while (true) {
    co_await engine::unscaledSeconds(0.3);
    if (engine::Time::unscaledNow() > m_SendTime && !m_ServerModule->isProcessing()) try {
        co_await SentCurrentBufferAsync();
      } catch (...) {
        engine::logCaught("sending the commands");
      }
  }
}

void ServerActionSendBuffer::OnSuccess() { engine::logInfo("#Server# ServerActionSendBuffer OnSuccess"); }

}  // namespace Corvane::Core
