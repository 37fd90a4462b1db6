/*
 * Moves records, as JSON text, to and from the core's settings file, and saves the file after each
 * change. The encrypted store replaces only saveText() and Load(); read(), which calls the virtual
 * Load(), thus serves both.
 */
#include "framework/modules/PersistenceModule.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/modules/SecurePlayerPrefs.h"

namespace Corvane::Core {

COMPONENT(PersistenceModule)
COMPONENT(PersistenceModuleObfuscated)

void PersistenceModule::saveText(std::string_view name, const std::string& json) {
  settings().set(name, json);
  settings().save();
}

std::optional<std::string> PersistenceModule::Load(std::string_view name) { return settings().get(name); }

// Ignores a damaged record, and logs it: otherwise the game could never start again.
void PersistenceModule::read(std::string_view name, const std::function<void(const std::string&)>& use) {
  // A record that was never stored, or is stored as empty text, ends here: `use` isn't called, and
  // the caller's record keeps its values without an entry in the log.
  std::string text = Load(name).value_or("");
  if (text.empty()) return;
  try {
    use(text);
  } catch (...) {
    engine::logCaught("the stored " + std::string(name) + " is damaged; a new one is used");
  }
}

void PersistenceModule::ClearAllData() {
  settings().clear();
  settings().save();
}

void PersistenceModuleObfuscated::saveText(std::string_view name, const std::string& json) {
  SecurePlayerPrefs prefs(settings());
  prefs.SetString(name, json);
  prefs.Save();
}

std::optional<std::string> PersistenceModuleObfuscated::Load(std::string_view name) {
  return SecurePlayerPrefs(settings()).GetString(name);
}

}  // namespace Corvane::Core
