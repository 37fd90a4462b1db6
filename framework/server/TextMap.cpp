/*
 * Searches the entries one after the other, which keeps their order and makes names unique, and
 * writes them as JSON in that order.
 */
#include "framework/server/TextMap.h"

#include "tools/json/json.h"

namespace Corvane::Core {

std::string& TextMap::at(std::string_view name) {
  for (Entry& entry : m_Entries)
    if (entry.first == name) return entry.second;
  return m_Entries.emplace_back(name, "").second;
}

const std::string& TextMap::get(std::string_view name) const {
  // Static, so that the returned reference stays valid.
  static const std::string NONE;
  for (const Entry& entry : m_Entries)
    if (entry.first == name) return entry.second;
  return NONE;
}

std::string TextMap::json() const {
  auto object = nlohmann::ordered_json::object();
  for (const auto& [name, text] : m_Entries) object[name] = text;
  // Bytes that aren't valid UTF-8 are replaced; by default dump() would throw.
  return object.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

}  // namespace Corvane::Core
