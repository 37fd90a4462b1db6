/*
 * Keeps the player's card as JSON in the profile of the primary account, and reads such cards from
 * other accounts he signs in to. Changes of the player or his hero lead to writeCard(), which
 * sends the card only if its text differs from the last one. An account with a card is announced
 * by GameAccountChangedEvent as another player's; one without a card gets its provider linked to
 * the primary account. The answer to such an offer comes back through SwitchAccount() or
 * KeepCurrent().
 */
#include "game/accounts/GameAccountManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/config/Json.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Meta {
using engine::logInfo, engine::Task;

COMPONENT(GameAccountManager)

Task<> GameAccountManager::InitAsync() {
  auto update = [this](auto&) { (void)writeCard(); };
  hear<LegendsManager>(update);
  hear<LegendsManager::LegendOrSkinChanged>(update);
  hear<Events::HeroDataChanged>(update);
  hear<Events::LevelUp>(update);
  // Until this event has come, m_RecordOwner doesn't match the primary account and writeCard()
  // does nothing.
  hear<Events::PlayerDataGetDone>([this](auto&) {
    m_RecordOwner = m_Authentication->primaryAccount().firebaseAccountId();
    (void)writeCard();
  });
  hear(m_PlayerManager->data.NameChanged, update);
  hear(m_Authentication->loggedIntoAccount, [this](FirebaseAccount account) { (void)OnLoggedIntoAccount(account); });
  // Accounts that were signed in before this started send no more event, so they are handled here.
  for (const FirebaseAccount& account : m_Authentication->otherAccounts()) (void)OnLoggedIntoAccount(account);
  co_return;
}

// ---- The card

// After a switch of accounts, the record is still that of the former player until the new one is downloaded.
bool GameAccountManager::isOfPresentAccount() const {
  // Without the first test, two empty ids would count as a match before any record is downloaded.
  return !m_RecordOwner.empty() && m_RecordOwner == m_Authentication->primaryAccount().firebaseAccountId();
}

void GameAccountManager::updateCard() {
  DatabasePlayerInfo& card = m_PlayerInfo;
  const PlayerData& data = m_PlayerManager->data;
  card.playerId = data.playerId();
  card.name = data.playerName();
  card.level = data.playerLevel();
  // With no hero selected, the card keeps the hero it had.
  if (const PlayerLegend* hero = m_LegendsManager->selected) {
    card.selectedHero = hero->definitionName();
    card.selectedSkin = hero->selectedVariantIndex();
    card.selectedHeroLevel = hero->level();
  }
}

Task<> GameAccountManager::writeCard() {
  logInfo("#ACCOUNT# try update if needed");
  // Otherwise the former player's card could get into the account just switched to.
  if (!isOfPresentAccount()) co_return;
  updateCard();
  const std::string text = jsonText(m_PlayerInfo);
  if (text == m_Written) {
    logInfo("#ACCOUNT# changed only not relevant data, do not send");
    co_return;
  }
  // Set before the wait, so that an event during the writing doesn't send the same text again.
  m_Written = text;
  bool isWritten = co_await m_Authentication->primaryAccount().UpdateUserProfile(text, std::nullopt);
  logInfo(std::string("#ACCOUNT# write serialized data ") + (isWritten ? "done" : "failed"));
  // A later call may have set a newer text during the wait. If writing A fails after B was begun,
  // m_Written is B and must stay.
  if (!isWritten && m_Written == text) m_Written.clear();  // so that the next change writes the card again
}

// The card is stored as the display name of the account. A blank name, one that isn't such JSON,
// or a card without a player id counts as no card.
std::optional<DatabasePlayerInfo> GameAccountManager::GetPlayerInfo(const FirebaseAccount& account) {
  std::string text = account.displayName();
  if (isBlank(text)) return std::nullopt;
  try {
    DatabasePlayerInfo card;
    readJsonText(text, card);
    if (!card.playerId.empty()) return card;
  } catch (const std::exception& error) {
    engine::logWarning("Parsing game account info from firebase user DisplayName has failed.\tDisplayName: " + text +
                       ": " + error.what());
  }
  return std::nullopt;
}

// ---- Other accounts

ILoginProvider* GameAccountManager::providerOf(const IdentityUser::Record& record) const {
  for (ILoginProvider* provider : m_Authentication->loginProviders())
    if (provider->providerId() == record.providerId) return provider;
  logInfo("#ACCOUNT# not know provider " + record.providerId);
  return nullptr;
}

// Takes the account by value, because the coroutine may wait long after the event is over.
Task<> GameAccountManager::OnLoggedIntoAccount(FirebaseAccount account) {
  if (account == m_Authentication->primaryAccount()) co_return;
  // The sign-in may come before the player's record is there, or during a switch. Nothing is
  // offered or linked until the record belongs to the primary account.
  if (!isOfPresentAccount()) co_await engine::until([this] { return isOfPresentAccount(); });
  if (account.firebaseAccountId().empty()) co_return;  // the player has signed out of that account meanwhile
  if (auto card = GetPlayerInfo(account)) {
    logInfo("#ACCOUNT# Logged into non primary account with player: " + card->ToString());
    m_EventAggregator->Publish(Events::GameAccountChangedEvent{true, *card, account});
    co_return;
  }
  std::vector<ILoginProvider*> known;
  for (const IdentityUser::Record& record : account.providerData())
    if (ILoginProvider* provider = providerOf(record)) known.push_back(provider);
  logInfo("#ACCOUNT# providers count " + std::to_string(known.size()));
  Events::GameAccountChangedEvent told;
  // Linking is tried only if exactly one provider is known. With none or several, the event goes
  // out with both flags false, and AccountOffer shows an error.
  if (known.size() == 1) {
    told.loginProvider = known[0];
    LinkingResult result = co_await m_Authentication->LinkLoginProviderToPrimaryAccountAsync(*known[0]);
    told.pairedNewProvider = result == LinkingResult::Succeeded;
    logInfo("#ACCOUNT# linking result " + std::to_string(int(result)) + " for provider " + known[0]->providerId());
  }
  m_EventAggregator->Publish(told);
}

Task<> GameAccountManager::switchAccountAsync(FirebaseAccount toAccount) {
  m_EventAggregator->Publish(Events::StartLoading{Events::StartLoading::LoadingType::Other});
  bool isSwitched = co_await m_Authentication->SwitchToAccountAsync(toAccount);
  // After a success the loading goes on with Relog(); only a failure ends it here. Until the new
  // record arrives, isOfPresentAccount() holds back the card.
  if (isSwitched) {
    m_PlayerManager->Relog();
    co_return;
  }
  m_EventAggregator->Publish(Gui::GenericDialogData::CreateDialog("ID_Error", "ID_FailedToSwitch", "ID_Ok", nullptr,
                                                                  true, Graphic::ColorPreset::get().lightRed));
  m_EventAggregator->Publish(Events::LoadingFinished{.withError = true});
}

// The player stays who he is, and the other account's providers are linked to his primary account.
// Those that are unknown or not signed in are skipped, and a failed result is only logged, so the
// rest still get their turn.
Task<> GameAccountManager::keepCurrentAsync(FirebaseAccount other) {
  for (const IdentityUser::Record& record : other.providerData()) {
    ILoginProvider* provider = providerOf(record);
    if (!provider || !provider->isAuthenticated()) continue;
    LinkingResult result = co_await m_Authentication->LinkLoginProviderToPrimaryAccountAsync(*provider);
    logInfo("#ACCOUNT# Linking provider " + record.providerId + " with result " + std::to_string(int(result)));
  }
}

}  // namespace QV::Meta
