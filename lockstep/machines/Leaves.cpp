/*
 * Makes callable leaves out of the names and words of a graph. The maker stored under the name
 * fills a fresh leaf from the constants, and the readWords overload for each field's type decides
 * which words fit. Every failure on the way is thrown as a runtime_error that names the culprit.
 */
#include "lockstep/machines/Leaves.h"

#include <stdexcept>

bool LeafConstants::readWords(Words words, Fixed& value) { return words.size() == 1 && Fixed::parse(words[0], value); }

bool LeafConstants::readWords(Words words, bool& value) {
  value = true;
  return words.empty();
}

bool LeafConstants::readWords(Words words, int32_t& value) {
  Fixed number;
  if (!readWords(words, number)) return false;
  value = number.floor();
  // Refuses fractions instead of rounding them: 2.5 floors to 2, which differs from 2.5.
  return number == Fixed(value);
}

bool LeafConstants::readWords(Words words, uint32_t& value) {
  value = 0;
  for (const std::string_view& word : words) {
    int32_t bit;
    // The range check also keeps the shift below defined. The words 0 and 3 give 1 | 8 = 9, and a
    // repeated number changes nothing.
    if (!readWords(Words(&word, 1), bit) || bit < 0 || bit > 31) return false;
    value |= 1u << bit;
  }
  return !words.empty();
}

bool LeafConstants::readWords(Words words, std::string& value) {
  for (std::string_view word : words) value += (value.empty() ? "" : " ") + std::string(word);
  return !words.empty();
}

void LeafConstants::fail(std::string_view name) {
  throw std::runtime_error("'" + std::string(name) + "' has no value that it can have");
}

void LeafConstants::checkAllUsed() const {
  for (const Constant& constant : m_Given)
    if (!constant.isUsed) throw std::runtime_error("it takes no '" + std::string(constant.name) + "'");
}

template <class Makers>
static auto make(const Makers& makers, std::string_view name, LeafConstants& constants, const char* kind) {
  auto found = makers.find(name);
  if (found == makers.end()) throw std::runtime_error("there is no " + std::string(kind) + " " + std::string(name));
  auto leaf = found->second(constants);
  // Has to follow the maker, since reading the fields is what marks constants as used.
  constants.checkAllUsed();
  return leaf;
}

Action Leaves::action(std::string_view name, LeafConstants& constants) const {
  return make(m_Actions, name, constants, "action");
}
Decision Leaves::decision(std::string_view name, LeafConstants& constants) const {
  return make(m_Decisions, name, constants, "decision");
}
