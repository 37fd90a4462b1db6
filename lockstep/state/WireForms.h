#pragma once
// Serializes texts, arrays of any length, and variants. Record.h serializes numbers and plain structs.

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "lockstep/state/Record.h"

// What `write` writes, as bytes.
std::vector<uint8_t> written(const std::function<void(FrameSerializer&)>& write);
// A record as bytes; none when it needs more than `mostBytes`.
template <class T> std::vector<uint8_t> toBytes(const T& record, size_t mostBytes) {
  // Writing doesn't change what it writes, though one function serves both directions.
  std::vector<uint8_t> form = written([&](FrameSerializer& s) { serialize(const_cast<T&>(record), s); });
  return form.size() <= mostBytes ? form : std::vector<uint8_t>();
}
// What is wrong with the bytes, or nothing. Bytes that `read` leaves over are no mistake.
std::string readFrom(std::span<const uint8_t> data, const std::function<void(FrameSerializer&)>& read);

void serialize(std::string& text, FrameSerializer& s);
// Takes one bit more than a plain text, as an absent text isn't the same as an empty one.
void serialize(std::optional<std::string>& text, FrameSerializer& s);

template <class Count, class T> void serializeCounted(std::vector<T>& elements, FrameSerializer& s) {
  auto count = static_cast<Count>(elements.size());
  s.value(count);
  if (s.reading()) {
    if (int64_t(count) < 0 || !s.hasLeft(count)) return s.fail("an array longer than its data");
    elements.clear();
    for (Count i = 0; i < count && !s.failed(); i++) serialize(elements.emplace_back(), s);
    return;
  }
  for (T& element : elements) serialize(element, s);
}
template <class T> void serialize(std::vector<T>& elements, FrameSerializer& s) {
  serializeCounted<int32_t>(elements, s);
}

// The kind's number is FIRST plus its place among the alternatives.
template <int FIRST, class Number, class... Kinds>
void serializeKind(std::variant<Kinds...>& kind, FrameSerializer& s) {
  auto number = static_cast<Number>(kind.index() + FIRST);
  s.value(number);
  if (s.reading()) {
    size_t place = 0;
    bool known = false;
    ((int(number) == int(place++) + FIRST ? void(kind.template emplace<Kinds>()), known = true : false), ...);
    if (!known) return s.fail("an unknown kind");
  }
  std::visit([&s](auto& selected) { serialize(selected, s); }, kind);
}
