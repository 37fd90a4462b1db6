#pragma once
#include "engine/core/Ref.h"
#include "tools/names/Enum.h"

namespace Corvane::Core {

ENUM(DownloadState, uint8_t, Asking, Loading, Failed, Finished)
ENUM(DownloadError, uint8_t, Unknown, CanNotReachDestination, TimeOut, NotEnoughDiskSpace)

// A download that the player should know of. A window that shows it sets isShown, follows its state in each frame, and
// passes on the player's answers. If no window shows it, the download begins without asking him, and there is no second
// attempt if it fails.
class AssetDownload : public engine::Referable {
 public:
  std::string debugName, dialogText;  // debugName: for the log; dialogText: id of the text that asks the player
  int64_t size = 0;
  bool canCancelInProgress = false, canCancelOnError = true;
  bool isShown = false;

  DownloadState state = DownloadState::Loading;
  float progress = 0;  // 0..1
  DownloadError error{};

  void Ok() { answer = true; }  // the player agrees to the download
  void Retry() { answer = true; }
  void Cancel() { answer = false; }
  std::optional<bool> answer;
};

struct AssetDownloadEvent {
  std::shared_ptr<AssetDownload> download;
};

}  // namespace Corvane::Core
