#include "lockstep/session/MemoryNetwork.h"

void MemoryNetwork::send(int to, std::vector<uint8_t> message) {
  if (m_Random.nextInt(0, 100) < weather.loss) return;
  int delay = weather.delay + m_Random.nextInt(-weather.jitter, weather.jitter + 1);
  m_BytesTo[to] += int64_t(message.size());
  m_Underway[to].emplace(m_Now + delay, std::move(message));
}

std::optional<std::vector<uint8_t>> MemoryNetwork::receive(int at) {
  auto& underway = m_Underway[at];
  if (underway.empty() || underway.begin()->first > m_Now) return std::nullopt;
  std::vector<uint8_t> message = std::move(underway.begin()->second);
  underway.erase(underway.begin());
  return message;
}
