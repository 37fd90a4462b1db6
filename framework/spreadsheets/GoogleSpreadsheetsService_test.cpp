/*
 * Tests signing in, reading and importing spreadsheets over real HTTP, against a small server that
 * runs on its own thread in the same process. The fixture points all the service's addresses at
 * that server, steps the engine until a task is done, and plays the browser during the sign-in.
 * The server records what it is sent, and heard() empties that record, so a check sees only the
 * requests since the previous call. The last test imports one spreadsheet several times into one
 * folder, so its steps build on each other.
 */
#include "framework/spreadsheets/GoogleSpreadsheetsService.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <atomic>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read_until.hpp>
#include <boost/asio/streambuf.hpp>
#include <boost/asio/write.hpp>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <thread>

#include "engine/core/Engine.h"
#include "engine/core/Time.h"
#include "framework/basics/TestFolder.h"
#include "framework/spreadsheets/BrowserReply.h"
#include "framework/spreadsheets/SheetImport.h"

using namespace Corvane::Core;
using boost::asio::ip::tcp;

namespace {
// Stands in for the identity provider, the list of files and the spreadsheets.
class StandIn {
 public:
  StandIn() : m_Acceptor(m_Context, {boost::asio::ip::address_v4::loopback(), 0}), m_Thread([this] { serve(); }) {}
  ~StandIn() {
    // The thread may be blocked in accept(), so the flag is set first, and a connection then wakes
    // the thread to see it. Without that connection, join() could wait forever.
    m_IsOver = true;
    boost::system::error_code ignored;
    tcp::socket(m_Context).connect(m_Acceptor.local_endpoint(), ignored);
    m_Thread.join();
  }
  std::string url() const { return "http://127.0.0.1:" + std::to_string(m_Acceptor.local_endpoint().port()); }
  std::string heard() {
    std::lock_guard lock(m_Mutex);
    return std::exchange(m_Heard, "");
  }

 private:
  // The order of these checks counts: the sign-in has no access token yet, so it is answered
  // before one is demanded. Any other request without the token gets text that isn't JSON.
  static std::string answer(const std::string& request) {
    if (request.starts_with("POST /o/oauth2/token"))
      return R"({"access_token": "key", "token_type": "Bearer", "expires_in": 3600, "refresh_token": "more keys"})";
    if (request.find("Authorization: Bearer key") == request.npos) return "nobody";
    if (request.starts_with("GET /drive/v3/files?")) return R"({"files": [{"id": "7", "name": "Heroes"}]})";
    if (request.find("/values/") != request.npos) return R"({"values": [["a", "b"], ["c"]]})";
    if (request.find("includeGridData") != request.npos)
      return R"({"sheets": [{"properties": {"title": "WeaponLevels"}, "data": [{"rowData": [
        {"values": [{"formattedValue": "Level"}, {"formattedValue": "Xp"}, {}]},
        {"values": [{"formattedValue": "int"}, {"formattedValue": "int"}]}, {},
        {"values": [{}, {"formattedValue": "a note"}]},
        {"values": [{"formattedValue": "1"}, {"formattedValue": "12"}]}]}]},
        {"properties": {"title": "Ideas"}}]})";
    return R"({"sheets": [{"properties": {"title": "Heroes", "gridProperties": {"rowCount": 40, "columnCount": 12}}}]})";
  }
  void serve() {
    while (true) {
      tcp::socket guest = m_Acceptor.accept();
      if (m_IsOver) return;
      boost::asio::streambuf buffer;
      boost::asio::read_until(guest, buffer, "\r\n\r\n");
      const std::string request(static_cast<const char*>(buffer.data().data()), buffer.size());
      {
        std::lock_guard lock(m_Mutex);
        m_Heard += request;
      }
      const std::string text = answer(request);
      boost::asio::write(guest, boost::asio::buffer("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " +
                                                    std::to_string(text.size()) + "\r\n\r\n" + text));
    }
  }
  boost::asio::io_context m_Context;
  tcp::acceptor m_Acceptor;
  std::atomic<bool> m_IsOver = false;
  std::mutex m_Mutex;
  std::string m_Heard;
  // Must stay the last member: they are initialized in this order, and the thread uses the others
  // at once.
  std::thread m_Thread;
};

