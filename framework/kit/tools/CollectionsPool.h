#pragma once
// Scratch space: one collection of each kind, handed out again and again, so that work of each frame allocates nothing.
// Whoever takes one must be done with it before anybody asks for the same kind again. Main thread only.

#include <array>
#include <memory>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace Corvane::Core {

class CollectionsPool {
 public:
  static constexpr size_t m_DefaultListSize = 64, m_DefaultArraySize = 32, m_DefaultDictionarySize = 64;

  template <class T> static std::vector<T>& GetList() { return emptied<std::vector<T>>(m_DefaultListSize); }
  template <class K, class V> static std::unordered_map<K, V>& GetDictionary() {
    return emptied<std::unordered_map<K, V>>(m_DefaultDictionarySize);
  }
  static std::string& GetStringBuilder() { return emptied<std::string>(256); }
  // The array isn't emptied: it has what was written into it last.
  template <class T> static std::array<T, m_DefaultArraySize>& GetArray() {
    return shared<std::array<T, m_DefaultArraySize>>();
  }
  static void Clear() { s_All.clear(); }  // frees all of them

 private:
  template <class Collection> static Collection& shared() {
    std::shared_ptr<void>& kept = s_All[typeid(Collection)];
    if (!kept) kept = std::make_shared<Collection>();
    return *static_cast<Collection*>(kept.get());
  }
  template <class Collection> static Collection& emptied(size_t capacity) {
    Collection& collection = shared<Collection>();
    collection.clear();
    collection.reserve(capacity);
    return collection;
  }
  static inline std::unordered_map<std::type_index, std::shared_ptr<void>> s_All;
};

}  // namespace Corvane::Core
