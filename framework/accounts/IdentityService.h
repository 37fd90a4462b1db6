#pragma once
// The identity service: it knows who a player is, on whichever device he plays. Functions that fail throw an
// IdentityError.

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/core/Task.h"

namespace Corvane::Core {

struct IdentityError : std::runtime_error {
  IdentityError(int code, const std::string& text) : std::runtime_error(text), code(code) {}
  static constexpr int UNKNOWN_USER = 14;
  int code;
};

// A proof of who the player is, from a game platform for example. Its code works once.
struct Credential {
  std::string providerId, code;
};

struct IdentityUser {
  struct Record {
    std::string providerId, userId, displayName;
  };
  std::string id, providerId, displayName;
  std::vector<Record> records;  // a guest has none, or only one with the providerId "firebase"
};

// One account on this device. Its user stays signed in when the game is started again.
class IdentityInstance : public engine::Referable {
 public:
  virtual const IdentityUser* user() const = 0;  // null: nobody is signed in
  virtual engine::Task<> signInAnonymously() = 0;
  // If this fails, the user who was signed in before stays. It also fails if the credential belongs to anybody but the
  // expected user (empty: anybody will do).
  virtual engine::Task<> signIn(Credential credential, std::string expectedUser) = 0;
  virtual void signOut() = 0;
  virtual engine::Task<> reload() = 0;
  virtual engine::Task<> link(Credential credential) = 0;
  virtual engine::Task<> unlink(std::string providerId) = 0;
  virtual engine::Task<> updateProfile(std::string displayName, std::optional<std::string> photo) = 0;
  virtual engine::Task<std::string> idToken() = 0;
};

class IdentityService {
 public:
  virtual ~IdentityService() = default;
  virtual engine::Task<> check() = 0;                             // throws, if it can't be used now
  virtual IdentityInstance& instance(std::string_view name) = 0;  // empty: the primary account
};

}  // namespace Corvane::Core
