#pragma once
// Fetches content while the player does something else, one file at a time. Files that somebody waits for come
// first, and only they are fetched over mobile data, too.

#include "framework/download/ContentStore.h"

namespace Corvane::Core {

struct DownloadRequest {  // a file, shared by all entries that need it
  LaterFile file;
  bool downloadOnCellular = false;
  bool isFinished = false;
  double notBefore = 0;  // unscaled time until which the file isn't tried: after a failure, other files come first
};

struct QueuedDownload {
  std::vector<std::shared_ptr<DownloadRequest>> requests;
  bool isFinished() const;
};

class PreDownloadQueue : public engine::Referable {
 public:
  explicit PreDownloadQueue(ContentStore& store) : m_Store(store) {}

  // An entry that may use mobile data goes before all others. Null, if everything is there already.
  engine::Task<std::shared_ptr<QueuedDownload>> AddToQueueAsync(std::vector<std::string> keys, bool downloadOnCellular);
  engine::Task<> TryAdd(std::vector<std::string> keys);  // adds to the end of the queue; fetched only over Wi-Fi
  void StopQueue() { m_IsRunning = false; }  // the current file is still fetched; the next entry starts the queue again
  void Clear();

  // True begins a pause, false ends one; the queue goes on when all pauses have ended. Returns false if there was no
  // pause to end, or if another pause still lasts.
  bool RequestPauseChange(bool pause);
  bool isPaused() const { return m_Pauses > 0; }
  bool waitingForWifi() const;

  std::function<bool()> hasWifiConnection = [] { return true; };  // versions for phones set their own function

 private:
  std::shared_ptr<DownloadRequest> next() const;  // null: nothing is left to fetch, or nothing may be fetched now
  engine::Task<> renew(DownloadRequest& request);
  engine::Task<> run();

  ContentStore& m_Store;
  std::vector<std::shared_ptr<QueuedDownload>> m_QueuedDownloads;
  std::map<std::string, std::shared_ptr<DownloadRequest>> m_Requests;  // by the file's checksum
  int m_Pauses = 0;
  bool m_IsRunning = false;
};

}  // namespace Corvane::Core
