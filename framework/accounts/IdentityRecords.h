#pragma once
#include "framework/accounts/IdentityService.h"
#include "tools/names/Fields.h"

namespace Corvane::Core {

// What the identity service is asked, and what it answers; each operation uses some of the fields.
struct IdentityQuestion {
  std::string session, providerId, code, secret, name, displayName, photo;
  FIELDS(session, providerId, code, secret, name, displayName, photo)
};
struct IdentityReply {
  int error = 0;
  std::string message, session, token, userId, code;
  std::optional<IdentityUser> user;
  FIELDS(error, message, session, token, userId, code, user)
};

// What the device stores of a signed-in user.
struct SignedInUser {
  std::string session;  // lets this device act for the user
  IdentityUser user;
  FIELDS(session, user)
};

}  // namespace Corvane::Core
