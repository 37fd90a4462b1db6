#pragma once
// Reads a number at the beginning of a text, as std::from_chars does. The standard library of phones has that for whole
// numbers only.

#include <charconv>

std::from_chars_result readNumber(const char* from, const char* end, float& to);
std::from_chars_result readNumber(const char* from, const char* end, double& to);
template <class Whole> std::from_chars_result readNumber(const char* from, const char* end, Whole& to) {
  return std::from_chars(from, end, to);
}
