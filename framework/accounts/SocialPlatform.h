#pragma once
// The game platforms as this machine has them: on each, the person at this device is a user, whom a random secret in a
// file of the data folder proves. Copied into another device's folder, he is the same person there. On a phone, the
// platforms' own programs take this place.

#include "framework/accounts/IdentityClient.h"

namespace Corvane::Core {

class SocialPlatform : public BaseModule {
 public:
  void Construct(IdentityClient& service) { m_Service = service; }
  virtual engine::Task<bool> authenticate(std::string providerId);  // signs the person in
  virtual engine::Task<std::optional<Credential>> credential(std::string providerId);
  void signOut(const std::string& providerId) { m_Users.erase(providerId); }
  std::string userId(const std::string& providerId) const;  // empty: nobody is signed in

 private:
  engine::Ref<IdentityClient> m_Service;
  engine::Store m_Secrets{engine::Device::get().dataFolder + "/platforms"};
  std::map<std::string, std::string> m_Users;  // by platform
};

}  // namespace Corvane::Core
