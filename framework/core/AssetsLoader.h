#pragma once
#include "engine/core/Object.h"
#include "engine/core/Task.h"

namespace Corvane::Core {

// Sees to it that content is on the device before it is used. The whole content comes with this build: what isn't there
// can't be got.
class AssetsLoader : public engine::Component {
 public:
  struct DownloadArgs {
    std::string debugName;   // for the log
    std::string dialogText;  // the id of the question, when a player is asked before a large download
    bool askUser = true, canCancelOnError = true;
  };
  virtual engine::Task<bool> PreDownload(std::vector<std::string> keys, DownloadArgs args);
};

}  // namespace Corvane::Core
