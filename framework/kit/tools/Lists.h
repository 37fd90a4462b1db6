#pragma once
// Small helpers for lists.

#include <algorithm>

namespace Corvane::Core {

struct TypeExtensions {
  // Quick, but the last item takes the place of the removed one.
  template <class T> static void SwapAndRemove(std::vector<T>& list, int itemIndexToRemove) {
    std::swap(list[size_t(itemIndexToRemove)], list.back());
    list.pop_back();
  }
  template <class T>
  static bool SwapAndRemove(std::vector<T>& list, const std::type_identity_t<T>& item) requires(!std::integral<T>) {
    auto found = std::find(list.begin(), list.end(), item);
    if (found == list.end()) return false;
    SwapAndRemove(list, int(found - list.begin()));
    return true;
  }
};

}  // namespace Corvane::Core

namespace QV {

// Keeps the latest items, as many as its capacity; older ones are dropped.
template <class T> class RingBuffer {
 public:
  explicit RingBuffer(int capacity) : m_Data(size_t(capacity)) {}
  int count() const { return m_Used; }
  void Add(T item) {
    m_ActualIndex = (m_ActualIndex + 1) % int(m_Data.size());
    m_Data[size_t(m_ActualIndex)] = std::move(item);
    m_Used = std::min(m_Used + 1, int(m_Data.size()));
  }
  // 0: the newest.
  const T& operator[](int key) const {
    return m_Data[(size_t(m_ActualIndex) + m_Data.size() - size_t(key)) % m_Data.size()];
  }
  void Clear() {
    m_Used = 0;
    m_ActualIndex = -1;
  }

 private:
  std::vector<T> m_Data;
  int m_Used = 0, m_ActualIndex = -1;
};

// One of a list's entries with its weight, for weighted picks.
struct ChanceIndex {
  int index, chance;
  static int pick(const std::vector<ChanceIndex>& from);  // the index; -1, if nothing has a weight
};

}  // namespace QV
