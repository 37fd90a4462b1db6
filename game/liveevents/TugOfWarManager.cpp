/*
 * Supplies LadderEvent with the records of the tug of war and with its requests for claims and the
 * pass. Battles and pass purchases are heard as events and written into the player's record, from
 * which LadderEvent works out tiers and open claims. The base classes call the overrides here, so
 * most of the flow is found in LadderEvent and LiveEvent.
 */
#include "game/liveevents/TugOfWarManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {

COMPONENT(TugOfWarManager)

void TugOfWarManager::Construct(PlayerManager& playerManager) {
  playerManager.AddDataObject<RunningTow>(m_RawData, "towData");
  playerManager.AddDataObject<TowPlayerData>(m_PlayerData, "playerData/eventsData/tow");
}

engine::Task<> TugOfWarManager::InitAsync() {
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    // The battle brings the new total, so it replaces the points instead of being added. Battles
    // without a result for this event leave them alone.
    if (battle.result.towData) m_PlayerData.data().points = battle.result.towData->totalPoints;
  });
  hear<Server::BuyToWPassAction>([this](auto&) {
    // From here on CanClaim() also accepts the pass rewards of tiers already reached, so lists of
    // events must look again.
    m_PlayerData.data().havePass = true;
    m_EventAggregator->Publish(Events::LiveEventsChanged{});
  });
  return LadderEvent::InitAsync();
}

LiveEventCard TugOfWarManager::card() const {
  return {.type = SocialEventType::TugOfWar,
          .id = progress().eventId,
          .name = m_Localization->Localize("ID_TOW_NAME"),
          .text = m_Localization->Localize("ID_TOW_Description"),
          .mesh = "tug-of-war",
          .picture = definition().previewIcon,
          .canClaim = CanClaimAnything(),
          .isNew = needPopUp()};
}
void TugOfWarManager::open() const { m_EventAggregator->Publish(Events::OpenTugOfWar{}); }

void TugOfWarManager::SetTowSeen() {
  // Makes repeated calls harmless: once seen is set, needPopUp() is false, and neither the command
  // nor the event is sent again.
  if (!needPopUp()) return;
  m_PlayerData.data().seen = true;
  m_ServerModule->BufferAction(Server::SetTowSeenCommand());
  m_EventAggregator->Publish(Events::LiveEventsChanged{});
}

std::shared_ptr<LadderEvent::Claim> TugOfWarManager::claimOf(int tier, bool isPass) const {
  return std::make_shared<Server::ClaimTowServerAction>(tier, isPass);
}
void TugOfWarManager::tellClaimed(int tier, bool isPass, const PlayerData::Rewards& rewards) const {
  m_EventAggregator->Publish(Events::ToWRewardClaimed(tier, isPass, rewards));
}
LadderEvent::PurchaseAction TugOfWarManager::purchaseOfPass(const Server::Cost& cost) {
  // Needs m_ShopManager, which is optional. PurchasePass() and addGoods() check it before they get
  // here.
  return std::make_shared<Server::BuyToWPassAction>(*m_ShopManager, cost);
}

}  // namespace QV::Meta
