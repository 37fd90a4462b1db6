/*
 * These tests run a client against a game server whose folder of files holds content that the
 * build lacks. The fixture starts a download as a coroutine and catches its AssetDownload from an
 * event; a test then plays the person at the screen by Ok, Retry and Cancel, while until() steps
 * the client to the next state. Functions given to setFaults() break chosen requests or note what
 * was asked for. Later tests put downloads into the queue directly, with a Wi-Fi that they switch
 * on and off, or fetch linked pictures.
 */
#include <doctest/doctest.h>

#include <atomic>
#include <mutex>

#include "framework/basics/Cipher.h"
#include "framework/download/ContentLoader.h"
#include "framework/pictures/LinkedPictures.h"
#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;

namespace {
// The padding takes the file past 200,000 bytes, so a transfer that is cut inside it has already
// got some way, which the first test measures as progress.
const std::string GERMAN = "ID_Ok = In Ordnung\n" + std::string(200000, '#');

// A device whose server has a language that the game's build lacks.
struct Downloads : TestClient {
  // The language file and the extended project template are written before the server is replaced
  // and the client started, so both find them from the beginning.
  Downloads() {
    std::filesystem::create_directories(later + "/Languages");
    std::ofstream(later + "/Languages/German.txt") << GERMAN;
    const std::string project = folder.read("Project.template");
    folder.write("Project.template", project + "  Content ContentLoader\n");
    server.emplace(GameServerOptions{.data = folder.path / "players.db", .files = later});
    startClient();
    Project::current().container().get<EventAggregator>().Subscribe<AssetDownloadEvent>(
        module, [this](const AssetDownloadEvent& event) {
          // With isShown off, the download's own isShown isn't set here, which stands for a player
          // who sees no window. A failure then ends the task instead of waiting for an answer.
          if (!isShown) return;
          shown = event.download;
          shown->isShown = true;
        });
  }
  ContentLoader& loader() { return Project::current().container().get<ContentLoader>(); }
  // Returns at once, with a result that is false until the task ends. A refused download leaves it
  // false too, so tests wait for task.isDone() before they read it.
  std::shared_ptr<bool> start() {
    auto result = std::make_shared<bool>(false);
    // The lambda captures nothing and takes what it needs as parameters: those live in the
    // coroutine's frame, whereas captures would die with the lambda at the end of this statement.
    task = [](ContentLoader& loader, std::shared_ptr<bool> result) -> engine::Task<> {
      AssetsLoader::DownloadArgs args{"German", "ID_Ok"};
      std::vector<std::string> keys{"German"};
      *result = co_await loader.PreDownload(keys, args);
    }(loader(), result);
    return result;
  }
  void until(std::function<bool()> isSo) { REQUIRE(waitFor(isSo)); }
  ~Downloads() { std::filesystem::remove_all(later); }
  // This lies beside the client's folder, not inside it, so the destructor above removes it
  // separately. The base class is built first, so folder is ready here.
  const std::string later = folder.path.string() + "-later";
  bool isShown = true;
  std::shared_ptr<AssetDownload> shown;
  engine::Task<> task;
};
}  // namespace

TEST_CASE("content comes when it is needed: asked for, cut off, gone on with, checked") {
  Downloads device;
  int cuts = 1;
  // The count goes down only for German.txt, because && stops before it for other files. So the
  // first request for that file is cut off and the second, after Retry, comes through.
  device.server->setFaults([&](const std::string& id) {
    return id.ends_with("German.txt") && cuts-- > 0 ? Fault{Fault::CutInside} : Fault{};
  });
  auto result = device.start();
  device.until([&] { return device.shown && device.shown->state == DownloadState::Asking; });
  // The size is known while the player is still being asked, before the file itself is fetched.
  CHECK(device.shown->size == int64_t(GERMAN.size()));
  CHECK(!engine::Content::find("German"));
  device.shown->Ok();
  device.until([&] { return device.shown->state == DownloadState::Failed; });
  CHECK(device.shown->progress > 0.3f);
  device.shown->Retry();
  device.until([&] { return device.task.isDone(); });
  CHECK(*result);
  CHECK(engine::Content::read(engine::Content::find("German").value_or("")) == GERMAN);

  // The next run of the game has the new language, with or without a network.
  device.server->setFaults([](const std::string&) { return Fault{Fault::CutBefore}; });
  // Without this, the check at the end would see the download of the former run.
  device.shown = nullptr;
  device.startClient();
  result = device.start();
  device.until([&] { return device.task.isDone(); });
  CHECK(*result);
  CHECK(!device.shown);
}

