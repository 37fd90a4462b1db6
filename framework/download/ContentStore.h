#pragma once
// Content that doesn't come with the program: its server lists its files, and a device fetches those that it needs.
// Once there, they belong to the content like all others, and take the place of older ones.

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

  // The files that belong to names such as "German", or to folders such as "Seasons/2". Without a network, those that
  // were known the last time.
  engine::Task<std::vector<LaterFile>> filesOf(std::vector<std::string> keys);
  int64_t missing(const LaterFile& file);         // bytes that are still to come
  bool isCurrent() const { return m_IsCurrent; }  // the server has told which files there are, in this run

  // Goes on where it was cut off. Throws std::runtime_error with the reason, if the file isn't there in the end. Two
  // who want the same share one download.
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
  bool m_IsCurrent = false;
  std::map<std::string, bool> m_IsWhole;  // by check sum: is it there?
  std::set<std::string> m_Coming;         // check sums of what is under way
};

}  // namespace Corvane::Core
