/*
 * Connects the hunt's downloaded records with the game: battles update the day's gain and the
 * wallet, purchases update what was bought, and the theme restyles the token currency. InitAsync()
 * sets up these handlers and then LiveEvent's own, which drive the check for the hunt's beginning
 * and end. TokenShop decides what may be bought and calls purchaseOf() for the request to send.
 */
#include "game/liveevents/ScavengerHuntManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/GamePresets.h"
#include "framework/presets/ScavengeHuntTheme.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {

COMPONENT(ScavengerHuntManager)

void ScavengerHuntManager::Construct(PlayerManager& playerManager) {
  // Both records are filled by downloads of the player's data, under these paths.
  playerManager.AddDataObject<RunningScavenge>(m_RawData, "scavengeData");
  playerManager.AddDataObject<ScavengeHuntPlayerData>(m_PlayerData, "playerData/eventsData/sch");
}

engine::Task<> ScavengerHuntManager::InitAsync() {
  m_SeenData = m_Persistence->Load<SeenData>();
  // A download can bring a different theme. onBegun() dresses the tokens as well, because a hunt
  // can also begin between two downloads.
  hear<Events::PlayerDataGetDone>([this](auto&) { dressTokens(); });
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    const auto& hunt = battle.result.scavengeBattleData;
    if (!hunt) return;
    // The day's count is replaced by the battle's figure, while the wallet gets just the tokens
    // gained in this battle added to it.
    m_PlayerData.data().gainedToday = hunt->afterBattle;
    m_PlayerManager->data.wallet.Add(hunt->gained, currency());
  });
  hear<Server::PurchaseScavengeHuntAction>([this](const Server::PurchaseScavengeHuntAction& purchase) {
    // TokenShop reads this record through bought(), so the number left must be up to date before
    // the event below makes windows look again.
    m_PlayerData.data().SetPurchased(purchase.group, purchase.index);
    m_EventAggregator->Publish(Events::LiveEventsChanged{});
  });
  // LiveEvent's handlers set m_IsInMenu. Without them it would stay false, and DoUpdate() would
  // never notice that a hunt begins or ends.
  return LiveEvent::InitAsync();
}

LiveEventCard ScavengerHuntManager::card() const {
  return {.type = SocialEventType::ScavengerHunt,
          .id = m_PlayerData.data().sId,
          .name = m_Localization->Localize("ID_SCAVENGER_NAME"),
          .text = m_Localization->Localize("ID_SCAVENGER_Description"),
          .mesh = DataPresets::ScavengeHuntTheme::of(themeId()).heap,
          .picture = hunt().previewIcon,
          .isNew = ShowRedBadge()};
}
// Tokens have the name and look of this hunt's theme everywhere, also those left over from the last hunt.
void ScavengerHuntManager::dressTokens() const {
  const auto& theme = DataPresets::ScavengeHuntTheme::of(themeId());
  // This changes the shared preset of the currency itself, so whatever reads the preset later gets
  // the hunt's name, icon, mesh and colour.
  auto& tokens = DataPresets::changeablePreset<DataPresets::CurrencyPreset>(Wallet::nameOf(currency()));
  tokens.localizationId = theme.currencyNameLoc;
  tokens.iconSpriteSmall = tokens.mesh = theme.token;
  tokens.guiColor = theme.themeColor;
}
void ScavengerHuntManager::onBegun() {
  // The tokens are dressed before LiveEvent announces the change, so that listeners find the new
  // look.
  dressTokens();
  LiveEvent::onBegun();
}
void ScavengerHuntManager::open() const { m_EventAggregator->Publish(Events::OpenScavengerHunt{}); }

// A new hunt has the badge until the player opens its window. After that, the badge comes back each day until he opens
// the window again. Days are those of the player's clock.
bool ScavengerHuntManager::ShowRedBadge() const {
  const auto& time = m_PlayerManager->serverTime;
  return isRunning() && (!isSeen() || m_SeenData.seenDate / time.DAY < time.localCurrentTimeStamp() / time.DAY);
}
void ScavengerHuntManager::SetScavengeSeen() {
  // This must come before seen is set, as needPopUp() is false from then on and the server would
  // not be told. On later visits just the date below changes, which keeps the daily badge away.
  if (needPopUp()) m_ServerModule->BufferAction(Server::SetScavengeSeenCommand());
  m_PlayerData.data().seen = true;
  m_SeenData.seenDate = m_PlayerManager->serverTime.localCurrentTimeStamp();
  m_Persistence->Save(m_SeenData);
  m_EventAggregator->Publish(Events::ScavengerDialogSeen{});
}

const LegendsManager& ScavengerHuntManager::heroes() const { return *m_LegendsManager; }
std::shared_ptr<Server::BaseShopServerAction> ScavengerHuntManager::purchaseOf(int group, int slot,
                                                                               const Server::Cost& cost) const {
  // Dereferences the optional m_ShopManager, so callers must check it first. TokenShop::Purchase()
  // does so through payDesk().
  return std::make_shared<Server::PurchaseScavengeHuntAction>(*m_ShopManager, cost, group, slot);
}

}  // namespace QV::Meta
