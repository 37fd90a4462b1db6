#pragma once
// How a player gets a session with the game server. The identity service's token proves who he is.

#include "framework/server/ServerAction.h"

namespace Corvane::Core {

struct LoginServerResult : DatabaseResultObject {
  std::string token;  // of the session; all other requests carry it
  REPLY(DatabaseResultObject, token)
};
class LoginServerAction : public ServerActionOf<LoginServerResult> {
 public:
  explicit LoginServerAction(const std::string& firebaseToken) : ServerActionOf("login") {
    postData.set("firebaseToken", firebaseToken);
  }
  bool sendBuffer() const override { return false; }

 protected:
  void OnSuccess() override { logResult(); }
};

struct RegisterOrLoginServerResult : LoginServerResult {
  std::string hashedId;
  REPLY(LoginServerResult, hashedId)
};
// For the first login on a device, and the first login of each new account.
class RegisterOrLoginServerAction : public ServerActionOf<RegisterOrLoginServerResult> {
 public:
  // The password is the same for all players, and a setting of the client.
  RegisterOrLoginServerAction(const std::string& password, const std::string& firebaseToken,
                              const std::string& registerLanguage);
  bool sendBuffer() const override { return false; }

 protected:
  void OnSuccess() override { logResult(); }
};

void addDeviceFields(TextMap& form);  // the device's time zone, language and make
std::string deviceLocale();           // such as "en-US"

}  // namespace Corvane::Core
