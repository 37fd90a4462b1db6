#pragma once
// Keeps records on the device, each under the name of its class:
//
//   auto settings = m_Persistence->Load<PlayerSettings>();  // a new one, if there is none yet
//   settings.music = false;
//   m_Persistence->Save(settings);                          // on the disk when this returns
//
// The classes of records need JSON_RECORD (Json.h).

#include "engine/core/ClassName.h"
#include "engine/core/SettingsFile.h"
#include "framework/content/config/Json.h"
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

// Something that stores records.
struct ISerializationProvider {
  virtual ~ISerializationProvider() = default;
  virtual void saveText(std::string_view name, const std::string& json) = 0;

  template <class T> void Save(const T& record) { Save(nameOf<T>(), record); }
  template <class T> void Save(std::string_view name, const T& record) { saveText(name, jsonText(record)); }
  template <class T> static std::string nameOf() { return engine::shortName(engine::className(typeid(T))); }
};

class PersistenceModule : public BaseModule, public ISerializationProvider {
 public:
  void saveText(std::string_view name, const std::string& json) override;
  virtual std::optional<std::string> Load(std::string_view name);  // the record as JSON text

  template <class T> T Load(std::string_view name = nameOf<T>()) {
    T record{};
    read(name, [&](const std::string& text) { readJsonText(text, record); });
    return record;
  }
  // Overwrites the fields that the stored text has, and leaves the others as they are.
  template <class T> void loadInto(T& record) {
    read(nameOf<T>(), [&](const std::string& text) { readJsonText(text, record); });
  }
  void ClearAllData();  // also what other code has saved in the same file

 protected:
  engine::SettingsFile& settings() { return m_Core->settings; }

 private:
  void read(std::string_view name, const std::function<void(const std::string&)>& use);
};

// Like PersistenceModule, but the records are encrypted, so that nobody reads or edits them outside the game
// (SecurePlayerPrefs.h).
class PersistenceModuleObfuscated : public PersistenceModule {
 public:
  void saveText(std::string_view name, const std::string& json) override;
  std::optional<std::string> Load(std::string_view name) override;
  using PersistenceModule::Load;
};

}  // namespace Corvane::Core
