#pragma once
// Fetches content before it is used. It asks the player before a large download, shows him the progress, and offers
// another attempt if the download fails. A ContentStore keeps the files; `queue` fetches content that isn't needed yet.

#include "framework/download/AssetDownloadEvent.h"
#include "framework/download/PreDownloadQueue.h"
#include "framework/modules/AssetsLoader.h"

namespace Corvane::Core {

class EventAggregator;
struct IGDPRModule;

class ContentLoader : public AssetsLoader {
 public:
  NEEDS(m_EventAggregator)
  void Construct(ServerEnviroment& enviroment, ClientVersion& version, IGDPRModule* consent);

  engine::Task<bool> PreDownload(std::vector<std::string> keys, DownloadArgs args) override;
  engine::Task<int64_t> GetDownloadSize(std::vector<std::string> keys);  // bytes that aren't on the device yet
  static bool CheckForFreeSpace(int64_t size);                           // true: there isn't enough space

  int64_t limitCellular = 0, limitWifi = 0;  // the player is asked before downloads of at least this many bytes
  std::optional<PreDownloadQueue> queue;
  FIELDS(limitCellular, limitWifi)

 private:
  using Files = std::vector<LaterFile>;
  int64_t sizeOf(const Files& files);
  bool isLarge(const AssetDownload& download) const;  // so large that the player is asked before it begins
  engine::Task<bool> load(std::vector<std::string> keys, Files files, std::shared_ptr<AssetDownload> download,
                          DownloadArgs args);
  engine::Task<std::string> loadAll(Files files, AssetDownload& download, std::function<bool()> isCancelled);

  engine::Ref<EventAggregator> m_EventAggregator;
  std::optional<ContentStore> m_Store;
};

}  // namespace Corvane::Core
