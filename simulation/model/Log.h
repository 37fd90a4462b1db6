/*
 * Turns each kind of value into text through overloads of textOf, whose results formatted then
 * puts into a pattern.
 */
#pragma once
// Lines for the simulation's log: f.logInfo("#SPAWN# force spawn character for player {0}", player).

#include <string>

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "tools/names/Enum.h"

enum class LogLevel { Info, Error };

std::string textOf(int64_t value);
std::string textOf(Fixed value);
std::string textOf(Vec2 value);
std::string textOf(EntityRef value);
std::string textOf(PlayerRef value);
// Without an exact match, a call with an int32_t would be ambiguous between the wider integer and
// the other number types.
inline std::string textOf(int32_t value) { return textOf(int64_t(value)); }
inline std::string textOf(uint32_t value) { return textOf(int64_t(value)); }
inline std::string textOf(uint8_t value) { return textOf(int64_t(value)); }
inline std::string textOf(bool value) { return value ? "True" : "False"; }
inline std::string textOf(std::string_view value) { return std::string(value); }
// Takes just the enumerations whose member names are known, and prints the name instead of the
// number.
template <class E>
requires requires(E e) { memberNames(e); }
std::string textOf(E value) { return std::string(nameOf(value)); }

// {0}, {1}, ... stand for the values.
std::string formatted(std::string_view pattern, std::initializer_list<std::string> values);
