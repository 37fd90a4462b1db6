#include "framework/download/ContentLoader.h"

#include <filesystem>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "framework/accounts/GDPRModule.h"
#include "framework/device/ScreenTools.h"
#include "framework/events/EventAggregator.h"
#include "framework/server/ServerModule.h"

namespace Corvane::Core {

COMPONENT(ContentLoader)

static DownloadError kindOf(std::string text) {
  for (char& c : text) c = char(std::tolower((unsigned char)c));
  auto tells = [&](const char* word) { return text.find(word) != text.npos; };
  if (tells("timeout") || tells("time out") || tells("timed out") || tells("abort") || tells("too slow"))
    return DownloadError::TimeOut;
  if (tells("connect") || tells("resolve")) return DownloadError::CanNotReachDestination;
  return DownloadError::Unknown;
}

void ContentLoader::Construct(ServerEnviroment& enviroment, ClientVersion& version, IGDPRModule* consent) {
  m_Store.emplace(enviroment, version, consent);
  queue.emplace(*m_Store);
}

// Shows the player that the download failed. True: he wants another attempt.
static engine::Task<bool> tellFailure(std::shared_ptr<AssetDownload> download, DownloadError error) {
  if (!download->isShown) co_return false;
  download->error = error;
  download->state = DownloadState::Failed;
  co_await engine::until([&] { return download->answer.has_value(); });
  co_return *std::exchange(download->answer, std::nullopt);
}

int64_t ContentLoader::sizeOf(const Files& files) {
  int64_t size = 0;
  for (const LaterFile& file : files) size += m_Store->missing(file);
  return size;
}

engine::Task<int64_t> ContentLoader::GetDownloadSize(std::vector<std::string> keys) {
  Files files = co_await m_Store->filesOf(std::move(keys));
  co_return sizeOf(files);
}

// True: the disk has too little space. For small content, more than `size` must be free, as other programs need space.
bool ContentLoader::CheckForFreeSpace(int64_t size) {
  constexpr int64_t MOST_RESERVE = 500 << 20;
  std::error_code none;
  const auto space = std::filesystem::space(engine::Device::get().dataFolder, none);
  return !none && std::max(size, std::min(size * 3, MOST_RESERVE)) > int64_t(space.available);
}

// Content that is on the device is used at once; if there is a newer version, it is fetched in the background, for the
// next time.
engine::Task<bool> ContentLoader::PreDownload(std::vector<std::string> keys, DownloadArgs args) {
  const bool isThere =
      std::all_of(keys.begin(), keys.end(), [](auto& key) { return engine::Content::find(key).has_value(); });
  if (isThere) {
    (void)queue->TryAdd(std::move(keys));
    co_return true;
  }
  Files files = co_await m_Store->filesOf(keys);
  if (files.empty()) {
    if (args.backgroundDownload) co_return false;
    if (m_Store->isCurrent())  // without the server's list, nobody knows whether the files exist
      engine::logError(args.debugName + ": there is no " + (keys.empty() ? "key" : keys[0]));
    // `files` is empty, usually because the server's list of files couldn't be fetched. The player may try again.
    auto search = std::make_shared<AssetDownload>();
    m_EventAggregator->Publish(AssetDownloadEvent{search});
    for (bool isWanted = true; isWanted && files.empty();) {
      isWanted = co_await tellFailure(search, DownloadError::CanNotReachDestination);
      search->state = DownloadState::Loading;
      if (isWanted) files = co_await m_Store->filesOf(keys);
    }
    search->state = DownloadState::Finished;
    if (files.empty()) co_return false;
  }
  auto download = std::make_shared<AssetDownload>();
  download->debugName = args.debugName;
  download->dialogText = args.dialogText;
  download->canCancelInProgress = args.canCancelInProgress;
  download->canCancelOnError = args.canCancelOnError;
  download->size = sizeOf(files);
  if (download->size == 0) co_return true;
  if (args.largest > 0 && download->size > args.largest) {
    engine::logWarning(args.debugName + " is too large: " + std::to_string(download->size) + " bytes");
    co_return false;
  }
  queue->RequestPauseChange(true);
  bool isLoaded = co_await load(std::move(keys), std::move(files), download, std::move(args));
  queue->RequestPauseChange(false);
  download->state = DownloadState::Finished;
  co_return isLoaded;
}

bool ContentLoader::isLarge(const AssetDownload& download) const {
  return download.size >= (queue->hasWifiConnection() ? limitWifi : limitCellular);
}

// True: the player agrees, or isn't asked.
static engine::Task<bool> answerTo(std::shared_ptr<AssetDownload> download) {
  if (download->state != DownloadState::Asking || !download->isShown) co_return true;
  co_await engine::until([&] { return download->answer.has_value(); });
  co_return *std::exchange(download->answer, std::nullopt);
}

engine::Task<bool> ContentLoader::load(std::vector<std::string> keys, Files files,
                                       std::shared_ptr<AssetDownload> download, DownloadArgs args) {
  // If there is too little space, the player hears that at once. He is asked when he has made space.
  bool isQuestionOwed = args.askUser && CheckForFreeSpace(download->size);
  if (args.askUser && !isQuestionOwed && isLarge(*download)) download->state = DownloadState::Asking;
  if (!args.backgroundDownload) m_EventAggregator->Publish(AssetDownloadEvent{download});
  bool isWanted = co_await answerTo(download);
  if (!isWanted) co_return false;
  Disposable staysOn;
  ScreenTools::TrySetSleepTimeout(staysOn, -1, true);
  struct End {
    Disposable& what;
    ~End() { what.Dispose(); }
  } end{staysOn};
  const auto isCancelled = [&] {
    return args.cancellation.isCancelled() || (download->canCancelInProgress && download->answer == false);
  };
  while (true) {
    const bool isFull = CheckForFreeSpace(sizeOf(files));
    if (!isFull && std::exchange(isQuestionOwed, false)) {
      if (isLarge(*download)) download->state = DownloadState::Asking;
      isWanted = co_await answerTo(download);
      if (!isWanted) co_return false;
    }
    download->state = DownloadState::Loading;
    std::string error;
    if (!isFull) error = co_await loadAll(files, *download, isCancelled);
    if (isCancelled()) co_return false;
    if (!isFull && error.empty()) co_return true;
    engine::logWarning(download->debugName + ": " + (isFull ? "there is too little space" : error));
    if (args.backgroundDownload) co_return false;
    const DownloadError kind = isFull ? DownloadError::NotEnoughDiskSpace : kindOf(error);
    isWanted = co_await tellFailure(download, kind);
    if (!isWanted) co_return false;
    download->state = DownloadState::Loading;
    Files latest = co_await m_Store->filesOf(keys);
    if (latest.empty()) continue;  // the new list lacks the files, so those of the earlier list are tried again
    files = std::move(latest);
    download->size = std::max(download->size, sizeOf(files));
  }
}

// Returns what went wrong; empty: nothing. After a cancellation, the current file is still fetched to its end, for
// later use.
engine::Task<std::string> ContentLoader::loadAll(Files files, AssetDownload& download,
                                                 std::function<bool()> isCancelled) {
  const int64_t all = std::max<int64_t>(1, download.size);
  for (const LaterFile& file : files) {
    auto fetched = m_Store->fetch(file);
    for (bool isDone = false; !isDone; isDone = fetched.isDone()) {
      co_await engine::nextFrame();
      if (isCancelled()) co_return "cancelled";
      download.progress = std::clamp(1 - float(sizeOf(files)) / float(all), 0.f, 1.f);
    }
    try {
      co_await fetched;
    } catch (const std::runtime_error& error) {
      co_return error.what();
    }
  }
  download.progress = 1;
  co_return "";
}

}  // namespace Corvane::Core
