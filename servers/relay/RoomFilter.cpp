/*
 * Parses a room filter into alternatives parted by ';', each a list of terms joined by AND, and
 * tests properties against one alternative at a time. The constructor drives Reader, which eats
 * the text from the front and throws at the first thing it can't read.
 */
#include "servers/relay/RoomFilter.h"

#include <charconv>
#include <stdexcept>

namespace {
struct Reader {
  std::string_view rest;

  void skipBlanks() { rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size())); }
  bool take(std::string_view word) {
    skipBlanks();
    if (!rest.starts_with(word)) return false;
    rest.remove_prefix(word.size());
    return true;
  }
  void need(std::string_view word) {
    if (!take(word)) fail();
  }
  [[noreturn]] void fail() const {
    throw std::invalid_argument("a filter that can't be read at: " + std::string(rest));
  }

  // Ends at a blank, '=' or a quote, so C0='Yard' needs no blanks. An empty name fails, which also
  // refuses a ';' or AND with nothing behind it.
  std::string name() {
    skipBlanks();
    size_t length = std::min(rest.find_first_of(" ='"), rest.size());
    if (length == 0) fail();
    std::string name(rest.substr(0, length));
    rest.remove_prefix(length);
    return name;
  }
  int64_t number() {
    skipBlanks();
    int64_t number = 0;
    auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    // A number that doesn't fit into 64 bits fails too.
    if (error != std::errc()) fail();
    rest.remove_prefix(size_t(end - rest.data()));
    return number;
  }
  std::string text() {  // the opening quote is read already; within the text, '' stands for a quote
    std::string text;
    while (true) {
      size_t quote = rest.find('\'');
      if (quote == rest.npos) fail();
      text += rest.substr(0, quote);
      rest.remove_prefix(quote + 1);
      if (!rest.starts_with('\'')) return text;
      text += '\'';
      rest.remove_prefix(1);
    }
  }
};

std::optional<int64_t> numberOf(const Corvane::Core::PropertyValue& value) {
  if (auto* number = std::get_if<int32_t>(&value)) return *number;
  if (auto* number = std::get_if<int64_t>(&value)) return *number;
  if (auto* number = std::get_if<uint8_t>(&value)) return *number;
  return std::nullopt;
}
}  // namespace

RoomFilter::RoomFilter(std::string_view text) {
  Reader reader{text};
  reader.skipBlanks();
  if (reader.rest.empty()) {
    // One alternative without terms: all_of over nothing is true, so it accepts any properties.
    m_Alternatives.resize(1);
    return;
  }
  do {
    auto& terms = m_Alternatives.emplace_back();
    do {
      Term& term = terms.emplace_back();
      term.property = reader.name();
      if (reader.take("BETWEEN")) {
        term.from = reader.number();
        reader.need("AND");
        term.to = reader.number();
        // Goes to the loop's condition, not past it. In "C4 BETWEEN 4 AND 6 AND C0 = 1", the first
        // AND belongs to the range and the second one begins a new term.
        continue;
      }
      reader.need("=");
      if (reader.take("'")) term.text = reader.text();
      else term.from = term.to = reader.number();
    } while (reader.take("AND"));
  } while (reader.take(";"));
  reader.skipBlanks();
  if (!reader.rest.empty()) reader.fail();
}

bool RoomFilter::Term::accepts(const Properties& properties) const {
  auto found = properties.find(property);
  if (found == properties.end()) return false;
  // The kinds must agree as well: the number 5 is not the text '5'.
  if (text) return found->second == Corvane::Core::PropertyValue(*text);
  std::optional<int64_t> number = numberOf(found->second);
  return number && *number >= from && *number <= to;
}

// The caller keeps alternative below alternatives().
bool RoomFilter::accepts(size_t alternative, const Properties& properties) const {
  const auto& terms = m_Alternatives[alternative];
  return std::all_of(terms.begin(), terms.end(), [&](const Term& term) { return term.accepts(properties); });
}
