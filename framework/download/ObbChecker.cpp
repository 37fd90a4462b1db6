#include "framework/download/ObbChecker.h"

#include <filesystem>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Operation.h"

namespace Corvane::Core {

COMPONENT(ObbChecker)
OPERATION(ObbChecker, quit)

AndroidDevice* AndroidDevice::current = nullptr;
bool ObbChecker::s_IsMounted = true;

std::string ObbChecker::GetObbPackagePath(const std::string& prefix) {
  const AndroidDevice* device = AndroidDevice::current;
  if (!device || !device->isStorageMounted()) return "";
  const std::string package = device->packageName();
  return device->storageFolder() + "/Android/obb/" + package + "/" + prefix + "." +
         std::to_string(device->versionCode()) + "." + package + ".obb";
}

bool ObbChecker::isMainObbInstalled() { return !AndroidDevice::current || std::filesystem::exists(GetMainObbPath()); }

void ObbChecker::Restart() {
  engine::logWarning("Restarting main activity");
  if (AndroidDevice::current) AndroidDevice::current->restartMainActivity();
}

// On Android 6 and 7, when the program doesn't get its content from the store's .obb file yet: restarts the program if
// it may read the file, otherwise asks the player for permission.
void ObbChecker::onCreated() {
  AndroidDevice* device = AndroidDevice::current;
  s_IsMounted = true;
  if (!device || device->dataPath().find(".obb") != std::string::npos || !isMainObbInstalled()) return;
  if (device->sdkLevel() != 23 && device->sdkLevel() != 24) return;
  if (device->mayReadStorage()) return Restart();
  s_IsMounted = false;
  m_RequestingPermission = true;
  device->askToReadStorage();
}

// Called when the player comes back to the game, from the system's question or from the settings of his device.
void ObbChecker::onAppPaused(bool isPaused) {
  if (isPaused || !m_RequestingPermission) return;
  s_IsMounted = AndroidDevice::current->mayReadStorage();
  engine::logWarning(s_IsMounted ? "Permissions GRANTED" : "Permissions not granted");
  if (m_Notice) m_Notice->setActive(!s_IsMounted);
  if (s_IsMounted) Restart();
}

void ObbChecker::quit() { engine::Engine::current().quit(); }

}  // namespace Corvane::Core