TEST_CASE("what is corrected on the server while the game runs comes with another attempt, or for the next time") {
  Downloads device;
  std::string text = GERMAN;
  // The text and the file change together, so isLatest compares the client's copy with the newest
  // state on the server.
  const auto correct = [&] { std::ofstream(device.later + "/Languages/German.txt") << (text += "ID_No = Nein\n"); };
  const auto isLatest = [&] { return engine::Content::read(engine::Content::find("German").value_or("")) == text; };
  auto result = device.start();
  device.until([&] { return device.shown && device.shown->state == DownloadState::Asking; });
  // The correction falls between the question and the answer, when the client's list already
  // describes the older file. The first attempt therefore fails, and Retry brings the new text.
  correct();
  device.shown->Ok();
  device.until([&] { return device.shown->state == DownloadState::Failed; });
  device.shown->Retry();
  device.until([&] { return device.task.isDone(); });
  CHECK(*result);
  CHECK(isLatest());

  correct();
  // A minute of game time passes, so that the client's list of files grows old. The result of the
  // next start() isn't looked at; the test waits until the new text has arrived.
  device.engine->step(60);
  device.start();
  device.until(isLatest);
}

TEST_CASE("a build whose content lies elsewhere asks there for it, and not its game server") {
  Downloads device;
  device.module->clientVersion->contentRemoteUrl = device.server->url() + "/files";
  // The game server's address now leads nowhere, so a file asked for there would never come.
  device.module->enviroment->url = "http://127.0.0.1:1";
  auto result = device.start();
  device.until([&] { return device.shown && device.shown->state == DownloadState::Asking; });
  device.shown->Ok();
  device.until([&] { return device.task.isDone(); });
  CHECK(*result);
}

TEST_CASE("a refused download and one that nobody sees failing end with no") {
  Downloads device;
  auto result = device.start();
  device.until([&] { return device.shown && device.shown->state == DownloadState::Asking; });
  device.shown->Cancel();
  device.until([&] { return device.task.isDone(); });
  CHECK(!*result);

  device.isShown = false;
  // Nobody is there to press Retry or Cancel now, so the task has to end by itself, with false.
  device.server->setFaults([](const std::string&) { return Fault{Fault::BadGateway}; });
  result = device.start();
  device.until([&] { return device.task.isDone(); });
  CHECK(!*result);
}

namespace {
// Its start() hides the one of Downloads: it begins a download while the device seems full, waits
// for the failure, and then gives the device its space back.
struct FullDevice : Downloads {
  void start() {
    const std::string own = std::exchange(folder, "/proc");  // nothing is free there
    result = Downloads::start();
    // Nobody presses Ok before this, so reaching Failed shows that space is checked before the
    // player is asked.
    until([&] { return shown && shown->state == DownloadState::Failed; });
    CHECK(shown->error == DownloadError::NotEnoughDiskSpace);
    folder = own;
  }
  // A reference to the device's own setting, so assigning to it moves the place where the client
  // keeps its data. It hides the fixture's member of the same name.
  std::string& folder = engine::Device::get().dataFolder;
  std::shared_ptr<bool> result;
};
}  // namespace

TEST_CASE_FIXTURE(FullDevice, "a device with too little space says so at once, without asking first") {
  start();
  shown->Cancel();
  until([&] { return task.isDone(); });
  CHECK(!*result);
}

TEST_CASE_FIXTURE(FullDevice, "whoever has made space is asked before a large download, and only then") {
  // The large case has to come first: it ends with Cancel, so the file is still missing for the
  // small one. The other way round, the second start() would have nothing to download.
  for (const bool isLarge : {true, false}) {
    CAPTURE(isLarge);
    // A limit of 0 makes the file count as large; a limit of 1 << 30 bytes, which is 1 GiB, lets
    // it pass without a question.
    loader().limitWifi = isLarge ? 0 : 1 << 30;
    start();
    shown->Retry();
    until([&] { return shown->state == DownloadState::Asking || task.isDone(); });
    CHECK(task.isDone() == !isLarge);
    CHECK(engine::Content::find("German").has_value() == !isLarge);
    // In the small case the task is already done, and this late Cancel must not turn its result
    // into false.
    shown->Cancel();
    until([&] { return task.isDone(); });
    CHECK(*result == !isLarge);
  }
}

