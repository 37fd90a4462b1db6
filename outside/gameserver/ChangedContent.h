#pragma once
#include "tools/json/json.h"

const nlohmann::json& liveContent(const char* name);  // PlayerRecord.h, whose names not all tests can use

// For tests: content/live says something else until their end.
class ChangedContent {
 public:
  ChangedContent(const char* file, const char* place, nlohmann::json value)
      : m_Place(const_cast<nlohmann::json&>(liveContent(file))[nlohmann::json::json_pointer(place)]),
        m_Former(std::exchange(m_Place, std::move(value))) {}
  ~ChangedContent() { m_Place = std::move(m_Former); }

 private:
  nlohmann::json &m_Place, m_Former;
};
