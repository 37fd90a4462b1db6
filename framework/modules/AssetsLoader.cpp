/*
 * Looks the keys up one after another and answers false at the first that is missing, or true if
 * none is.
 */
#include "framework/modules/AssetsLoader.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"

namespace Corvane::Core {

COMPONENT(AssetsLoader)

engine::Task<bool> AssetsLoader::PreDownload(std::vector<std::string> keys, DownloadArgs args) {
  for (const std::string& key : keys) {
    if (engine::Content::find(key)) continue;
    // In the background, only the result tells of the failure.
    if (!args.backgroundDownload) engine::logError(args.debugName + ": there is no " + key);
    co_return false;
  }
  co_return true;
}

}  // namespace Corvane::Core
