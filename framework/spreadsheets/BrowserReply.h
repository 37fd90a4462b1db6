#pragma once
#include <memory>
#include <string>

namespace Corvane::Core {

// Waits on this machine for the browser that comes back from a sign-in: "/?state=...&code=...". Whoever doesn't know
// the state isn't heard.
class BrowserReply {
 public:
  BrowserReply(int port, std::string state);  // throws std::runtime_error, if the port is taken
  ~BrowserReply();
  bool hasCome();                                     // to be asked again and again
  const std::string& code() const { return m_Code; }  // empty: the person refused

 private:
  void read(const std::string& request);
  struct Door;
  std::unique_ptr<Door> m_Door;
  std::string m_State, m_Code;
  bool m_HasCome = false;
};

// What goes along with the question, so that only whoever knows the verifier can use the answer.
std::string challengeFor(const std::string& verifier);

}  // namespace Corvane::Core
