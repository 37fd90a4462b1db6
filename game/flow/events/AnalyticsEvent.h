#pragma once
// What is counted to learn how players get on: a name, and numbers and words with it.

#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace QV::Events {

struct AnalyticsEvent {
  std::string name;
  std::vector<std::pair<std::string, std::variant<int, double, std::string>>> parameters;
};

struct FirstNameSelected {};  // a new player said what he is called

}  // namespace QV::Events
