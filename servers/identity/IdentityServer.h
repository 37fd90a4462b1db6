#pragma once
// Knows who a player is, whichever device he plays on. A device signs in as a guest, or with the code of a game
// platform that knows the player. It gets a session, which it sends with all other requests: {"session": "..."}. Game
// servers get an ID token, which proves who the user is.
//
// It also stands in for those platforms: a device that sends the secret of a platform's user gets a code for him.

#include <nlohmann/json_fwd.hpp>
#include <string>

#include "servers/database/Database.h"

class IdentityServer {
 public:
  explicit IdentityServer(Database& database);
  // A JSON object with what was asked for; after a failure, with "error" (a number) and "message". Times are in
  // seconds.
  std::string answer(const std::string& operation, const std::string& body, int64_t now);
  std::string userWithToken(const std::string& idToken, int64_t now);  // empty: no user has this token

 private:
  using json = nlohmann::json;
  struct Asked;
  struct Operation;
  static const Operation OPERATIONS[];
  json signUp(const Asked&);
  json signIn(const Asked& asked);
  json signOut(const Asked& asked);
  json reload(const Asked& asked);
  json link(const Asked& asked);
  json unlink(const Asked& asked);
  json update(const Asked& asked);
  json token(const Asked& asked);
  json platform(const Asked& asked);

  std::string newUser();
  json newSession(const std::string& user);
  json record(const std::string& user);
  std::string userOf(const Asked& asked);  // the user whose session it is
  struct PlatformUser {
    std::string provider, id, name;
  };
  PlatformUser platformUserOf(const Asked& asked);  // reads the sign-in code in `asked`, which then expires
  void addLink(const std::string& user, const PlatformUser& platformUser);
  std::string linkedTo(const PlatformUser& platformUser);  // empty: he is linked to no user

  Database& m_Database;
};
