#pragma once
// Stands in for the game platforms on this machine: on each, the player is a user, identified by a random secret in a
// file of the data folder. With a copy of that file, another device signs in the same user. On a phone, the platforms'
// own programs take this place.

#include "framework/accounts/IdentityClient.h"

namespace Corvane::Core {

class SocialPlatform : public BaseModule {
 public:
  NEEDS(m_Service)
  virtual engine::Task<bool> authenticate(std::string providerId);  // signs the player in to the platform
  virtual engine::Task<std::optional<Credential>> credential(std::string providerId);
  void signOut(const std::string& providerId) { m_Users.erase(providerId); }
  std::string userId(const std::string& providerId) const;  // empty: nobody is signed in

  // ---- Achievements, by the names that the platform gave them
  virtual void completeAchievement(const std::string& id) { keepAchievement(id, "done"); }
  virtual void incrementAchievement(const std::string& id, int steps) {
    keepAchievement(id, std::to_string(std::atoi(achievement(id).c_str()) + steps));
  }
  std::string achievement(const std::string& id) const;  // "done", or the number of steps so far; empty: no steps

 private:
  void keepAchievement(const std::string& id, const std::string& state);
  engine::Ref<IdentityClient> m_Service;
  engine::SettingsFile m_Secrets{engine::Device::get().dataFolder + "/platforms"},
      m_Achievements{engine::Device::get().dataFolder + "/achievements"};
  std::map<std::string, std::string> m_Users;  // by platform
};

}  // namespace Corvane::Core
