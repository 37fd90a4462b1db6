#pragma once
// Content that doesn't come with the program: its server lists its files, and a device fetches those that it needs.
// Fetched files belong to the content like all others, and take the place of older ones.

#include <set>

#include "engine/core/Ref.h"
#include "engine/core/Task.h"
#include "framework/download/LaterFile.h"

namespace Corvane::Core {

struct HttpRequest;
struct IGDPRModule;
class ClientVersion;
class ServerEnviroment;

class ContentStore : public engine::Referable {
 public:
  ContentStore(ServerEnviroment& enviroment, ClientVersion& version, IGDPRModule* consent);

  // The files that belong to names such as "German", or to folders such as "Seasons/2". Without a network, the server's
  // last known list is used.
  engine::Task<std::vector<LaterFile>> filesOf(std::vector<std::string> keys);
  int64_t missing(const LaterFile& file);  // bytes that aren't on the device yet
  bool isCurrent() const;                  // true: the server's list of files was fetched less than a minute ago

  // Fetches the file, or the rest of it after an earlier attempt. Throws std::runtime_error with the reason, if it
  // fails. Callers who want the same file share one download.
  engine::Task<> fetch(LaterFile file);

 private:
  engine::Task<> learnCatalogue();
  engine::Task<> fetchRest(LaterFile file);
  HttpRequest requestFor(const std::string& file) const;
  std::string pathOf(const LaterFile& file) const { return m_Folder + "/" + file.file; }
  std::string partOf(const LaterFile& file) const { return m_Folder + ".part/" + file.sha256; }

  engine::Ref<ServerEnviroment> m_Enviroment;
  engine::Ref<ClientVersion> m_Version;
  engine::Ref<IGDPRModule> m_Consent;
  std::string m_Folder;
  std::vector<LaterFile> m_Catalogue;
  double m_CurrentUntil = 0;                   // unscaled time; after it, the server is asked for its list again
  std::map<std::string, std::string> m_There;  // path -> checksum of the file in m_Folder; empty: no such file
  std::set<std::string> m_Coming;              // checksums of the files that are being fetched
};

}  // namespace Corvane::Core
