#pragma once
#include "engine/core/Object.h"
#include "engine/core/Task.h"
#include "framework/basics/Cancellation.h"

namespace Corvane::Core {

// Checks that content is on the device before it is used. This class can't fetch what is missing; a project that
// fetches content lists a ContentLoader instead (framework/download).
class AssetsLoader : public engine::Component {
 public:
  struct DownloadArgs {
    std::string debugName;   // for the log
    std::string dialogText;  // the id of the question, when a player is asked before a large download
    bool askUser = true, canCancelOnError = true;
    bool canCancelInProgress = false;
    bool backgroundDownload = false;  // the player neither hears of it nor is asked for another attempt
    int64_t largest = 0;              // bytes; more isn't fetched. 0: any size
    Cancellation cancellation;        // ends the wait; the current file is still fetched to its end
  };
  virtual engine::Task<bool> PreDownload(std::vector<std::string> keys, DownloadArgs args);
};

}  // namespace Corvane::Core
