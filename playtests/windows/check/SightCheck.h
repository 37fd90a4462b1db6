#pragma once
// Looks at all windows. Each opens twice, since only the second time shows what a window forgets to fill anew.

#include "playtests/windows/check/WindowCheck.h"

namespace engine {
class Label;
}

class SightCheck : WindowCheck {
 public:
  // `pictures` is the folder for a screenshot of each window; empty: none are taken.
  SightCheck(const engine::ProgramOptions& options, double daysAhead, std::string pictures);
  int run();

 private:
  void openTwice(const std::string& name);
  void look(Corvane::Core::GUIWindow& window);

  const std::string m_Pictures;
  // The labels that had a text when the window first opened. Lists reuse labels for other rows, so each label is kept
  // with its row's position (0 outside lists).
  std::set<std::pair<const engine::Label*, float>> m_Filled;
};
