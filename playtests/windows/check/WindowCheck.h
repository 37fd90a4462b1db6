#pragma once
// Opens the game's windows (screens and dialogs) one at a time, with a server of its own. Each warning or error in the
// log counts as a mistake.

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/window/Window.h"
#include "framework/gui/GUIWindow.h"

class GameServer;
namespace engine {
struct ProgramOptions;
}

class WindowCheck {
 protected:
  // The game draws its frames only if `isSeen`: screenshots need them.
  WindowCheck(const engine::ProgramOptions& options, double daysAhead, bool isSeen = false);
  ~WindowCheck();
  int end();  // the program's exit code: 1 after any mistake

  void wait(double seconds);
  void waitForServer();
  void complain(const std::string& what);

  Corvane::Core::GUIWindow* openAlone(const std::string& name);

  engine::Engine m_Engine;
  std::unique_ptr<GameServer> m_Server;
  std::string m_Name;        // the window's name
  bool m_IsFailing = false;  // the server fails on purpose: then the log may complain
  int m_Mistakes = 0;

 private:
  void enter();

  std::optional<engine::Window> m_Window;
  int m_Listener = 0;
  std::set<std::string> m_Seen;
  std::vector<std::pair<double, std::string>> m_Openings;  // how many seconds each window took, and its name
};
