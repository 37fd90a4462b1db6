#pragma once
#include "outside/gameserver/PlayerRecord.h"

// For tests: content/live says something else until their end.
class ChangedContent {
 public:
  ChangedContent(const char* file, const char* place, json value)
      : m_Place(const_cast<json&>(liveContent(file))[json::json_pointer(place)]),
        m_Former(std::exchange(m_Place, std::move(value))) {}
  ~ChangedContent() { m_Place = std::move(m_Former); }

 private:
  json &m_Place, m_Former;
};