TEST_CASE("what is larger than it may be isn't even begun") {
  Downloads device;
  device.isShown = false;
  // Starts as true, so that a false at the end can only come from PreDownload().
  bool isThere = true;
  AssetsLoader::DownloadArgs args{"German"};
  // One byte less than the file has: the smallest excess that must be refused.
  args.largest = int64_t(GERMAN.size()) - 1;
  std::vector<std::string> keys{"German"};
  auto task = [](ContentLoader& loader, auto keys, auto args, bool& isThere) -> engine::Task<> {
    isThere = co_await loader.PreDownload(keys, args);
  }(device.loader(), keys, args, isThere);
  device.until([&] { return task.isDone(); });
  CHECK(!isThere);
  CHECK(device.log.has("German is too large"));
  CHECK(!engine::Content::find("German"));
}

TEST_CASE("a list of downloads that doesn't come is asked for three times, then the player is") {
  // Nonsense: such as the login page of a public network.
  for (const Fault::Kind fault : {Fault::BadGateway, Fault::Nonsense}) {
    CAPTURE(int(fault));
    Downloads device;
    std::atomic<int> asked = 0;
    std::atomic<bool> isBack = false;
    device.server->setFaults([&](const std::string& id) {
      // The comparison adds 1 for a request for the list and 0 for another file.
      asked += id.ends_with("catalogue.json");
      return isBack ? Fault{} : Fault{fault};
    });
    auto result = device.start();
    device.until([&] { return device.shown && device.shown->state == DownloadState::Failed; });
    // Two downloads ask for the list, three times each: the test's, and the one of the game's own language.
    const int requests = asked;
    CHECK(requests == 2 * 3);
    CHECK(device.shown->error == DownloadError::CanNotReachDestination);
    CHECK(!device.log.has("there is no"));  // without the list, the client can't know what exists
    isBack = true;
    device.shown->Retry();
    device.until([&] { return device.shown->state == DownloadState::Asking; });
    device.shown->Ok();
    device.until([&] { return device.task.isDone(); });
    CHECK(*result);
  }
  // Some of these are valid JSON and still no list of files, so parsing alone isn't enough to
  // accept a text.
  for (const char* other : {"", "null", "[[1]]", "{}"}) CHECK_THROWS_AS(catalogueFrom(other), std::runtime_error);
}

TEST_CASE("a device that can keep no downloads starts all the same") {
  Downloads device;
  const std::string folder = engine::Device::get().dataFolder + "/content";
  std::filesystem::remove_all(folder);
  // A plain file now stands where the folder belongs, so nothing can be created below it.
  std::ofstream(folder) << "a file";
  device.startClient();
  device.isShown = false;
  auto result = device.start();
  device.until([&] { return device.task.isDone(); });
  CHECK(!*result);
}

TEST_CASE("the queue fetches what somebody waits for first, and over mobile data only that") {
  Downloads device;
  for (const char* name : {"A", "B", "Urgent"}) std::ofstream(device.later + "/" + name + ".txt") << name;
  std::mutex mutex;
  std::string asked;
  device.server->setFaults([&](const std::string& id) {
    std::lock_guard lock(mutex);
    if (id.ends_with(".txt")) asked += id + " ";
    return Fault{};
  });
  PreDownloadQueue& queue = *device.loader().queue;
  // The queue is paused while the four entries are added, so the order checked at the end is the
  // queue's choice and not that of a race.
  queue.RequestPauseChange(true);
  auto add = [&](std::string key, bool isUrgent) {
    std::vector<std::string> keys{std::move(key)};
    return device.await(queue.AddToQueueAsync(keys, isUrgent));
  };
  auto a = add("A", false), b = add("B", false), urgent = add("Urgent", true), again = add("Urgent", false);
  // The second wish for the same file shares the request of the first, so the file is fetched once
  // for both.
  CHECK(again->requests[0] == urgent->requests[0]);
  bool hasWifi = false;
  queue.hasWifiConnection = [&] { return hasWifi; };
  queue.RequestPauseChange(false);
  // The queue already runs, so a second wish to go on changes nothing and gives false.
  CHECK(!queue.RequestPauseChange(false));
  const int& sleepAfter = engine::Screen::get().sleepAfter;
  device.until([&] { return sleepAfter == -1; });  // the screen stays on
  device.until([&] { return urgent->isFinished(); });
  // Fifty steps give the queue time to fetch "A" wrongly. It has to wait instead, and the screen
  // is no longer kept on for it.
  for (int i = 0; i < 50; i++) device.step();
  CHECK(sleepAfter == -2);
  CHECK(queue.waitingForWifi());
  CHECK(!a->isFinished());
  hasWifi = true;
  device.until([&] { return a->isFinished() && b->isFinished() && again->isFinished(); });
  // "Urgent" was added third but comes first. The others follow in the order in which they were
  // added, each once.
  CHECK(asked == "files/Urgent.txt files/A.txt files/B.txt ");
  // The file is on the device by now, so there is no entry to wait for.
  CHECK(!add("A", true));
}

