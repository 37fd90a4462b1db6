#pragma once
// For tests: collects what is logged while it lives, and keeps it from the terminal.

#include "engine/core/Log.h"

struct HeardLog {
  std::vector<std::string> lines;     // everything that was logged
  std::vector<std::string> problems;  // warnings and errors alone

  HeardLog() { engine::printLog(false); }
  ~HeardLog() {
    engine::removeLogListener(m_Listener);
    engine::printLog(true);
  }
  bool has(std::string_view text) const {
    return std::any_of(lines.begin(), lines.end(), [&](auto& line) { return line.find(text) != line.npos; });
  }

 private:
  int m_Listener = engine::addLogListener([this](std::string_view text, std::string_view, engine::LogLevel level) {
    lines.emplace_back(text);
    if (level != engine::LogLevel::Log) problems.emplace_back(text);
  });
};
