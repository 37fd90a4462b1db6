/*
 * Keeps one guest id, which the constructor loads, signInAnonymously draws anew at each call and
 * signOut empties; keep() changes it in memory and in storage together.
 */
#include "game/flow/player/GuestIdentity.h"

#include <random>

#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

namespace {
struct GuestAccount {
  std::string id;
  FIELDS(id)
};
}  // namespace
JSON_RECORD(GuestAccount)

GuestIdentity::GuestIdentity(PersistenceModule& persistence) : m_PersistenceModule(persistence) {
  m_User.id = persistence.Load<GuestAccount>().id;
}

void GuestIdentity::keep(const std::string& id) {
  m_User.id = id;
  m_PersistenceModule->Save(GuestAccount{id});
}

engine::Task<> GuestIdentity::signInAnonymously() {
  std::random_device random;
  // Four numbers of eight padded hex digits, and the closing zero.
  char id[33];
  std::snprintf(id, sizeof id, "%08x%08x%08x%08x", random(), random(), random(), random());
  keep(id);
  co_return;
}

engine::Task<> GuestIdentity::refuse() {
  throw IdentityError(0, "a guest of this device has no other accounts");
  // Makes this a coroutine, so the error reaches whoever awaits the task.
  co_return;
}

}  // namespace Corvane::Core
