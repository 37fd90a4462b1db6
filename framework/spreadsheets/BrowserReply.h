#pragma once
#include <memory>
#include <string>

namespace Corvane::Core {

// Waits on this machine for the browser that comes back from a sign-in: "/?state=...&code=...". Requests with another
// state are ignored.
class BrowserReply {
 public:
  BrowserReply(int port, std::string state);  // throws std::runtime_error, if the port is taken
  ~BrowserReply();
  bool hasCome();                                     // to be called in each frame: it also reads and answers
  const std::string& code() const { return m_Code; }  // empty: the person refused

 private:
  void read(const std::string& request);
  struct Door;
  std::unique_ptr<Door> m_Door;
  std::string m_State, m_Code;
  bool m_HasCome = false;
};

// Sent along with the sign-in, so that only a program that knows the verifier can use the code that comes back.
std::string challengeFor(const std::string& verifier);

}  // namespace Corvane::Core
