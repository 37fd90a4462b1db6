#pragma once
// Which rooms a player would enter, by their listed properties. The alternatives are tried in their order:
//
//   C0 = 'Yard' AND C4 = 5;C0 = 'Yard' AND C4 BETWEEN 4 AND 6

#include "framework/realtime/Properties.h"

class RoomFilter {
 public:
  explicit RoomFilter(std::string_view text);  // throws std::invalid_argument if the text is no filter; empty: any room

  using Properties = Corvane::Core::Properties;
  size_t alternatives() const { return m_Alternatives.size(); }
  bool accepts(size_t alternative, const Properties& properties) const;

 private:
  struct Term {
    std::string property;
    std::optional<std::string> text;  // none: a range of numbers
    int64_t from = 0, to = 0;
    bool accepts(const Properties& properties) const;
  };
  std::vector<std::vector<Term>> m_Alternatives;
};
