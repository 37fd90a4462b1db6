// A player on his second phone, on which he has already begun as somebody else.
#include <doctest/doctest.h>

#include "framework/accounts/Authentication.h"
#include "game/accounts/AccountOffer.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;

namespace {
// Plays two phones in one run. A phone is no more than a data folder here, so changing the folder
// and restarting the game is enough to hold another device.
struct TwoPhones : HomeRun {
  Corvane::Core::FirebaseAccount account() { return container().get<Corvane::Core::Authentication>().primaryAccount(); }
  // The card counts only if it names this very player and the primary account is no longer a
  // guest's. The tests wait for this before anything else, since the offers and settings below
  // build on it.
  bool hasCard() {
    auto card = Meta::GameAccountManager::GetPlayerInfo(account());
    return card && card->playerId == player->data.playerId() && !account().isGuestAccount();
  }
  // The player goes on with another phone, on which he is signed in to the same platform.
  void takeNextPhone() {
    // `former` is a copy, so it keeps the old path when dataFolder is overwritten below.
    const std::string former = engine::Device::get().dataFolder, next = former + "-next";
    std::filesystem::create_directories(next);
    // Only the platform's sign-in goes along. The rest of the new folder stays empty, so the game
    // begins there with a new player on the same platform account.
    std::filesystem::copy_file(former + "/platforms", next + "/platforms");
    engine::Device::get().dataFolder = next;
    // The restart has to come after the folder has changed, or the game would start again from the
    // first phone's data.
    restart();
    enterHome();
  }
};
}  // namespace

TEST_CASE_FIXTURE(TwoPhones, "the settings show both players, and lead from one to the other") {
  REQUIRE(waitFor([&] { return hasCard(); }));
  const std::string first = player->data.playerId();
  // Reads the dialog that was opened last. The list must not be empty, so call it only after
  // waitToSee has found a dialog.
  const auto question = [this] {
    const auto& dialog = container().get<Corvane::Core::GUIModule>().visibleDialogs.back();
    return dialog->object().find("Question")->get<engine::Label>()->text();
  };
  // The offer gives a name and no level, which is why the question speaks of level 0.
  publish(Events::AccountRestoreOffer{{.name = "Anna"}, account()});
  REQUIRE(waitToSee("AccountRestoreDialog"));
  CHECK(question() == "Play on as Anna, level 0? You can switch back at any time.");

  takeNextPhone();
  const std::string second = player->data.playerId();
  CHECK(second != first);
  REQUIRE(waitToSee("AccountRestoreDialog"));  // the dialog opens by itself
  CHECK(question().ends_with("What you reached on this device will be lost."));
  // Five taps 0.2 seconds apart cover the first second of the dialog. They hit Yes, yet must not
  // be taken for an answer: the player has to be the second one still at the end.
  for (int taps = 0; taps < 5; taps++) {  // he still taps what lay there before
    CHECK(run.tap("AccountRestoreDialog/Window/Yes"));
    run.wait(0.2);
  }
  // After half a second without a touch the dialog has to obey, so this one tap on No closes it.
  run.wait(0.5);
  CHECK(run.tap("AccountRestoreDialog/Window/No"));
  CHECK(waitToSee("AccountRestoreDialog", false));
  CHECK(player->data.playerId() == second);

  menu->open("SettingsDialog");
  REQUIRE(waitToSee("SettingsDialog/Accounts"));
  CHECK(run.tap("SettingsDialog/Accounts"));
  REQUIRE(waitToSee("SettingsSocialPage/OtherAccounts/Card"));
  // The second player is the one being played, so his card offers no switch and is marked as a
  // guest's.
  CHECK_FALSE(isSeen("SettingsSocialPage/MainAccount/Switch"));
  CHECK(isSeen("SettingsSocialPage/MainAccount/Guest"));
  CHECK(run.tap("SettingsSocialPage/OtherAccounts/Card/Switch"));
  REQUIRE(waitToSee("AccountRestoreDialog"));  // it asks first, as nobody can come back to a guest's account
  CHECK(run.tap("AccountRestoreDialog/Window/Yes"));
  CHECK(waitFor([&] { return player->data.playerId() == first; }));
}

TEST_CASE_FIXTURE(TwoPhones, "the settings show the level that the player has just reached") {
  REQUIRE(waitFor([&] { return hasCard(); }));
  grant(Server::RewardType::PlayerExperience, int(player->data.GetXpToLevelUp(2)), "");
  refresh();
  // Each call climbs one level and is awaited before the next, which leads from level 1 to the
  // level 3 that is read below.
  for (int i = 0; i < 2; i++) REQUIRE(await(player->data.DoLevelUpAsync()));
  menu->open("SettingsSocialPage");
  REQUIRE(waitToSee("SettingsSocialPage/MainAccount/Level"));
  CHECK(seen("SettingsSocialPage/MainAccount/Level").get<engine::Label>()->text() == "Level 3");
}

TEST_CASE_FIXTURE(TwoPhones, "whoever has signed out of his platform can sign in again") {
  REQUIRE(waitFor([&] { return hasCard(); }));
  menu->open("SettingsDialog");
  REQUIRE(waitToSee("SettingsDialog/Accounts"));
  CHECK(run.tap("SettingsDialog/Accounts"));
  REQUIRE(waitToSee("SettingsSocialPage/Platform"));
  run.wait(0.5);
  // Each tap brings about the text that the next round waits for. The third tap signs out once
  // more, so the loop ends with a player who is signed out.
  for (const char* offered : {"Sign out of Google Play", "Sign in with Google Play", "Sign out of Google Play"}) {
    CHECK(waitFor([&] {
      run.wait(0.1);
      return seen("SettingsSocialPage/Platform").get<engine::Label>()->text() == offered;
    }));
    run.tap("SettingsSocialPage/Platform");
  }
  const auto linkedText = [this] { return seen("SettingsDialog/Linked").get<engine::Label>()->text(); };
  // Read while the account page still lies on top, so that it can be compared with the text after
  // the page has closed.
  const std::string before = linkedText();
  run.key(engine::Key::Back);
  run.wait(0.5);
  CHECK(linkedText() != before);  // with the account page closed, the settings show that he has signed out
}
