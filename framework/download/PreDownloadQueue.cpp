/*
 * Works through a queue of files in the coroutine run(). AddToQueueAsync() looks up the files
 * behind the keys, adds an entry of requests and starts the loop if it stands still. For each
 * file, the loop asks next() which one is due, lets renew() refresh its data and hands it to the
 * store. m_IsRunning and m_Pauses can change while the loop waits, so it checks both again before
 * a fetch begins.
 */
#include "framework/download/PreDownloadQueue.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/device/ScreenTools.h"
#include "framework/download/ContentLoader.h"

namespace Corvane::Core {

bool QueuedDownload::isFinished() const {
  return std::all_of(requests.begin(), requests.end(), [](auto& request) { return request->isFinished; });
}

engine::Task<std::shared_ptr<QueuedDownload>> PreDownloadQueue::AddToQueueAsync(std::vector<std::string> keys,
                                                                                bool downloadOnCellular) {
  std::vector<LaterFile> files = co_await m_Store.filesOf(std::move(keys));
  auto entry = std::make_shared<QueuedDownload>();
  for (const LaterFile& file : files) {
    if (m_Store.missing(file) == 0) continue;
    // Entries that need the same content share its request. A finished request whose file is
    // missing again is replaced, because next() would skip it.
    auto& request = m_Requests[file.sha256];
    if (!request || request->isFinished) request = std::make_shared<DownloadRequest>(DownloadRequest{file});
    // The flag is only ever raised: a later entry for Wi-Fi doesn't take mobile data from a file
    // that somebody waits for.
    request->downloadOnCellular |= downloadOnCellular;
    entry->requests.push_back(request);
  }
  if (entry->requests.empty()) co_return nullptr;
  m_QueuedDownloads.insert(downloadOnCellular ? m_QueuedDownloads.begin() : m_QueuedDownloads.end(), entry);
  if (!std::exchange(m_IsRunning, true)) (void)run();
  co_return entry;
}

engine::Task<> PreDownloadQueue::TryAdd(std::vector<std::string> keys) {
  auto entry = AddToQueueAsync(std::move(keys), false);
  co_await entry;
}

// The request that run() is working on survives this, because run() holds its own shared pointer
// to it.
void PreDownloadQueue::Clear() {
  StopQueue();
  m_QueuedDownloads.clear();
  m_Requests.clear();
}

// Pauses are counted. After two calls with true, the first false lowers the count from 2 to 1 and
// returns false; the second reaches 0 and returns true.
bool PreDownloadQueue::RequestPauseChange(bool pause) {
  if (!pause && m_Pauses == 0) return false;
  m_Pauses += pause ? 1 : -1;
  return isPaused() == pause;
}

bool PreDownloadQueue::waitingForWifi() const {
  return !hasWifiConnection() && std::none_of(m_Requests.begin(), m_Requests.end(), [](auto& request) {
    return request.second->downloadOnCellular && !request.second->isFinished;
  });
}

// Files that somebody waits for come first. AddToQueueAsync() puts the latest of them at the front of the queue.
std::shared_ptr<DownloadRequest> PreDownloadQueue::next() const {
  for (bool isUrgent : {true, false}) {
    if (!isUrgent && !hasWifiConnection()) break;
    for (const auto& entry : m_QueuedDownloads)
      for (const auto& request : entry->requests)
        if (!request->isFinished && request->downloadOnCellular == isUrgent &&
            request->notBefore <= engine::Time::unscaledNow())
          return request;
  }
  return nullptr;
}

// Looks the file up in the server's list again: since it was queued, the server may have got another version, or
// removed it.
engine::Task<> PreDownloadQueue::renew(DownloadRequest& request) {
  const std::string path = request.file.file;
  // The key is the path up to its last dot: "maps/a.bin" gives "maps/a".
  std::vector<std::string> keys{path.substr(0, path.rfind('.'))};
  const std::vector<LaterFile> files = co_await m_Store.filesOf(std::move(keys));
  const auto latest = std::ranges::find(files, path, &LaterFile::file);
  // A file that is gone from the list ends its request only if isCurrent() holds; otherwise the
  // request keeps its old data and stays open.
  if (latest != files.end()) request.file = *latest;
  else request.isFinished = m_Store.isCurrent();
}

engine::Task<> PreDownloadQueue::run() {
  constexpr double UNTIL_ANOTHER_ATTEMPT = 30;  // seconds
  while (m_IsRunning) {
    co_await engine::until([this] { return !m_IsRunning || (!isPaused() && next()); });
    auto request = m_IsRunning ? next() : nullptr;
    if (!request) continue;
    co_await renew(*request);
    // renew() may also have finished the request, or a more urgent file may have been queued, so
    // next() must still name the same one.
    if (!m_IsRunning || isPaused() || next() != request) continue;  // meanwhile, the Wi-Fi may have been lost
    try {
      if (ContentLoader::CheckForFreeSpace(m_Store.missing(request->file)))
        throw std::runtime_error("there is too little space");
      CompositeDisposable whileItLoads;
      ScreenTools::ScreenSleepRequest staysOn;
      ScreenTools::TrySetSleepTimeout(staysOn, -1, true);
      whileItLoads.Add(staysOn);
      co_await m_Store.fetch(request->file);
      request->isFinished = true;
    } catch (const std::runtime_error& error) {
      engine::logInfo("A download in the background failed: " + std::string(error.what()));
      // A failure at 100 keeps the file out of next() until 130, so it can't hold up the others.
      request->notBefore = engine::Time::unscaledNow() + UNTIL_ANOTHER_ATTEMPT;
    }
  }
}

}  // namespace Corvane::Core
