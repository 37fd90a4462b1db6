/*
 * Sends errors to the newest Listener, else to stderr, where warnings always go; each Listener
 * restores its predecessor, so they must end in reverse order.
 */
#include "framework/content/config/ContentLog.h"

namespace contentlog {
static std::function<void(const std::string&)> s_Hear;

void error(const std::string& text) {
  if (s_Hear) return s_Hear(text);
  std::fprintf(stderr, "%s\n", text.c_str());
}
void warning(const std::string& text) { std::fprintf(stderr, "%s\n", text.c_str()); }

Listener::Listener(std::function<void(const std::string&)> hear) : m_Before(std::exchange(s_Hear, std::move(hear))) {}
Listener::~Listener() { s_Hear = std::move(m_Before); }
}  // namespace contentlog
