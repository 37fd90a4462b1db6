/*
 * Signs players in to platforms by exchanging a secret, kept per platform, for a user and a
 * credential from the identity service. authenticate repeats credential until one attempt brings a
 * proof, and credential notes the user in m_Users, where userId looks it up. Secrets and
 * achievements are saved to files but users are not, so after a restart userId stays empty until
 * credential succeeds again.
 */
#include "framework/accounts/SocialPlatform.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/basics/Cipher.h"

namespace Corvane::Core {

COMPONENT(SocialPlatform)

std::string SocialPlatform::userId(const std::string& providerId) const {
  auto found = m_Users.find(providerId);
  return found == m_Users.end() ? "" : found->second;
}

std::string SocialPlatform::achievement(const std::string& id) const { return m_Achievements.get(id).value_or(""); }
void SocialPlatform::keepAchievement(const std::string& id, const std::string& state) {
  m_Achievements.set(id, state);
  m_Achievements.save();
}

// Tries three times, as a phone's platform does: one lost request shouldn't fail a login.
engine::Task<bool> SocialPlatform::authenticate(std::string providerId) {
  for (int attempt = 0; attempt < 3; attempt++) {
    if (attempt > 0) co_await engine::unscaledSeconds(0.5);
    const std::optional<Credential> proof = co_await credential(providerId);
    if (proof) co_return true;
  }
  co_return false;
}

engine::Task<std::optional<Credential>> SocialPlatform::credential(std::string providerId) {
  if (!m_Secrets.has(providerId)) {
    // Saved before the request, so that a retry or a later start presents the same secret.
    m_Secrets.set(providerId, randomText());
    m_Secrets.save();
  }
  try {
    std::string secret = *m_Secrets.get(providerId);
    auto [user, credential] = co_await m_Service->platformUser(providerId, secret, "");
    m_Users[providerId] = user;
    co_return credential;
  } catch (...) {
    // An error ends here as nullopt, which authenticate takes as the cue for its next attempt.
    engine::logCaught("signing in to " + providerId);
  }
  co_return std::nullopt;
}

}  // namespace Corvane::Core
