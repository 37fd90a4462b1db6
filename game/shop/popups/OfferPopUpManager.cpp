#include "game/shop/popups/OfferPopUpManager.h"

#include <random>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/gui/GUIModule.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Meta {

COMPONENT(OfferPopUpManager)

// One that ends at once isn't worth a look.
static bool isWorthAWindow(const OfferPackDataRaw& pack, double now) {
  constexpr double ENDS_SOON = 60;  // seconds
  return pack.expireTimestamp < 1 || double(pack.expireTimestamp) > now + ENDS_SOON;
}

void OfferPopUpManager::Construct(PlayerManager& playerManager, TablesModule& tables, PersistenceModule& persistence,
                                  OffersManager& offers, GUIModule* gui, std::vector<IReminder*> reminders) {
  m_PlayerManager = playerManager;
  m_Tables = tables;
  m_Persistence = persistence;
  m_Offers = offers;
  m_GuiModule = gui;
  m_Reminders = std::move(reminders);
  m_Random = RandomSession(int32_t(std::random_device()()));
}
engine::Task<> OfferPopUpManager::InitAsync() {
  m_PopUpData = m_Persistence->Load<PopUpData>();
  Hear<Events::GameFlowEnterMenu>([this](auto&) { m_IsDue = true; });
  Hear<Events::SessionStarted>([this](auto&) {
    m_NextBattleReminder = m_NextBattlePopUp = 0;
    m_IsDue = true;
  });
  Hear<Events::OfferStarted>([this](const Events::OfferStarted& started) {
    m_Triggered = started.packId;
    m_IsDue = true;
  });
  co_return;
}

bool OfferPopUpManager::isOnMainScreen() const {
  const Corvane::Core::GUIScreen* screen = m_GuiModule ? m_GuiModule->currentScreen.get() : nullptr;
  return !screen || screen->object().name() == "MainScreen";
}

// While the schedule of the first offers runs, nothing else comes.
engine::Task<bool> OfferPopUpManager::Show() {
  m_IsDue = false;
  const int battles = playedBattles();
  std::vector<OfferPopuperConfigHelper> schedule;
  readJsonText(stringConstant(m_Tables->tables(), "OfferPopuper"), schedule);
  std::string wanted = std::exchange(m_Triggered, "");
  for (const OfferPopuperConfigHelper& entry : schedule)
    if (wanted.empty() && entry.battle == battles) wanted = entry.pack;
  if (wanted == m_PopUpData.lastReminder) wanted.clear();  // he has just seen it
  const bool isOver = schedule.empty() || schedule.back().battle < battles;
  if (wanted.empty() && (!isOver || battles < m_NextBattlePopUp)) co_return true;
  const bool canRemind = wanted.empty() && battles >= m_NextBattleReminder;
  if (!ShowNew(wanted) && canRemind) ShowReminder();
  co_return true;
}

bool OfferPopUpManager::ShowNew(const std::string& packId) {
  const double now = m_PlayerManager->serverTime.currentTimeStamp();
  std::optional<SpecialOfferClient> best;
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
    best = offer;
  }
  if (!best) return false;
  m_NextBattlePopUp = playedBattles() + 1;
  UpdateRemindBattles();
  Open(*best);
  SaveData(best->fullId(), 1);
  return true;
}

int32_t OfferPopUpManager::ComputePopUpValue(const std::vector<int32_t>& limits, int64_t now, int32_t baseVal,
                                             int64_t expireTimestamp, const Server::Cost& cost) {
  constexpr int32_t A_LIMIT = 100000, REAL_MONEY = 10000;
  const auto first = std::ranges::find_if(limits, [&](int32_t limit) { return expireTimestamp - now < limit; });
  const int32_t score = baseVal + int32_t(limits.end() - first) * A_LIMIT + (cost.isInapp() ? REAL_MONEY : 0);
  return INT32_MAX - score;
}

void OfferPopUpManager::ShowReminder() {
  const int battles = playedBattles();
  struct Candidate {
    std::string id;
    int32_t value;
    int firstCount;  // if it was never shown
    std::function<void()> open;
  };
  std::vector<Candidate> all;
  for (IReminder* reminder : m_Reminders)
    if (reminder->canRemind()) all.push_back({reminder->reminderId(), INT32_MIN, 1, [=] { reminder->Remind(); }});
    else m_PopUpData.popUpCount.erase(reminder->reminderId());  // the next bank or pass is a new one
  if (m_Offers->showSkipAdsOffer() && battles > generalNumber(m_Tables->tables(), "InterstitialBattlesFirts"))
    if (const auto offer = m_Offers->GetSkipAdsOffer())
      all.push_back({offer->fullId(), INT32_MIN, 1, [this, offer] { Open(*offer); }});

  const auto limits = numberList(m_Tables->tables(), "ReminOfferPopUpTimeGoups");
  const auto now = int64_t(m_PlayerManager->serverTime.currentTimeStamp());
  for (const SpecialOfferClient& offer : m_Offers->GetActiveSpecialOffers())
    all.push_back(
        {offer.fullId(),
         ComputePopUpValue(limits, now, offer.GetPurchaseValue(), offer.offer().expireTimestamp, offer.GetCost()), 0,
         [this, offer] { Open(offer); }});
  std::ranges::stable_sort(all, {}, &Candidate::value);

  const Candidate* best = nullptr;
  int least = INT32_MAX;
  for (const Candidate& each : all) {
    const auto next = m_PopUpData.popUpNext.find(each.id);
    const bool isTooEarly = next != m_PopUpData.popUpNext.end() && next->second > battles;
    const int count = m_PopUpData.popUpCount.try_emplace(each.id, each.firstCount).first->second;
    if (each.id == m_PopUpData.lastReminder || isTooEarly || count >= least) continue;
    least = count;
    best = &each;
  }
  if (!best && m_PopUpData.lastReminder.empty()) return;
  UpdateRemindBattles();
  if (best) best->open();
  SaveData(best ? best->id : "", least + 1);
}

void OfferPopUpManager::Open(const SpecialOfferClient& offer) {
  engine::logInfo("#OFFERS-POPUP# " + offer.fullId());
  m_EventAggregator->Publish(Events::OpenOffer{offer.fullId()});
}
void OfferPopUpManager::UpdateRemindBattles() {
  const int least = generalNumber(m_Tables->tables(), "OfferReminBattlesMin");
  const int most = generalNumber(m_Tables->tables(), "OfferReminBattlesMax");
  m_NextBattleReminder = playedBattles() + m_Random.nextInt(least, std::max(least, most) + 1);
}
void OfferPopUpManager::SaveData(const std::string& fullId, int count) {
  m_PopUpData.lastReminder = fullId;
  if (!fullId.empty()) {
    m_PopUpData.popUpCount[fullId] = count;
    m_PopUpData.popUpNext[fullId] = playedBattles() + generalNumber(m_Tables->tables(), "OfferAgainBattleDelay");
  }
  m_Persistence->Save(m_PopUpData);
}

}  // namespace QV::Meta
