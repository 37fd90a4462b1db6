/*
 * Drives ObbChecker with a fake device whose answers are plain fields, and records in did what the
 * checker asks of it. Phone is the fixture of both test cases, so each gets a fresh device,
 * registered as AndroidDevice::current only while that case runs.
 */
#include "framework/download/ObbChecker.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/TestFolder.h"

using namespace Corvane::Core;

namespace {
struct Phone : AndroidDevice {
  Phone() { current = this; }
  ~Phone() { current = nullptr; }
  int sdkLevel() const override { return sdk; }
  std::string packageName() const override { return "the.game"; }
  int versionCode() const override { return 7; }
  bool isStorageMounted() const override { return isMounted; }
  std::string storageFolder() const override { return folder.path; }
  std::string dataPath() const override { return data; }
  bool mayReadStorage() const override { return isAllowed; }
  void askToReadStorage() override { did += "asked "; }
  void restartMainActivity() override { did += "restarted "; }

  engine::Engine engine;
  TestFolder folder;
  int sdk = 23;
  bool isMounted = true, isAllowed = false;
  std::string data = "/data/app/base.apk", did;
};
}  // namespace

TEST_CASE_FIXTURE(Phone, "Android 6 and 7 read the store's content after a question and a restart") {
  const std::string file = "Android/obb/the.game/main.7.the.game.obb";
  CHECK(!ObbChecker::isMainObbInstalled());
  // Without this file, onCreated would return early, and none of the cases below could ask or
  // restart.
  folder.write(file, "content");
  CHECK(ObbChecker::GetMainObbPath() == (folder.path / file).string());
  struct {
    int sdk;
    bool isAllowed;
    const char *data, *did;
  } const CASES[]{{22, false, "base.apk", ""},
                  {25, false, "base.apk", ""},
                  {24, false, "main.7.obb", ""},
                  {23, true, "base.apk", "restarted "},
                  {23, false, "base.apk", "asked restarted "}};
  engine::Object& start = engine::Object::create("Start");
  for (const auto& each : CASES) {
    did.clear();
    sdk = each.sdk;
    isAllowed = each.isAllowed;
    data = each.data;
    auto& checker = start.add<ObbChecker>();
    CHECK(ObbChecker::isObbProperlyMounted() == (did != "asked "));  // false until the player has answered
    // Permission is still missing in the last case, so did stays "asked " here; only the second
    // call, with isAllowed true, adds "restarted ". In the other cases no question is pending, and
    // both calls return early.
    checker.onAppPaused(false);
    isAllowed = true;
    checker.onAppPaused(false);
    CHECK(ObbChecker::isObbProperlyMounted());
    CHECK(did == each.did);
  }
}

TEST_CASE_FIXTURE(Phone, "content in a place that can't be read isn't there") {
  isMounted = false;
  // Without mounted storage the path is empty, and std::filesystem::exists is false for an empty
  // path.
  CHECK(ObbChecker::GetMainObbPath() == "");
  CHECK(!ObbChecker::isMainObbInstalled());
}
