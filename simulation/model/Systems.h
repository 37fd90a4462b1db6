#pragma once
// The systems of a match in the order in which they run, and who listens to which signal. Shared by all frames.

#include <atomic>
#include <memory>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

#include "simulation/model/System.h"

class Systems {
 public:
  // Whether a system rests after a round, and for how long: until the old round is cleaned up, as physics do, or until
  // the next round begins, as heroes and bots do.
  enum Rests : uint8_t { NEVER, UNTIL_CLEAN_UP, UNTIL_NEXT_ROUND };

  void add(std::unique_ptr<System> system, Rests rests = NEVER) {
    m_All.push_back(std::move(system));
    m_Rests.push_back(rests);
  }
  template <class S> void add(Rests rests = NEVER) { add(std::make_unique<S>(), rests); }
  Rests rests(int index) const { return m_Rests[size_t(index)]; }

  int size() const { return int(m_All.size()); }
  System& operator[](int index) const { return *m_All[size_t(index)]; }

  // The index of the first system of a class, or -1.
  template <class S> int find() const {
    for (int i = 0; i < size(); i++)
      if (dynamic_cast<S*>(m_All[size_t(i)].get())) return i;
    return -1;
  }

  static std::string_view nameOf(const std::type_info& system) {
    std::string_view name = system.name();  // compilers put the name's length before it
    return name.substr(name.find_first_not_of("0123456789"));
  }
  std::string_view nameOf(int index) const {
    const System& system = *m_All[size_t(index)];
    return nameOf(typeid(system));
  }

  // Everyone who implements an interface, switched-off systems included; looked up once.
  template <class Listener> const std::vector<std::pair<Listener*, int>>& listening() const {
    static const size_t number = nextNumber++;
    if (m_Listening.size() <= number) m_Listening.resize(number + 1);
    if (!m_Listening[number]) {
      auto list = std::make_shared<std::vector<std::pair<Listener*, int>>>();
      for (int i = 0; i < size(); i++)
        if (auto* listener = dynamic_cast<Listener*>(m_All[size_t(i)].get())) list->push_back({listener, i});
      m_Listening[number] = std::move(list);
    }
    return *static_cast<const std::vector<std::pair<Listener*, int>>*>(m_Listening[number].get());
  }

 private:
  static inline std::atomic<size_t> nextNumber = 0;  // atomic, as matches may run side by side
  std::vector<std::unique_ptr<System>> m_All;
  std::vector<Rests> m_Rests;
  mutable std::vector<std::shared_ptr<const void>> m_Listening;
};
