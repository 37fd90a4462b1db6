#pragma once
#include "engine/core/Ref.h"
#include "tools/names/Enum.h"

namespace Corvane::Core {

ENUM(DownloadState, uint8_t, Asking, Loading, Failed, Finished)
ENUM(DownloadError, uint8_t, Unknown, CanNotReachDestination, TimeOut, NotEnoughDiskSpace)

// A download that the player should know of. Whoever shows it says so, follows its state in each frame, and answers
// what is asked; if nobody shows it, the answer is yes to the question and no to another attempt.
class AssetDownload : public engine::Referable {
 public:
  std::string debugName, dialogText;  // for the log; the id of the question
  int64_t size = 0;
  bool canCancelInProgress = false, canCancelOnError = true;
  bool isShown = false;

  DownloadState state = DownloadState::Loading;
  float progress = 0;  // 0..1
  DownloadError error{};

  void Ok() { answer = true; }  // to the question
  void Retry() { answer = true; }
  void Cancel() { answer = false; }
  std::optional<bool> answer;
};

struct AssetDownloadEvent {
  std::shared_ptr<AssetDownload> download;
};

}  // namespace Corvane::Core
