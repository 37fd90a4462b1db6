/*
 * Decides at the start whether the tables kept on the device or those of the build are used, then
 * takes in newer ones from the server. Init checks the kept container and queues the tables that
 * differ from the build's; loadSome works off this queue in small portions before the build's
 * tables. Update completes that loading, applies the received sheets and stores them with their
 * versions. m_Container records the versions in use, and its variant and timestamp go into the
 * server module's headers.
 */
#include "framework/tables/TablesModule.h"

#include <charconv>
#include <filesystem>
#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "framework/server/ReplyRecord.h"

namespace Corvane::Core {

COMPONENT(TablesModule)
JSON_RECORD(TablesModule::Container)

static void log(const std::string& text) { engine::logInfo("#Configs# " + text); }
static void logError(const std::string& text) { engine::logError("#Configs# " + text); }

static CipherBlock blockOf(const std::string& digits) {
  CipherBlock block{};
  for (size_t i = 0; i < block.size(); i++) {
    const char* byte = digits.data() + i * 2;
    // The length is checked first, so no digit is read past the end. from_chars stops at a
    // character that isn't hexadecimal: "1f" gives 31, while "1g" ends one place early and is
    // refused.
    bool isRead = digits.size() == block.size() * 2 && std::from_chars(byte, byte + 2, block[i], 16).ptr == byte + 2;
    if (!isRead) throw std::runtime_error("the keys of tables have 32 hexadecimal digits");
  }
  return block;
}

// The headers are functions, not fixed texts, because the container changes later: a failed load
// sets its timestamp to 0, and a download replaces it.
void TablesModule::Construct() {
  m_ServerModule->headers.push_back([this] { return TextMap::Entry("variant", m_Container.variant); });
  m_ServerModule->headers.push_back(
      [this] { return TextMap::Entry("timestamp", std::to_string(m_Container.timestamp)); });
}

// ---- The start

void TablesModule::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  auto list = engine::Content::find("Configurations/ConfigurationsData", ".json");
  m_Tables.emplace(list ? std::filesystem::path(*list).parent_path().string() : "Configurations");
  m_Cache.emplace(engine::Device::get().dataFolder + "/Configurations",
                  TableCache::Keys{blockOf(m_TableKey), blockOf(m_FileNameKey), blockOf(m_FileNameVector)});
  const ConfigurationsData& build = m_Tables->GetConfigurationsData();
  // Only tables whose kept version differs from the build's have to come from the cache. at()
  // finds each name, since LoadContainerData has checked them all. Inserting at the front while
  // loadSome takes from the back keeps the order of the list.
  if (LoadContainerData())
    for (const auto& table : build.configurationList)
      if (m_Container.configs.at(table.name) != table.timestamp) m_ToLoad.insert(m_ToLoad.begin(), table.name);
  // The flag must be set before either way of loading begins: FinishInitialization does nothing
  // without it, and the coroutine stops once it is cleared. The coroutine gets the module as a
  // parameter because captures would die with the temporary lambda.
  m_IsLoading = true;
  if (m_DisableAsyncInit) return FinishInitialization();
  (void)[](TablesModule & self)->engine::Task<> {
    while (self.m_IsLoading && self.loadSome()) co_await engine::nextFrame();
  }
  (*this);
}

// Whether the tables that are kept on the device can be used. If not, the build's tables are.
bool TablesModule::LoadContainerData() {
  m_Container = m_PersistenceModule->Load<Container>();
  const ConfigurationsData& data = m_Tables->GetConfigurationsData();
  const Container& build = data.includedConfigs;
  log("container timestamp: " + std::to_string(m_Container.timestamp) + " Environment: " + m_Container.environment +
      " Variant: " + m_Container.variant + " version " + m_Container.version);
  // Kept tables must be at least as new as the build's: with a build of 600, a kept timestamp of
  // 700 passes and 500 doesn't. A timestamp of 0 fails even if the build's is 0 too.
  bool isValid = m_Container.timestamp > 0 && m_Container.timestamp >= build.timestamp &&
                 m_Container.environment == environment() &&
                 m_Container.version == m_ServerModule->clientVersion->version;
  // A table that the kept container doesn't know, such as one new in this build, makes the whole
  // container invalid.
  for (size_t i = 0; isValid && i < data.configurationList.size(); i++) {
    const std::string& name = data.configurationList[i].name;
    isValid = m_Container.configs.contains(name);
    if (!isValid) logError("Sheet " + name + " missing in saved configuration");
  }
  std::string versions = "Saved version: " + std::to_string(m_Container.timestamp) + " ";
  if (isValid) {
    log("Loading configs from saved cache. " + versions + "Client version: " + std::to_string(build.timestamp));
    return true;
  }
  if (build.environment == environment()) {
    log("Saved configs are older than the included ones. " + versions +
        "Included client version: " + std::to_string(build.timestamp));
    // The build was made for this server, so its own timestamp stays and only newer tables need to
    // be sent.
    m_Container = build;
    return false;
  }
  // This has to be logged before the assignment below, which overwrites the saved environment.
  log("Environments mismatch, will load all configs. Included environment: " + build.environment +
      " Saved environment: " + m_Container.environment + " Server environment " + environment());
  m_Container = build;
  m_Container.environment = environment();
  m_Container.timestamp = 0;  // so that the server sends all tables
  return false;
}

