#pragma once
// The leaves of behaviour graphs: the game's actions and decisions, found by their names. Each leaf is a struct whose
// fields are the constants that a graph may set:
//
//   struct MoveToPosAction {
//     Fixed speed = 1;
//     FIELDS(speed)
//     void Update(Frame& f, EntityRef entity) const;
//   };
//   struct StartFollowing {
//     bool Decide(Frame& f, EntityRef entity) const;
//   };
//   leaves.add<MoveToPosAction>("MoveToPosAction");
//
// Leaves have no state of their own: whatever they remember lies in the frame.

#include <functional>
#include <map>
#include <span>
#include <vector>

#include "lockstep/state/Record.h"
#include "tools/names/Enum.h"

class FrameBase;

using Action = std::function<void(FrameBase&, EntityRef)>;
using Decision = std::function<bool(FrameBase&, EntityRef)>;

// The constants that a graph gives to a leaf: each is a name and the words behind it.
class LeafConstants {
 public:
  void add(std::string_view name) { m_Given.push_back({name, {}, false}); }
  void addWord(std::string_view word) { m_Given.back().words.push_back(word); }
  bool empty() const { return m_Given.empty(); }

  // Doesn't change `value` if the graph doesn't give this constant. Throws if the constant's words can't be read.
  template <class T> void read(std::string_view name, T& value) {
    for (Constant& constant : m_Given) {
      if (constant.name != name) continue;
      constant.isUsed = true;
      if (!readWords(constant.words, value)) fail(name);
    }
  }
  void checkAllUsed() const;

 private:
  struct Constant {
    std::string_view name;
    std::vector<std::string_view> words;
    bool isUsed;
  };
  using Words = std::span<const std::string_view>;
  static bool readWords(Words words, Fixed& value);
  static bool readWords(Words words, bool& value);  // the constant's name alone, without words, means true
  static bool readWords(Words words, int32_t& value);
  static bool readWords(Words words, uint32_t& value);  // the words are the numbers of the bits to set
  static bool readWords(Words words, std::string& value);
  template <class E>
  requires std::is_enum_v<E>
  static bool readWords(Words words, E& value) {
    auto member = words.size() == 1 ? named<E>(words[0]) : std::nullopt;
    value = member.value_or(value);
    return member.has_value();
  }
  [[noreturn]] static void fail(std::string_view name);

  std::vector<Constant> m_Given;
};

class Leaves {
 public:
  template <class Leaf> void add(std::string_view name) {
    if constexpr (requires { &Leaf::Update; })
      m_Actions[std::string(name)] = [](LeafConstants& constants) -> Action {
        return called<&Leaf::Update>(&Leaf::Update, made<Leaf>(constants));
      };
    else
      m_Decisions[std::string(name)] = [](LeafConstants& constants) -> Decision {
        return called<&Leaf::Decide>(&Leaf::Decide, made<Leaf>(constants));
      };
  }

  // Both throw when there is no leaf of that name, or when the graph gives a constant that the leaf doesn't have.
  Action action(std::string_view name, LeafConstants& constants) const;
  Decision decision(std::string_view name, LeafConstants& constants) const;

 private:
  template <class Leaf> static Leaf made(LeafConstants& constants) {
    Leaf leaf{};
    if constexpr (Record<Leaf>)
      leaf.withFields([&](auto&... fields) {
        auto names = record::names<sizeof...(fields)>(Leaf::FIELD_NAMES);
        size_t i = 0;
        (constants.read(names[i++], fields), ...);
      });
    return leaf;
  }
  // The method is a template argument so that the compiler knows it and calls it directly.
  template <auto CALL, class Leaf, class GameFrame, class Result>
  static auto called(Result (Leaf::*)(GameFrame&, EntityRef) const, Leaf leaf) {
    return [leaf](FrameBase& f, EntityRef entity) { return (leaf.*CALL)(static_cast<GameFrame&>(f), entity); };
  }

  template <class Made> using Makers = std::map<std::string, Made (*)(LeafConstants&), std::less<>>;
  Makers<Action> m_Actions;
  Makers<Decision> m_Decisions;
};
