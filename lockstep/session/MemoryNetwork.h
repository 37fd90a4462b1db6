#pragma once
// A network within one process, as bad as one likes: messages take their time, overtake each other and get lost.

#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "lockstep/numbers/RandomSession.h"

struct NetworkWeather {
  int delay = 0;   // milliseconds
  int jitter = 0;  // milliseconds by which the delay varies, up or down
  int loss = 0;    // percent of the messages
};

class MemoryNetwork {
 public:
  explicit MemoryNetwork(NetworkWeather weather = {}, int seed = 1) : weather(weather), m_Random(seed) {}

  void send(int to, std::vector<uint8_t> message);
  std::optional<std::vector<uint8_t>> receive(int at);
  void pass(int milliseconds) { m_Now += milliseconds; }
  int64_t bytesSentTo(int at) const { return m_BytesTo.contains(at) ? m_BytesTo.at(at) : 0; }

  NetworkWeather weather;

 private:
  int64_t m_Now = 0;
  std::map<int, int64_t> m_BytesTo;
  RandomSession m_Random;
  std::map<int, std::multimap<int64_t, std::vector<uint8_t>>> m_Underway;  // by receiver and time of arrival
};