// False when all tables are there.
bool TablesModule::loadSome() {
  constexpr int AT_ONCE = 3;
  for (int i = 0; i < AT_ONCE && !m_ToLoad.empty(); i++) {
    std::string next = std::move(m_ToLoad.back());
    m_ToLoad.pop_back();
    LoadConfiguration(next);
    m_FromCache += (m_FromCache.empty() ? "" : ",") + next;
    if (m_ToLoad.empty()) log("Loaded configs from cache: " + std::exchange(m_FromCache, ""));
  }
  // The build's tables get their turn only when the queue is empty. With 7 queued tables, the
  // calls load 3, 3 and 1, and the third also goes on to the build's.
  return !m_ToLoad.empty() || m_Tables->loadSome();
}

// TablesDownload calls this before it asks the server, so that a kept table that fails to load has
// already reset the timestamp. m_IsLoading stays as it is, and the build's tables can go on
// loading frame by frame.
void TablesModule::loadKept() {
  while (!m_ToLoad.empty()) loadSome();
}

void TablesModule::FinishInitialization() {
  // Clearing the flag also ends the coroutine of Init at its next turn. Later calls return here,
  // so Update may call this every time.
  if (!std::exchange(m_IsLoading, false)) return;
  while (loadSome()) {
  }
  log("Finishing loading configs");
}

// Loads a table from the file into which it was downloaded. If that fails, the table that came with the program is
// used, and the timestamp 0 makes the server send all tables again.
void TablesModule::LoadConfiguration(const std::string& sheetId) {
  std::optional<Sheet> sheet;
  try {
    sheet = m_Cache->Load(sheetId);
  } catch (...) {
    engine::logCaught("failed to load configuration " + sheetId);
  }
  // A missing file and a damaged one both leave `sheet` empty and end in the same fallback.
  if (sheet) m_Tables->UpdateConfiguration(sheetId, *sheet);
  else {
    m_Container.configs[sheetId] = m_Tables->GetConfigurationsData().includedConfigs.configs.at(sheetId);
    m_Container.timestamp = 0;
  }
}

// ---- News from the server

void TablesModule::Update(std::optional<std::vector<DatabaseSheet>> sheets,
                          const std::optional<DatabaseConfiguration>& configuration) {
  std::vector<DatabaseSheet> received = sheets ? std::move(*sheets) : std::vector<DatabaseSheet>();
  std::string list;
  for (const DatabaseSheet& sheet : received)
    if (!sheet.sheetId.empty())
      list += (list.empty() ? "" : ",") + sheet.sheetId + ": " + std::to_string(sheet.timestamp);
  engine::logInfo("#Server# Received sheets: " + (sheets ? list : "null"));
  // Loading must be complete before new sheets are applied; otherwise an older table still in the
  // queue would later replace a newer one.
  FinishInitialization();
  std::vector<DatabaseSheet> accepted;
  // apply also cleans the cells in place, so the accepted copy that goes to the cache has no
  // blanks left.
  for (DatabaseSheet& sheet : received)
    if (apply(sheet)) accepted.push_back(sheet);
  if (configuration) compareVersions(*configuration, received);
  // A single refused sheet holds back the common timestamp, while the accepted ones are still
  // stored. An empty list counts as complete, and the timestamp moves on.
  if (sheets && configuration) Save(*configuration, accepted, accepted.size() == received.size());
  else engine::logError("Cannot save configs if DatabaseConfiguration or List<DatabaseSheet> is null");
}

bool TablesModule::apply(DatabaseSheet& sheet) {
  if (sheet.sheetId.empty()) {
    engine::logError("Received null config");
    // A sheet without an id counts as accepted, so it doesn't hold back the timestamp; Save skips
    // it.
    return true;
  }
  for (auto& line : sheet.data)
    for (std::string& cell : line)
      if (cell == " ") cell.clear();  // the server writes an empty cell as a blank
  auto mistakes = m_Tables->UpdateConfiguration(sheet.sheetId, sheet.data);
  // Mistakes that don't refuse the table are tolerated.
  return std::none_of(mistakes.begin(), mistakes.end(), [](const CellMistake& mistake) { return mistake.refuses; });
}

void TablesModule::compareVersions(const DatabaseConfiguration& expected,
                                   const std::vector<DatabaseSheet>& received) const {
  for (const auto& [name, text] : expected.sheetVersions) {
    bool hasArrived = std::any_of(received.begin(), received.end(),
                                  [&name = name](const DatabaseSheet& sheet) { return sheet.sheetId == name; });
    auto own = m_Container.configs.find(name);
    // "7-suffix" becomes "7"; a text without a hyphen stays whole. A difference is only logged,
    // and sheets that have just arrived are left out, even refused ones.
    std::string version = text.substr(0, text.find('-'));
    if (!hasArrived && own != m_Container.configs.end() && std::to_string(own->second) != version)
      engine::logError("Config " + name + " has saved in local data or in build " + std::to_string(own->second) +
                       " but expected is " + version);
  }
}

// A table that can't be read or written keeps its old version number, so that the server sends it again.
void TablesModule::Save(const DatabaseConfiguration& configuration, const std::vector<DatabaseSheet>& sheets,
                        bool areAllSaved) {
  for (const DatabaseSheet& sheet : sheets) {
    if (sheet.sheetId.empty()) continue;
    // The version number changes only after the file is written, so it doesn't promise a table
    // that the cache lacks.
    if (m_Cache->Save(sheet.sheetId, sheet.data)) m_Container.configs[sheet.sheetId] = sheet.timestamp;
    else areAllSaved = false;
  }
  // The next start compares this with the program's version, and falls back to the build's tables
  // if they differ.
  m_Container.version = configuration.clientVersion;
  m_Container.variant = configuration.variant;
  if (areAllSaved) m_Container.timestamp = configuration.timestamp;
  m_Container.environment = environment();
  m_PersistenceModule->Save(m_Container);
}

}  // namespace Corvane::Core
