#pragma once
// Keeps the tables up to date. They are those of the build until the server sends newer ones; these are also kept on
// the device, so that the next run begins with them.
//
// The first run after an update of the program, or with another server, starts from the build's tables again.

#include "framework/content/ConfigurationsModule.h"
#include "framework/server/ServerModule.h"
#include "framework/tables/Sheets.h"
#include "framework/tables/TableCache.h"

namespace Corvane::Core {

class TablesModule : public BaseModule {
 public:
  using Container = ConfigurationsData::ConfigurationsContainer;
  NEEDS(m_ServerModule, m_PersistenceModule)
  void Construct();  // tells the server which tables there are
  void Init(ModuleManager& moduleManager) override;

  ConfigurationsModule& tables() { return *m_Tables; }
  void FinishInitialization();  // loads all tables at once; without this call, a few are loaded in each frame
  void loadKept();              // loads only those tables that earlier runs have downloaded, not the build's tables

  // Takes what the server sent; nullopt: it sent none.
  void Update(std::optional<std::vector<DatabaseSheet>> sheets,
              const std::optional<DatabaseConfiguration>& configuration);

  const Container& loaded() const { return m_Container; }  // variant and version of the present tables
  std::string guiText() const { return m_Container.variant + ":" + std::to_string(m_Container.timestamp); }

  FIELDS(m_TableKey, m_FileNameKey, m_FileNameVector, m_DisableAsyncInit)

 private:
  bool LoadContainerData();
  bool loadSome();
  void LoadConfiguration(const std::string& sheetId);
  bool apply(DatabaseSheet& sheet);  // false: the table refused it
  void compareVersions(const DatabaseConfiguration& expected, const std::vector<DatabaseSheet>& received) const;
  void Save(const DatabaseConfiguration& configuration, const std::vector<DatabaseSheet>& sheets, bool areAllSaved);
  const std::string& environment() const { return m_ServerModule->enviroment->object().name(); }

  // 32 hexadecimal digits each. If they change, the stored tables can't be found or read any more.
  std::string m_TableKey, m_FileNameKey, m_FileNameVector;
  bool m_DisableAsyncInit = false;

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<PersistenceModule> m_PersistenceModule;
  std::optional<ConfigurationsModule> m_Tables;
  std::optional<TableCache> m_Cache;
  Container m_Container;
  std::vector<std::string> m_ToLoad;  // tables to load from the cache; the next one is at the back
  std::string m_FromCache;            // names of those that were loaded, for the log
  bool m_IsLoading = false;
};

}  // namespace Corvane::Core