TEST_CASE("what is corrected while it waits for Wi-Fi comes as it is by then, and what is gone isn't asked for again") {
  Downloads device;
  PreDownloadQueue& queue = *device.loader().queue;
  bool hasWifi = false;
  queue.hasWifiConnection = [&] { return hasWifi; };
  std::ofstream(device.later + "/Gone.txt") << "gone";
  std::vector<std::string> keys{"German", "Gone"};
  const auto entry = device.await(queue.AddToQueueAsync(keys, false));
  // Both files change after they were queued: one has another size and text than the entry was
  // made with, the other no longer exists. The entry must finish all the same.
  const std::string text = GERMAN + "ID_No = Nein";
  std::ofstream(device.later + "/Languages/German.txt") << text;
  std::filesystem::remove(device.later + "/Gone.txt");
  hasWifi = true;
  device.until([&] {
    device.engine->step(0.1);
    return entry->isFinished();
  });
  CHECK(engine::Content::read(engine::Content::find("German").value_or("")) == text);
}

TEST_CASE("what waits for Wi-Fi isn't fetched without it, though it went while the server was asked for the latest") {
  Downloads device;
  PreDownloadQueue& queue = *device.loader().queue;
  // Atomic, unlike in the test before, because the server's fault function writes it too.
  std::atomic<bool> hasWifi = false;
  queue.hasWifiConnection = [&] { return hasWifi.load(); };
  std::vector<std::string> keys{"German"};
  const auto entry = device.await(queue.AddToQueueAsync(keys, false));
  for (int i = 0; i < 700; i++) device.engine->step(0.1);  // until the list of files is out of date
  std::atomic<bool> wasAsked = false;
  device.server->setFaults([&](const std::string& id) {
    // exchange() gives the former value, so only the first request for the list switches the Wi-Fi
    // off. That is the moment under test: after the question for the latest list, before the file
    // is fetched.
    if (id.ends_with("catalogue.json") && !wasAsked.exchange(true)) hasWifi = false;
    return Fault{};
  });
  hasWifi = true;
  device.until([&] { return wasAsked.load(); });
  for (int i = 0; i < 100; i++) device.step();
  CHECK_FALSE(entry->isFinished());
  hasWifi = true;
  device.until([&] { return entry->isFinished(); });
}

TEST_CASE("a linked picture is fetched once, even if it is too large to be shown, and what is none is forgotten") {
  Downloads device;
  const auto picture = std::filesystem::absolute("content/engine/pictures/StudioLight.png");
  std::filesystem::copy_file(picture, device.later + "/Banner.png");
  std::ofstream(device.later + "/Broken.png") << "no picture";
  using namespace std::string_view_literals;  // a picture's beginning, with 20000 x 20000 points
  // The sv suffix keeps the zero bytes; as a plain literal, the text would end at the first of
  // them.
  std::ofstream(device.later + "/Huge.png") << "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x4e\x20\0\0\x4e\x20\x08\0\0\0\0"sv
                                            << "\xc6\x1b\x19\xe5\0\0\0\0IDAT"sv;
  std::atomic<int> asked = 0;
  device.server->setFaults([&](const std::string& id) {
    asked += id.ends_with(".png");
    return Fault{};
  });
  const std::string url = device.server->url() + "/files/";
  for (int i = 0; i < 2; i++) CHECK(device.await(linkedPicture(url + "Banner.png")) != nullptr);
  // The count tells what is kept. The banner is fetched once for two calls (1), the broken file
  // both times (3), and the huge one once (4), though it can't be shown.
  CHECK(asked == 1);
  for (int i = 0; i < 2; i++) CHECK(device.await(linkedPicture(url + "Broken.png")) == nullptr);
  CHECK(asked == 3);
  for (int i = 0; i < 2; i++) CHECK(device.await(linkedPicture(url + "Huge.png")) == nullptr);
  CHECK(asked == 4);

  std::filesystem::copy_file(picture, device.later + "/Late.png");
  const std::string file = engine::Device::get().dataFolder + "/remotetexture/" + sha256(url + "Late.png") + ".png";
  // The client writes a download to a ".part" file first. This link leads its writes to a device
  // that is always full, so they fail as on a full disk.
  std::filesystem::create_symlink("/dev/full", file + ".part");
  CHECK(device.await(linkedPicture(url + "Late.png")) == nullptr);
  // Both names are checked: the partial file must be gone, and must not have been renamed to the
  // finished one either.
  for (const char* rest : {"", ".part"}) CHECK_FALSE(std::filesystem::is_symlink(file + rest));
}
