#include "game/shop/popups/OfferPopUpManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "framework/content/Constants.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/gui/GUIModule.h"
#include "framework/store/IAPModule.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Meta {

COMPONENT(OfferPopUpManager)

// An offer that ends at once isn't worth a window.
static bool isWorthAWindow(const OfferPackDataRaw& pack, double now) {
  constexpr double ENDS_SOON = 60;  // seconds
  return pack.expireTimestamp < 1 || double(pack.expireTimestamp) > now + ENDS_SOON;
}

void OfferPopUpManager::Construct() { m_Random = RandomSession(engine::Random::between(0, INT32_MAX)); }
engine::Task<> OfferPopUpManager::InitAsync() {
  m_PopUpData = m_Persistence->Load<PopUpData>();
  hear<Events::GameFlowEnterMenu>([this](auto&) {
    m_Triggered.clear();
    m_IsDue = true;
  });
  hear<Events::SessionStarted>([this](auto&) {
    m_NextBattleReminder = m_NextBattlePopUp = 0;
    m_IsDue = true;
  });
  hear<Events::OfferStarted>([this](const Events::OfferStarted& started) {
    // A pop-up that is already due isn't reserved for the offer that has just started.
    if (m_IsDue) return;
    m_Triggered = started.packId;
    m_IsDue = true;
  });
  co_return;
}

bool OfferPopUpManager::canPay() const {
  return !m_Store || m_Store->initializationState() == Corvane::Core::IAPModule::InitState::Success;
}
bool OfferPopUpManager::isOnMainScreen() const {
  const Corvane::Core::GUIScreen* screen = m_GuiModule ? m_GuiModule->currentScreen.get() : nullptr;
  return !screen || screen->object().name() == "MainScreen";
}

// With another account, all counts begin anew. Data without a player's id belong to whoever plays now.
void OfferPopUpManager::followPlayer() {
  const std::string& player = m_PlayerManager->data.playerId();
  const std::string former = std::exchange(m_PopUpData.playerId, player);
  if (former.empty() || former == player) return;
  m_PopUpData = {.playerId = player};
  m_NextBattleReminder = m_NextBattlePopUp = 0;
}

// While the schedule of a new player's first offers runs, only these are shown, and offers that have just begun.
engine::Task<bool> OfferPopUpManager::Show() {
  m_IsDue = false;
  followPlayer();
  const int battles = playedBattles();
  std::vector<OfferPopuperConfigHelper> schedule;
  readJsonText(stringConstant(m_Tables->tables(), "OfferPopuper"), schedule);
  std::string wanted = std::exchange(m_Triggered, "");
  for (const OfferPopuperConfigHelper& entry : schedule)
    if (wanted.empty() && entry.battle == battles) wanted = entry.pack;
  if (wanted == m_PopUpData.lastReminder) wanted.clear();  // the player has just seen it
  const bool isOver = schedule.empty() || schedule.back().battle < battles;
  if (wanted.empty() && (!isOver || battles < m_NextBattlePopUp)) co_return true;
  const bool canRemind = wanted.empty() && battles >= m_NextBattleReminder;
  if (!showNew(wanted) && canRemind) showReminder();
  co_return true;
}

bool OfferPopUpManager::showNew(const std::string& packId) {
  std::optional<PopUp> found;
  if (const RuningCalendar* calendar = m_Calendars ? m_Calendars->GetBestNewCalendar() : nullptr;
      calendar && packId.empty())
    found = popUpOf(*calendar);
  else found = newOffer(packId);
  if (!found) return false;
  m_NextBattlePopUp = playedBattles() + 1;
  UpdateRemindBattles();
  found->open();
  SaveData(found->id, 1);
  return true;
}

std::optional<OfferPopUpManager::PopUp> OfferPopUpManager::newOffer(const std::string& packId) const {
  const double now = m_PlayerManager->serverTime.currentTimeStamp();
  std::optional<PopUp> best;
  int most = -1;
  for (const OfferPackDataRaw& pack : m_Offers->record().activeOffers) {
    const bool isMeant = packId.empty() || (pack.packId == packId && isWorthAWindow(pack, now));
    if (!isMeant || pack.shown || pack.validFromBattle > playedBattles()) continue;
    const auto offer = m_Offers->GetOffer(pack.fullId());
    if (!offer) continue;
    constexpr int REAL_MONEY = 10000;
    const int rating = offer->GetPurchaseValue() + (offer->GetCost().isInapp() ? REAL_MONEY : 0);
    if (packId.empty() && rating <= most) continue;
    most = rating;
    best = popUpOf(*offer);
  }
  return best;
}

