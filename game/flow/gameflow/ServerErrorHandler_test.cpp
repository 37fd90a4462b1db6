/*
 * Publishes server errors on an event bus and checks what the handler makes of them, written as
 * one string of words. The Errors fixture puts the handler into a scene, with Player in place of
 * the game flow, and its subscriptions add a word to heard for dialogs, covers and other events.
 * after() sends one error, lets time pass, presses the button of the latest dialog and returns the
 * words, so that their order is checked, too. Doctest builds a new fixture for each test case.
 */
#include "game/flow/gameflow/ServerErrorHandler.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/gui/GenericDialog.h"
#include "framework/server/GameServerErrors.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/requests/PlayerDataRequest.h"

using namespace Corvane::Core;
using namespace QV;
using namespace Server;

namespace {
struct Player : engine::Referable, Meta::IErrorDialogs {
  // A battle alone keeps dialogs away here. As canAutoRetryEddorDialog() stays true, the handler
  // may send a request again by itself once its patience of 10 s is over.
  bool canShowServerErrorDialog() const override { return !isInBattle; }
  bool canAutoRetryEddorDialog() const override { return true; }
  bool isSessionAnswered() const override { return isPlaying; }
  bool isInBattle = false, isPlaying = true;
};

struct Errors {
  HeardLog log;
  engine::Engine engine;
  EventAggregator bus;
  Player player;
  engine::Object& object = engine::Object::create("Errors");
  std::string heard;
  std::function<void()> press;

  Errors() {
    engine::Container container;
    container.bind(bus);
    container.bind(player);
    container.bind(engine::Object::create("Texts").add<LocalizationModule>());
    container.bind(object.add<Corvane::Core::Scene>());
    object.add<Meta::ServerErrorHandler>();
    container.inject(object);
    engine.step(0.05);  // the scene starts its services
    bus.GetEvent<Gui::GenericDialogData>().Subscribe(&player, [this](const Gui::GenericDialogData& dialog) {
      heard += dialog.titleText + "/" + dialog.buttonTitle + " ";
      press = dialog.mainButtonAction;
    });
    // The handler gives a clan message an empty buttonAction and cancels the request in answered,
    // so it's answered that has to be called here.
    bus.GetEvent<Gui::Clan::ClanGenericSettings>().Subscribe(&player, [this](const auto& message) {
      heard += "clan " + message.text1 + "/" + message.buttonText + " ";
      press = message.answered;
    });
    bus.GetEvent<Events::UpdateDialogNeeded>().Subscribe(
        &player, [this](auto& event) { heard += event.isMaintenance ? "maintenance " : "update "; });
    bus.GetEvent<RelogEvent>().Subscribe(&player, [this](auto&) { heard += "unload "; });
    bus.GetEvent<Events::StartLoading>().Subscribe(&player, [this](auto&) { heard += "cover "; });
  }
  // With 0 seconds no frame runs, so only what the handler does at once, while the error is being
  // published, can be heard. The listeners sit on the error itself, because Retry() and Cancel()
  // are called on it.
  std::string after(const ServerError& error, double seconds) {
    heard.clear();
    press = nullptr;
    error.retried.add(&player, [this] { heard += "retry "; });
    error.canceled.add(&player, [this] { heard += "cancel "; });
    bus.Publish(error);
    for (double time = 0; time < seconds; time += 0.05) engine.step(0.05);
    // Stays empty if no dialog came, or if the dialog has no action, as with a ban.
    if (press) press();
    return heard;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Errors, "every kind of error has its answer") {
  // ProcessFatalError cancels after 0.5 s, so nothing is heard at 0.4 s. This error is gone at the
  // end of the statement, and the next check hears one cancel, not two.
  CHECK(after(FatalServerError("", true), 0.4) == "");
  CHECK(after(FatalServerError("", true), 0.6) == "cancel ");
  // The random delay is at most 0.25 s, so 0.3 s is enough.
  CHECK(after(AutoRetryError("ID_TooManyServerRequests"), 0.3) == "retry ");
  CHECK(after(SilentServerError("ID_Sorry", "ID_No", 1), 1) == "");
  CHECK(after(InfoServerError("ID_Sorry", "ID_No", 1), 0) == "ID_Sorry/ID_Ok ");
  CHECK(after(NameAlreadyTakenServerError("ID_Taken", {}), 0) == "ID_Error/ID_Ok ");
  CHECK(after(PlayerBannedServerError("{}"), 0.6) == "unload ID_ACCOUNT_HAS_BEEN_BANNED/ ");
  CHECK(after(MaintenanceServerError({}), 0.6) == "unload maintenance ");
  CHECK(after(ServerNetworkError(-1), 0) == "ID_Error/ID_Retry retry ");
  CHECK(after(OldClientServerError("", {}), 0) == "update ");
  CHECK(after(ServerParsingError(), 0) == "cover ID_Error/ID_Relog cancel ");
  CHECK(after(ClanServerError("ID_No", false, ClanServerError::DataRefresh::ClanData), 0) ==
        "cover clan ID_No/ID_RefreshClan cancel ");
  // This one goes through tellOfClan without a waiting request: no cover comes first, and closing
  // the message cancels nothing.
  CHECK(after(ClanJoinFail("ID_Full"), 0) == "clan ID_Full/ID_Ok ");
}

TEST_CASE_FIXTURE(Errors, "whoever has played on another device is told only if he plays on this one, too") {
  const AccountUsedOnOtherDeviceServerError first("ID_Elsewhere", {}), second("ID_Elsewhere", {}),
      third("ID_Elsewhere", {});
  player.isPlaying = false;  // makes isSessionAnswered() false, as it is when the game has just been resumed
  CHECK(after(first, 0.6) == "cancel ");
  player.isInBattle = true;  // the error waits for the battle's end, as its canRetry is false
  CHECK(after(second, 20) == "");
  player.isInBattle = false;
  // 0.7 s: the waiting handler has to notice the end of the battle, and ProcessFatalError then
  // takes another 0.5 s.
  for (int i = 0; i < 14; i++) engine.step(0.05);
  CHECK(heard == "cancel ");
  player.isPlaying = true;
  CHECK(after(third, 0.6) == "cover ID_Error/ID_Relog cancel ");
}

TEST_CASE_FIXTURE(Errors,
                  "a player in a battle is left in peace: what can be tried again is, the rest waits for the menu") {
  player.isInBattle = true;
  ServerNetworkError retried(-1);
  CHECK(after(retried, 9.8) == "");
  ServerNetworkError later(-1);
  // The first error has waited 9.8 s already, so its 10 s end early in this run, and those of the
  // second shortly before the run is over.
  CHECK(after(later, 10.2) == "retry retry ");  // both requests are tried again

  ServerParsingError waits;
  CHECK(after(waits, 20) == "");
  player.isInBattle = false;
  for (int i = 0; i < 2; i++) engine.step(0.05);
  // No cancel follows, as only after() presses the button.
  CHECK(heard == "cover ID_Error/ID_Relog ");
}