struct Sheets {
  engine::Engine engine;
  TestFolder folder;
  StandIn online;
  std::string file = folder.path / "tokens";
  GoogleSpreadsheetsService service = open();

  GoogleSpreadsheetsService open() {
    // Each open() sets the clock back to 1000, so a token that is valid for 3600 seconds runs out
    // around 4600.
    engine::Time::setDate(1000);
    return {{.clientId = "tool",
             .clientSecret = "hush",
             .accounts = online.url(),
             .drive = online.url(),
             .spreadsheets = online.url()},
            file};
  }
  template <class T> T await(engine::Task<T> task) {
    // Gives up after 5000 steps: 50 seconds of engine time, and at least 2.5 real ones. The pause
    // leaves the server's thread time to answer.
    for (int i = 0; i < 5000 && !task.isDone(); i++) {
      engine.step(0.01);
      usleep(500);
    }
    REQUIRE(task.isDone());
    return task.result();
  }
  // Plays the browser in which somebody agrees to the sign-in. Before the real answer, it sends a request for the
  // page's icon and a forged answer, which the service must ignore.
  static void browse(const std::string& address) {
    const std::string state = address.substr(address.find("&state=") + 7, 32);
    // The real answer comes last, with its parameters in another order and the slash of its code
    // written as %2F.
    for (const std::string& path : {std::string("/favicon.ico"), std::string("/?code=stolen&state=guessed"),
                                    "/?state=" + state + "&code=4%2Fabc"}) {
      boost::asio::io_context context;
      tcp::socket socket(context);
      socket.connect({boost::asio::ip::address_v4::loopback(), GoogleSpreadsheetsService::PORT});
      boost::asio::write(socket, boost::asio::buffer("GET " + path + " HTTP/1.1\r\n\r\n"));
    }
  }
};
}  // namespace

TEST_CASE_FIXTURE(Sheets, "somebody signs in once, and the tool reads what he may read") {
  CHECK(!service.IsAuthorized());
  CHECK_THROWS(await(service.GetSpreadsheets("")));
  Cancellation stop;
  CHECK(await(service.signIn(&browse, stop)));
  const std::string asked = online.heard();
  // The record begins with the token request, so the GetSpreadsheets() before the sign-in sent
  // nothing to the server.
  CHECK(asked.find("POST /o/oauth2/token") == 0);
  CHECK(std::filesystem::status(file).permissions() ==
        (std::filesystem::perms::owner_read | std::filesystem::perms::owner_write));

  CHECK(await(service.GetSpreadsheets("and name = 'Heroes'")).at(0).ToString() == "Heroes (7)");
  // The access token is "key". It may only be sent in a header, not as a parameter of the address (`key&`).
  CHECK(online.heard().find("key&") == std::string::npos);
  const SheetInfoItem tab = await(service.GetSpreadsheetInfo("7")).at(0);
  CHECK(tab.ToString() == "Heroes (40 Rows, 12 Columns)");
  CHECK(await(service.GetSheetData("7", tab.GetA1Range())) == Spreadsheet::Lines{{"a", "b"}, {"c"}});
  // 12 columns and 40 rows give Heroes!A1:L40, as L is the 12th letter. The exclamation mark and
  // the colon are escaped.
  CHECK(online.heard().find("/v4/spreadsheets/7/values/Heroes%21A1%3AL40?") != std::string::npos);

  // The next run uses the stored tokens, and renews the access token once it has expired.
  GoogleSpreadsheetsService next = open();
  CHECK(!next.expired());
  // This is past 4600. The record was emptied above, so the renewal has to be the first request in
  // it.
  engine::Time::setDate(9000);
  CHECK(next.expired());
  await(next.GetSpreadsheets(""));
  CHECK(online.heard().find("POST /o/oauth2/token") == 0);

  stop.cancel();
  // This browser never answers, so it is the cancelled stop that ends the sign-in, with false.
  CHECK(!await(service.signIn([](const std::string&) {}, stop)));
}

