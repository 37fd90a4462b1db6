/*
 * Stores records in one run of the engine and reads them back in the next, for the open store and
 * the encrypted one alike, then tries the encryption by itself and the data objects that tell
 * observers of a load. The first test picks the store by the project's template, so both classes
 * must pass the same checks. The second needs no engine, but swaps the key that SecurePlayerPrefs
 * shares, and has to put it back.
 */
#include "framework/modules/PersistenceModule.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/modules/DataAccessObject.h"
#include "framework/modules/Project.h"
#include "framework/modules/SecurePlayerPrefs.h"
#include "tools/names/Fields.h"

using namespace Corvane::Core;

namespace {
struct Settings {
  std::string name;
  std::vector<int> volumes;
  bool music = true;
  FIELDS(name, volumes, music)
};
struct Friend {
  std::string id;
};
// The stored JSON has the key i for id, so renaming the C++ field leaves old records readable.
template <class Each> void fields(Friend& f, Each each) { each("i", f.id); }
JSON_RECORD(Settings)
JSON_RECORD(Friend)

struct Run {
  std::optional<engine::Engine> engine{std::in_place};
  PersistenceModule& store = Project::start().container().get<PersistenceModule>();
};

struct SettingsModel : DataAccessObject<SettingsModel, Settings> {
  void OnLoaded() override { title = m_RawData.name + "!"; }
  std::string title;
};
}  // namespace

TEST_CASE("records survive a restart, in the open and in the obfuscated store") {
  HeardLog log;
  TestFolder folder;
  for (std::string kind : {"PersistenceModule", "PersistenceModuleObfuscated"}) {
    CAPTURE(kind);
    folder.write("Project.template", "Project off + CoreManager + ModuleManager\n  Modules\n    Store " + kind + "\n");
    {
      Run run;
      run.store.Save(Settings{"Ada", {1, 2}, false});
      run.store.Save("best", Friend{"a-good-friend"});
    }
    Run run;
    CHECK(run.store.Load<Settings>().volumes == std::vector{1, 2});
    CHECK(run.store.Load<Friend>("best").id == "a-good-friend");
    CHECK(run.store.Load<Friend>().id == "");
    CHECK(run.store.Load("best") == R"({"i":"a-good-friend"})");

    run.store.saveText("Settings", R"({"name":"Eve"})");
    // Only the name is stored now, so the list keeps its one element: "Eve" and 1 make Eve1.
    Settings kept{"", {3}, false};
    run.store.loadInto(kept);
    CHECK(kept.name + std::to_string(kept.volumes.size()) == "Eve1");
    // Text cut off in the middle: Load() must return a new record, whose music is true by default,
    // and log one problem.
    run.store.saveText("Settings", "{\"name");
    CHECK(run.store.Load<Settings>().music);
    CHECK(log.problems.size() == 1);
    log.problems.clear();

    CHECK((folder.read("data/settings").find("a-good-friend") != std::string::npos) == (kind == "PersistenceModule"));
    run.store.ClearAllData();
    CHECK(folder.read("data/settings") == "");
  }
}

TEST_CASE("obfuscated values differ each time, and only the right key opens them") {
  std::string a = AESEncryption::Encrypt("Ada", "phone"), b = AESEncryption::Encrypt("Ada", "phone"), plain;
  CHECK(a != b);
  CHECK(AESEncryption::TryDecrypt(b, "phone", plain));
  CHECK(plain == "Ada");
  for (std::string damaged : {a.substr(0, 12), a.substr(0, 13), std::string("no!"), std::string()})
    CHECK_FALSE(AESEncryption::TryDecrypt(damaged, "phone", plain));
  // If this fixed text can't be decrypted any more, neither can the data that is stored on players' devices.
  CHECK(AESEncryption::TryDecrypt("AQEBAQEBAQEBAQEBAQEBAbrMAZPiMC+wuIUGUxOjTTM=", "phone", plain));
  CHECK(plain == "Ada Lovelace \xC3\xA9");
  // Names are stored as this hash in capital hex digits; a change to it would lose the records
  // already on devices.
  CHECK(SecurePlayerPrefs::GenerateMD5("Settings") == "C31C0A2E57ABBFFF7007A2C8259D9DD3");

  engine::SettingsFile settings("/nowhere/settings");
  SecurePlayerPrefs prefs(settings);
  prefs.SetString("name", "Ada");
  CHECK(settings.has(SecurePlayerPrefs::GenerateMD5("name")));
  std::string device = std::exchange(SecurePlayerPrefs::key(), "another phone");
  // A value under the wrong key reads as empty text, while a name that was never set gives
  // nullopt, as the last check shows.
  CHECK(prefs.GetString("name") == "");
  // With about one wrong key in 256, the cipher reports no error. TryDecrypt must refuse these keys, so many are tried.
  for (int i = 0; i < 2000; i++) CHECK_FALSE(AESEncryption::TryDecrypt(a, "phone " + std::to_string(i), plain));
  SecurePlayerPrefs::key() = "";
  CHECK_THROWS_WITH(prefs.HasKey("name"), "Please provide encryption key ");
  SecurePlayerPrefs::key() = device;
  CHECK(prefs.GetString("name") == "Ada");
  CHECK(prefs.GetString("other") == std::nullopt);
}

TEST_CASE("data objects tell their observers of each load") {
  HeardLog log;
  engine::Engine engine;
  SettingsModel model;
  int loads = 0;
  // Adding 1 or 10 shows which record came: Ada's gives 1, then the empty one has the title "!"
  // and makes it 11.
  model.Subscribe(&engine.scenes.active(), [&](SettingsModel& loaded) { loads += loaded.title == "Ada!" ? 1 : 10; });
  model.LoadObject(Settings{"Ada"});
  CHECK(loads == 1);
  model.LoadObject({});
  CHECK(loads == 11);
  // A record of another class throws before the observer is called, so the count stays.
  CHECK_THROWS(model.LoadObject(Friend{}));
  CHECK(loads == 11);
  CHECK(log.problems.size() == 2);
  CHECK(log.problems[0].starts_with("Can not load null data for: "));
}
