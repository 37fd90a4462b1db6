#pragma once
// One of several records, in the space of the largest. A record that needs names for its members derives from it:
//
//   struct SpecificMapData : OneOf<EmptyMap, ReducingData> {
//     ReducingData& reducing() { return select<ReducingData>(); }
//   };
//
// select() switches to the member that it names: if another one was selected, the new one has default values. get()
// changes nothing. What is sent is the member's number (0: none), then the member.

#include <cstddef>
#include <new>

#include "lockstep/state/Record.h"

template <class... Members> class OneOf {
 public:
  template <class M> static constexpr int32_t NUMBER = [] {
    int32_t number = 0, at = 0;
    ((at++, std::is_same_v<M, Members> ? number = at : 0), ...);
    return number;
  }();

  int32_t Field() const { return m_Number; }
  template <class M> bool is() const { return m_Number == NUMBER<M>; }
  template <class M> M* get() { return is<M>() ? reinterpret_cast<M*>(m_Room) : nullptr; }
  template <class M> const M* get() const { return is<M>() ? reinterpret_cast<const M*>(m_Room) : nullptr; }

  template <class M> M& select() {
    static_assert(NUMBER<M> != 0 && std::is_trivially_copyable_v<M>);
    if (!is<M>()) {
      new (m_Room) M{};
      m_Number = NUMBER<M>;
    }
    return *get<M>();
  }
  void clear() { m_Number = 0; }

  // Calls visit(member) for the selected one.
  template <class Visit> void visit(Visit&& visit) { ((is<Members>() ? visit(*get<Members>()) : void()), ...); }
  template <class Visit> void visit(Visit&& visit) const { ((is<Members>() ? visit(*get<Members>()) : void()), ...); }

  void Serialize(FrameSerializer& s) {
    int32_t number = m_Number;
    s.value(number);
    if (s.reading()) {
      if (number < 0 || number > int32_t(sizeof...(Members))) return s.fail("an unknown member of a tagged record");
      clear();
      ((number == NUMBER<Members> ? void(select<Members>()) : void()), ...);
    }
    visit([&s](auto& member) { serialize(member, s); });
  }

 private:
  int32_t m_Number = 0;
  alignas(Members...) std::byte m_Room[std::max({sizeof(Members)...})]{};
};

template <class T>
requires requires(const T& t) { t.Field(); }
int32_t valueHash(const T& tagged) {
  int32_t h = T::HASH_SEED * 31 + tagged.Field();
  tagged.visit([&h](const auto& member) { h = h * 31 + valueHash(member); });
  return h;
}
