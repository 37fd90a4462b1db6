/*
 * Fetches pictures by link, keeps them as files in the data folder and shares the loaded textures.
 * linkedPicture() first awaits preDownloadPicture(), then looks for a texture still in use, and
 * only then reads the file. A failed download is logged rather than thrown on, and the caller gets
 * a null texture.
 */
#include "framework/pictures/LinkedPictures.h"

#include <filesystem>
#include <fstream>
#include <set>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/pictures/Texture.h"
#include "framework/basics/Cipher.h"
#include "framework/server/HttpPost.h"

namespace Corvane::Core {
namespace fs = std::filesystem;

static std::string fileOf(const std::string& link) {
  return engine::Device::get().dataFolder + "/remotetexture/" + sha256(link) + ".png";
}

bool isLink(std::string_view picture) { return picture.find("://") != picture.npos; }

engine::Task<> preDownloadPicture(std::string link) {
  static std::set<std::string> coming;
  const std::string file = fileOf(link);
  if (!isLink(link)) co_return;
  // A second caller for the same link waits here for the first, then finds the file on the next
  // line. If the first failed, it tries for itself.
  co_await engine::until([&] { return !coming.contains(link); });
  if (fs::exists(file)) co_return;
  coming.insert(link);
  try {
    HttpRequest request{.url = link, .timeOut = 30};
    HttpReply reply = co_await httpGet(std::move(request));
    if (reply.status != 200) throw std::runtime_error("HTTP " + std::to_string(reply.status));
    fs::create_directories(fs::path(file).parent_path());
    std::ofstream part(file + ".part", std::ios::binary);
    part << reply.body;
    // Closing writes out what is still buffered, so a full disk shows in the test that follows.
    part.close();
    if (!part) throw std::runtime_error("the disk takes no more");
    fs::rename(file + ".part", file);  // in one step, so that no half picture is kept
  } catch (const std::runtime_error& error) {
    engine::logWarning("#REMOTE_TEXTURES# failed to load " + link + " because " + error.what());
    std::error_code ignored;
    fs::remove(file + ".part", ignored);
  }
  // Reached after a failed download too, or later calls for this link would wait forever.
  coming.erase(link);
}

engine::Task<std::shared_ptr<engine::Texture>> linkedPicture(std::string link) {
  // Weak, so a texture goes with its last user and is read from its file again when next asked
  // for.
  static std::map<std::string, std::weak_ptr<engine::Texture>> known;
  static std::set<std::string> tooLarge;  // their files are kept, or they would be fetched again each time
  co_await preDownloadPicture(link);
  if (tooLarge.contains(link)) co_return nullptr;
  if (auto picture = known[link].lock()) co_return picture;
  const std::string file = fileOf(link);
  auto picture = fs::exists(file) ? engine::Texture::load(file) : nullptr;
  if (!picture && engine::Texture::isTooLarge(file)) tooLarge.insert(link);
  else if (!picture) fs::remove(file);  // the file holds something that is no picture
  known[link] = picture;
  co_return picture;
}

}  // namespace Corvane::Core
