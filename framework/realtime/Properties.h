#pragma once
// What a room or a member tells about itself: values of a few types under short names. Readers ask for one type, and
// what has another type counts as missing.

#include <map>

#include "lockstep/state/WireForms.h"

namespace Corvane::Core {

struct Nothing {  // as the new value in a change, it removes the property
  FIELDS()
  friend bool operator==(const Nothing&, const Nothing&) = default;
};
struct CustomValue {  // of a type that only the game knows
  uint8_t code = 0;
  std::vector<uint8_t> bytes;
  FIELDS(code, bytes)
  friend bool operator==(const CustomValue&, const CustomValue&) = default;
};
using PropertyValue =
    std::variant<Nothing, bool, uint8_t, int32_t, int64_t, double, std::string, std::vector<std::string>, CustomValue>;
using Properties = std::map<std::string, PropertyValue>;

template <class T> std::optional<T> valueOf(const Properties& properties, const std::string& name) {
  auto found = properties.find(name);
  const T* value = found == properties.end() ? nullptr : std::get_if<T>(&found->second);
  return value ? std::optional<T>(*value) : std::nullopt;
}
void change(Properties& properties, const Properties& changes);
// An expected Nothing() means that the property must be missing.
bool matches(const Properties& properties, const Properties& expected);

// Properties of a room that the relay itself reads. They are set like all others, also in the same change.
namespace RoomProperty {
inline constexpr const char *MAX_PLAYERS = "255", *IS_VISIBLE = "254", *IS_OPEN = "253", *PLAYER_TTL = "246",
                            *EXPECTED_USERS = "247";
// A list of users. If a room has this property, only these users see the room and can enter it. A user who is taken off
// the list is removed from the room.
inline constexpr const char* GUESTS = "guests";
}  // namespace RoomProperty

// A property of a member that the relay itself sets.
namespace MemberProperty {
// The relay hears nothing from the member: his device sleeps, or his connection is dead.
inline constexpr const char* IS_SILENT = "silent";
}  // namespace MemberProperty

}  // namespace Corvane::Core

// Write properties into messages, and read them from there.
void serialize(double& value, FrameSerializer& s);
void serialize(Corvane::Core::PropertyValue& value, FrameSerializer& s);
void serialize(Corvane::Core::Properties& properties, FrameSerializer& s);