TEST_CASE("ranges are named as spreadsheets name them") {
  // Column names have no zero digit: Z (26) is followed by AA (27), and 702 = 26 * 26 + 26 is the
  // last name of two letters. Zero columns are named like one.
  for (auto [columns, name] : {std::pair(0, "A"), {1, "A"}, {26, "Z"}, {27, "AA"}, {702, "ZZ"}, {703, "AAA"}})
    CHECK(SheetInfoItem{"T", 0, columns}.GetA1Range() == std::string("T!A1:") + name + "0");
}

TEST_CASE_FIXTURE(Sheets, "imported tabs take the place of tables, all or none") {
  folder.write("tables/ConfigurationsData.json",
               R"({"configurationList": [{"name": "WeaponLevels", "timestamp": 4},
                                         {"name": "FastLevels", "timestamp": 2, "class": "WeaponLevels"}],
                   "includedConfigs": {"version": "1.0", "timestamp": 6}})");
  folder.write("tables/WeaponLevels.json", R"([["Level", "Xp"], ["int", "int"], ["1", "7"]])");
  folder.write("tables/FastLevels.json", R"([["like WeaponLevels"]])");
  Cancellation stop;
  CHECK(await(service.signIn(&browse, stop)));
  Spreadsheet online = await(service.DownloadSpreadsheet("7"));

  const SheetImport done = importSheets(online, folder.path / "tables");
  CHECK(done.mistakes == std::vector<std::string>());
  CHECK(done.written == std::vector<std::string>{"WeaponLevels"});
  CHECK(done.ignored == std::vector<std::string>{"Ideas"});
  // The empty row and the note, whose first cell is empty, were dropped before the import, which
  // keeps all rows it gets. The first column is 9 wide: 7 characters for the quoted Level, a comma
  // and a space.
  CHECK(folder.read("tables/WeaponLevels.json") ==
        "[[\"Level\", \"Xp\"],\n [\"int\",   \"int\"],\n [\"1\",     \"12\"]]\n");
  const std::string list = folder.read("tables/ConfigurationsData.json");
  // One more than the highest timestamp above, the 6 of includedConfigs.
  CHECK(list.find(R"({"name": "WeaponLevels", "timestamp": 7,)") != list.npos);
  CHECK(list.find(R"({"name": "FastLevels", "timestamp": 7,)") != list.npos);  // based on WeaponLevels, which changed

  // Replaces the ignored tab. Its header is the second line, because the first names the table it
  // builds on. Empty cells at the end of both are cut off.
  online.sheets[1] = {"FastLevels", {{"like WeaponLevels", ""}, {"Level", "Xp", ""}, {"int", "int"}, {"2", "5"}}};
  // The list doesn't have this table yet, but makeTable() knows its name, so the import adds an
  // entry.
  online.sheets.push_back(
      {"WeaponUpgrades", {{"UpgradeType", "UpgradeValue", "Chance"}, {"string", "int", "int"}, {"aim", "1", "5"}}});
  CHECK(importSheets(online, folder.path / "tables").mistakes == std::vector<std::string>());
  CHECK(folder.read("tables/FastLevels.json") ==
        "[[\"like WeaponLevels\"],\n [\"Level\", \"Xp\"],\n [\"int\",   \"int\"],\n [\"2\",     \"5\"]]\n");
  const std::string newest = folder.read("tables/ConfigurationsData.json");
  CHECK(newest.find(R"({"name": "WeaponUpgrades", "timestamp": 8,)") != newest.npos);

  online.sheets[0].data[2][1] = "a lot";
  CHECK(importSheets(online, folder.path / "tables").mistakes ==
        std::vector<std::string>{"WeaponLevels.json:3: Xp: 'a lot' is not a whole number"});
  // One mistake keeps the whole trial copy out of the folder, so the list is unchanged too.
  CHECK(folder.read("tables/ConfigurationsData.json") == newest);
}
