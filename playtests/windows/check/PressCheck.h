#pragma once
// Presses every button while the server refuses, is slow, or says nothing. After each press the window must work again,
// and each button must do something at least once.

#include <atomic>
#include <map>

#include "playtests/windows/check/WindowCheck.h"
#include "servers/gameserver/GameServer.h"

namespace Corvane::Core {
class ServerError;
}
namespace engine {
class Button;
}

class PressCheck : WindowCheck {
 public:
  PressCheck(const engine::ProgramOptions& options, double daysAhead);
  int run();

 private:
  void pressAll(const std::string& name, const std::string& how, const Fault& fault);
  void pressWhile(Corvane::Core::GUIWindow& window, engine::Button& button, const std::string& how, const Fault& fault);
  bool press(engine::Button& button, const Fault& fault);
  std::string deedOf(const engine::Button& button) const;

  void answer(const Corvane::Core::ServerError& error);
  void waitForSession();
  void waitForStore();

  std::set<std::string> m_Useful;                // deedOf() of buttons whose press had an effect
  std::map<std::string, std::string> m_Useless;  // deedOf() of buttons whose press had no effect, and the complaint
  bool m_WasRefused = false;
  bool m_IsLoggingIn = false;
  int m_Presses = 0;
  std::atomic<int> m_Calls = 0;  // requests to the server, counted on the server's thread, and calls to the device
};
