#pragma once
// The content that Android's store delivers beside the program, in a file of its own. Some versions of Android let the
// program read that file only after the player has allowed it, and the program finds it only after a restart.

#include "engine/core/Object.h"

namespace Corvane::Core {

// What an Android device says of itself. On other systems there is no AndroidDevice, and the content needs no check.
struct AndroidDevice {
  virtual ~AndroidDevice() = default;
  virtual int sdkLevel() const = 0;
  virtual std::string packageName() const = 0;
  virtual int versionCode() const = 0;
  virtual bool isStorageMounted() const = 0;
  virtual std::string storageFolder() const = 0;
  virtual std::string dataPath() const = 0;  // the file that the program reads its content from: .apk or .obb
  virtual bool mayReadStorage() const = 0;
  virtual void askToReadStorage() = 0;  // the system asks the player; the program is paused meanwhile
  virtual void restartMainActivity() = 0;

  static AndroidDevice* current;
};

class ObbChecker : public engine::Component {
 public:
  static bool isObbProperlyMounted() { return s_IsMounted; }  // false: the player hasn't allowed it yet
  static bool isMainObbInstalled();
  static std::string GetMainObbPath() { return GetObbPackagePath("main"); }  // empty: the storage can't be read now
  static std::string GetPatchObbPath() { return GetObbPackagePath("patch"); }
  static void Restart();

  void onCreated() override;
  void onAppPaused(bool isPaused) override;
  void quit();
  FIELDS(m_Notice)

 private:
  static std::string GetObbPackagePath(const std::string& prefix);
  static bool s_IsMounted;
  engine::Ref<engine::Object> m_Notice;  // tells the player that the game needs his permission
  bool m_RequestingPermission = false;
};

}  // namespace Corvane::Core
