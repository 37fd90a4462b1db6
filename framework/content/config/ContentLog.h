#pragma once
// Reports of mistakes in tables, and in what is built from them. A reader that finds a mistake reports it here and goes
// on, so that one run finds all mistakes. The caller of the reader then checks whether anything was reported, and
// decides what to do.

#include <functional>
#include <string>

namespace contentlog {
void error(const std::string& text);
void warning(const std::string& text);

// While a Listener exists, it receives the errors, and they aren't written to the error output.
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
