#pragma once
#include "tools/json/json.h"

// Declared here, as the other names of PlayerRecord.h would clash with those of some tests.
const nlohmann::json& liveContent(const char* name);

// For tests: changes a value of content/live for as long as this object lives.
class ChangedContent {
 public:
  ChangedContent(const char* file, const char* place, nlohmann::json value)
      : m_Place(const_cast<nlohmann::json&>(liveContent(file))[nlohmann::json::json_pointer(place)]),
        m_Former(std::exchange(m_Place, std::move(value))) {}
  ~ChangedContent() { m_Place = std::move(m_Former); }

 private:
  nlohmann::json &m_Place, m_Former;
};