OfferPopUpManager::PopUp OfferPopUpManager::popUpOf(const SpecialOfferClient& offer) const {
  return {.id = offer.fullId(),
          .open = [this, id = offer.fullId()] { m_EventAggregator->Publish(Events::OpenOffer{id}); },
          .value = rank(offer.GetPurchaseValue(), offer.offer().expireTimestamp, offer.GetCost()),
          .firstCount = 0};
}
OfferPopUpManager::PopUp OfferPopUpManager::popUpOf(const RuningCalendar& calendar) const {
  const int64_t end = calendar.GetExpireTime();
  return {.id = "-calendar:" + calendar.calendarId,
          .open = [this, id = calendar.calendarId] { m_EventAggregator->Publish(Events::OpenCalendar{id}); },
          .value = rank(calendar.GetValue(), end < 0 ? INT64_MAX : end, calendar.nextTier()->cost),
          .firstCount = 0};
}
int32_t OfferPopUpManager::rank(int32_t worth, int64_t end, const Server::Cost& cost) const {
  const auto limits = numberList(m_Tables->tables(), "ReminOfferPopUpTimeGoups");
  return ComputePopUpValue(limits, int64_t(m_PlayerManager->serverTime.currentTimeStamp()), worth, end, cost);
}

int32_t OfferPopUpManager::ComputePopUpValue(const std::vector<int32_t>& limits, int64_t now, int32_t baseVal,
                                             int64_t expireTimestamp, const Server::Cost& cost) {
  constexpr int32_t A_LIMIT = 100000, REAL_MONEY = 10000;
  const auto first = std::ranges::find_if(limits, [&](int32_t limit) { return expireTimestamp - now < limit; });
  const int32_t score = baseVal + int32_t(limits.end() - first) * A_LIMIT + (cost.isInapp() ? REAL_MONEY : 0);
  return INT32_MAX - score;
}

std::vector<OfferPopUpManager::PopUp> OfferPopUpManager::reminders() {
  std::vector<PopUp> all;
  for (IReminder* reminder : m_Reminders)
    if (reminder->canRemind()) all.push_back({reminder->reminderId(), [=] { reminder->remind(); }});
    else m_PopUpData.popUpCount.erase(reminder->reminderId());  // can't be bought now: the next time, it counts as new
  if (m_Offers->showSkipAdsOffer() && playedBattles() > generalNumber(m_Tables->tables(), "InterstitialBattlesFirts"))
    if (const auto offer = m_Offers->GetSkipAdsOffer()) all.push_back({offer->fullId(), popUpOf(*offer).open});
  for (const SpecialOfferClient& offer : m_Offers->GetActiveSpecialOffers()) all.push_back(popUpOf(offer));
  if (m_Calendars)
    for (const RuningCalendar* calendar : m_Calendars->GetAllActiveCalendars())
      if (m_Calendars->CanBuyAnything(*calendar)) all.push_back(popUpOf(*calendar));
  std::ranges::stable_sort(all, {}, &PopUp::value);
  return all;
}

void OfferPopUpManager::showReminder() {
  const std::vector<PopUp> all = reminders();
  const PopUp* best = nullptr;
  int least = INT32_MAX;
  for (const PopUp& each : all) {
    const auto next = m_PopUpData.popUpNext.find(each.id);
    const bool isTooEarly = next != m_PopUpData.popUpNext.end() && next->second > playedBattles();
    const int count = m_PopUpData.popUpCount.try_emplace(each.id, each.firstCount).first->second;
    if (each.id == m_PopUpData.lastReminder || isTooEarly || count >= least) continue;
    least = count;
    best = &each;
  }
  if (!best && m_PopUpData.lastReminder.empty()) return;
  UpdateRemindBattles();
  if (best) best->open();
  SaveData(best ? best->id : "", best ? least + 1 : 0);
}

void OfferPopUpManager::UpdateRemindBattles() {
  const int least = generalNumber(m_Tables->tables(), "OfferReminBattlesMin");
  const int most = generalNumber(m_Tables->tables(), "OfferReminBattlesMax");
  m_NextBattleReminder = playedBattles() + m_Random.nextInt(least, std::max(least, most) + 1);
}
void OfferPopUpManager::SaveData(const std::string& fullId, int count) {
  m_PopUpData.lastReminder = fullId;
  if (!fullId.empty()) {
    engine::logInfo("#OFFERS-POPUP# " + fullId);
    m_PopUpData.popUpCount[fullId] = count;
    const auto* delay = m_Tables->tables().need<GeneralNumbers>().GetRow("OfferAgainBattleDelay");
    m_PopUpData.popUpNext[fullId] = playedBattles() + (delay ? delay->Value : 10);
  }
  m_Persistence->Save(m_PopUpData);
}

}  // namespace QV::Meta
