// Which offers open by themselves in the menu, with the real game server.
#include <doctest/doctest.h>

#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/offers/OffersManager.h"
#include "game/shop/popups/OfferPopUpManager.h"
#include "playtests/journey/HomeServices.h"

using namespace QV;
using namespace QV::Meta;
using Server::Currency;

// Checks which offers the menu opens unasked, and in what order. The first case computes bare
// pop-up values, where the smaller one comes first; the second lives through battles against the
// server. There each handler on the bus writes down what opened and after how many battles, then
// `play` and `comeHome` take turns and the checks read these two lists. Showing a pop-up doesn't
// mark it as seen, so the handlers for offers and calendars do that themselves.
TEST_CASE("what ends soon, and then what costs real money, opens first") {
  const std::vector<int32_t> limits{3600, 86400};
  const Server::Cost money{Currency::RealMoney}, gold{Currency::Gold};
  auto value = [&](int worth, int64_t end, const Server::Cost& cost) {
    return OfferPopUpManager::ComputePopUpValue(limits, 0, worth, end, cost);
  };
  // The worth of 500 is taken off, and 210000 more for ending within the first limit and costing
  // real money. The next offer ends after both limits and costs Gold, so only its worth of 900
  // counts.
  CHECK(value(500, 1800, money) == INT32_MAX - 210500);
  CHECK(value(900, 172800, gold) == INT32_MAX - 900);
  CHECK(value(500, 1800, gold) < value(500, 7200, money));
  CHECK(value(500, 7200, money) < value(900, 7200, gold));
}

TEST_CASE_FIXTURE(HomeServices, "the first offer opens after the third battle, and the same one only after ten more") {
  auto& popUps = service<OfferPopUpManager>();
  // Another account has seen the starter pack on this device.
  container().get<Corvane::Core::PersistenceModule>().Save(
      PopUpData{.playerId = "another", .lastReminder = "StarterPack"});
  await(popUps.InitAsync());
  auto& offers = service<OffersManager>();
  std::vector<std::string> opened;
  std::vector<int> after;  // after how many battles each offer opened
  int battles = 0;
  bus().GetEvent<Events::OpenOffer>().Subscribe(&*player, [&](const Events::OpenOffer& offer) {
    opened.push_back(offer.fullId);
    after.push_back(battles);
    offers.SetSpecialOfferShown(offer.fullId);  // as the offer's dialog does
  });
  // It holds references, so the copies in the handlers below still write to the test's own lists
  // and read the current number of battles.
  const auto note = [&](const char* what) {
    opened.push_back(what);
    after.push_back(battles);
  };
  bus().GetEvent<Events::OpenPassOffer>().Subscribe(&*player, [=](auto&) { note("pass"); });
  bus().GetEvent<Events::OpenVipOffer>().Subscribe(&*player, [=](auto&) { note("VIP"); });
  auto& calendars = service<CalendarsManager>();
  bus().GetEvent<Events::OpenCalendar>().Subscribe(&*player, [&, note](const Events::OpenCalendar& calendar) {
    note("calendar");
    calendars.SetCalendarSeen(calendar.calendarId);
  });
  auto comeHome = [&] {
    publish(Events::GameFlowEnterMenu{});
    while (popUps.isDue()) CHECK(await(popUps.Show()));
  };
  auto play = [&] {
    // `++battles` gives each battle an id of its own and keeps the count in step with what the
    // server is told.
    auto end = std::make_shared<Server::BattleEndServerAction>(Server::BattleEndServerAction::Battle{
        .place = 3, .battleId = std::to_string(++battles), .analyticsName = "Deathmatch", .heroId = "Sarah"});
    await(container().get<Corvane::Core::ServerModule>().LoadRequest(end));
    refresh();
  };
  for (int i = 0; i < 2; i++) play(), comeHome();
  CHECK(opened.empty());
  play();
  REQUIRE(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>{})->isSuccess());
  // The offer was started on the server alone, so the client needs a download to learn of it
  // before the menu opens.
  refresh();
  comeHome();
  CHECK(opened == std::vector<std::string>{"StarterPack"});
  comeHome();
  CHECK(opened.size() == 1);
  play(), comeHome();  // only one pop-up opens after each battle: now it is the calendar's turn
  CHECK(opened.back() == "calendar");

  for (int i = 0; i < 40; i++) play(), comeHome();
  for (const char* reminder : {"pass", "VIP"}) CHECK(std::ranges::count(opened, reminder) > 0);
  CHECK(std::ranges::count(opened, "calendar") > 1);  // it opens again, as a present waits in it
  // Only neighbours are compared: a calendar that follows a calendar opened after battle 14 may
  // come after battle 24 at the earliest, while a different offer may come sooner. The inner
  // brackets are needed, as doctest can't take `||` apart.
  for (size_t i = 1; i < opened.size(); i++) CHECK((opened[i] != opened[i - 1] || after[i] >= after[i - 1] + 10));
}
