/*
 * Changes and compares sets of named values, and writes them to a frame or reads them from it. In
 * changes and expectations alike, Nothing stands for a property that isn't there.
 */
#include "framework/realtime/Properties.h"

#include <bit>

namespace Corvane::Core {

void change(Properties& properties, const Properties& changes) {
  for (const auto& [name, value] : changes)
    if (std::holds_alternative<Nothing>(value)) properties.erase(name);
    else properties[name] = value;
}

bool matches(const Properties& properties, const Properties& expected) {
  return std::all_of(expected.begin(), expected.end(), [&](const auto& each) {
    auto found = properties.find(each.first);
    // Expecting Nothing fits a property that is missing; any other value has to be there and be
    // equal.
    return found == properties.end() ? std::holds_alternative<Nothing>(each.second) : found->second == each.second;
  });
}

}  // namespace Corvane::Core

// Travels as its 64 bits, so the value arrives exactly, without rounding.
void serialize(double& value, FrameSerializer& s) {
  auto bits = std::bit_cast<uint64_t>(value);
  s.value(bits);
  value = std::bit_cast<double>(bits);
}

void serialize(Corvane::Core::PropertyValue& value, FrameSerializer& s) { serializeKind<0, uint8_t>(value, s); }

void serialize(Corvane::Core::Properties& properties, FrameSerializer& s) {
  auto count = uint16_t(properties.size());
  s.value(count);
  if (!s.reading()) {
    for (auto& [name, value] : properties) {
      // A map's keys are const, but serialize() takes a reference it may change, hence the copy.
      std::string key = name;
      serialize(key, s);
      serialize(value, s);
    }
    return;
  }
  properties.clear();
  // Stops at the first failure, so a broken count doesn't fill the map with empty entries.
  for (int i = 0; i < count && !s.failed(); i++) {
    std::string name;
    serialize(name, s);
    serialize(properties[name], s);
  }
}
