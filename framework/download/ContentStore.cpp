#include "framework/download/ContentStore.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/accounts/GDPRModule.h"
#include "framework/basics/Cipher.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"

namespace Corvane::Core {
namespace fs = std::filesystem;

ContentStore::ContentStore(ServerEnviroment& enviroment, ClientVersion& version, IGDPRModule* consent)
    : m_Enviroment(enviroment),
      m_Version(version),
      m_Consent(consent),
      m_Folder(engine::Device::get().dataFolder + "/content") {
  std::error_code full;  // ignored: if the disk is full, the player is told when content is downloaded
  fs::create_directories(m_Folder, full);
  fs::create_directories(m_Folder + ".part", full);
  engine::Content::addFolder(m_Folder);
}

HttpRequest ContentStore::requestFor(const std::string& file) const {
  HttpRequest request{.url = m_Version->contentRemoteUrl};
  if (request.url.empty()) {  // the files are then on the game server, which has its own certificate
    request.url = m_Enviroment->url + "/files";
    request.certificate = m_Enviroment->certificateText();
  }
  for (const fs::path& part : fs::path(file)) request.url += "/" + urlEncoded(part.string());
  return request;
}

static std::vector<LaterFile> formerCatalogue(const std::string& file) {
  try {
    return catalogueFrom(engine::Content::read(file).value_or(""));
  } catch (const std::runtime_error&) {  // the list isn't there yet, or is damaged
    return {};
  }
}

bool ContentStore::isCurrent() const { return engine::Time::unscaledNow() < m_CurrentUntil; }

engine::Task<> ContentStore::learnCatalogue() {
  if (isCurrent()) co_return;
  if (m_Consent) co_await m_Consent->WaitForConsent();
  // The first request may come before the server's address is known.
  const double late = engine::Time::unscaledNow() + 1;
  co_await engine::until([&] { return !m_Enviroment->url.empty() || engine::Time::unscaledNow() > late; });
  const std::string kept = m_Folder + ".part/catalogue.json";
  constexpr double HOLDS_FOR = 60;                   // seconds
  const int attempts = m_Catalogue.empty() ? 3 : 1;  // a device with an older list needn't wait as long
  for (int attempt = 1; !isCurrent() && attempt <= attempts; attempt++) {
    if (attempt > 1) co_await engine::unscaledSeconds(1);
    try {
      HttpRequest request = requestFor("catalogue.json");
      request.timeOut = 5;
      HttpReply reply = co_await httpGet(std::move(request));
      if (reply.status != 200) throw std::runtime_error("HTTP " + std::to_string(reply.status));
      m_Catalogue = catalogueFrom(reply.body);
      std::ofstream file(kept + ".new");
      file << reply.body;
      file.close();
      if (file) fs::rename(kept + ".new", kept);  // in one step, so the list is never half written
      m_CurrentUntil = engine::Time::unscaledNow() + HOLDS_FOR;
    } catch (const std::runtime_error& error) {
      engine::logInfo(std::string("The list of later content didn't come: ") + error.what());
      m_Catalogue = formerCatalogue(kept);
    }
  }
}

engine::Task<std::vector<LaterFile>> ContentStore::filesOf(std::vector<std::string> keys) {
  co_await learnCatalogue();
  std::vector<LaterFile> files;
  for (const LaterFile& file : m_Catalogue)
    if (std::any_of(keys.begin(), keys.end(), [&](const std::string& key) { return file.belongsTo(key); }))
      files.push_back(file);
  co_return files;
}

int64_t ContentStore::missing(const LaterFile& file) {
  auto [there, isNew] = m_There.emplace(file.file, "");
  if (isNew)
    if (const auto content = engine::Content::read(pathOf(file))) there->second = sha256(*content);
  if (there->second == file.sha256) return 0;
  std::error_code none;
  const auto part = fs::file_size(partOf(file), none);
  return std::max<int64_t>(1, file.size - (none ? 0 : int64_t(part)));
}

engine::Task<> ContentStore::fetch(LaterFile file) {
  co_await engine::until([&] { return !m_Coming.contains(file.sha256); });
  if (missing(file) == 0) co_return;
  struct Mark {  // removes the file from m_Coming when the task ends, however it ends
    std::set<std::string>& all;
    std::string sum;
    ~Mark() { all.erase(sum); }
  } mark{m_Coming, *m_Coming.insert(file.sha256).first};
  try {
    co_await fetchRest(file);
  } catch (...) {
    m_CurrentUntil = 0;  // the file may have changed or gone on the server, so its list is fetched anew
    throw;
  }
}

engine::Task<> ContentStore::fetchRest(LaterFile file) {
  const std::string part = partOf(file);
  HttpRequest request = requestFor(file.file);
  request.file = part;
  request.largest = std::max<int64_t>(1, file.size);
  HttpReply reply = co_await httpGet(std::move(request));
  const std::string content = engine::Content::read(part).value_or("");
  if (sha256(content) != file.sha256) {
    if (reply.status >= 400 && reply.status != 416)
      throw std::runtime_error(file.file + ": HTTP " + std::to_string(reply.status));
    fs::remove(part);  // the next attempt begins at the file's start
    throw std::runtime_error(file.file + " came damaged");
  }
  fs::create_directories(fs::path(pathOf(file)).parent_path());
  fs::rename(part, pathOf(file));
  m_There[file.file] = file.sha256;
  engine::Content::addFolder(m_Folder);
}

}  // namespace Corvane::Core
