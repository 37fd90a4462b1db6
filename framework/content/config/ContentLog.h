#pragma once
// Reports of what is wrong with tables, and with what is built from them. A reader that finds a mistake reports it here
// and goes on, so that one run names them all; whoever started the reader looks whether anything was reported, and
// decides what to do.

#include <functional>
#include <string>

namespace contentlog {
void error(const std::string& text);
void warning(const std::string& text);

// Gets the errors instead of the error output, as long as it lives.
class Listener {
 public:
  explicit Listener(std::function<void(const std::string&)> hear);
  ~Listener();
  Listener(const Listener&) = delete;
  Listener& operator=(const Listener&) = delete;

 private:
  std::function<void(const std::string&)> m_Before;
};
}  // namespace contentlog
