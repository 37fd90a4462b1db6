#include "game/social/ChatSession.h"

#include "engine/core/ComponentClass.h"
#include "framework/accounts/PlayerLogin.h"
#include "game/flow/player/PlayerManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV {

COMPONENT(ChatSession)

void ChatSession::Construct(Corvane::Core::LocalizationModule& localization) {
  m_FontPreloadManager.emplace(localization);
}
engine::Task<> ChatSession::InitAsync() {
  hear<Gui::ChatOpenStateChanged>([this](const Gui::ChatOpenStateChanged& chat) { m_IsChatOpen = chat.open; });
  co_return;
}

std::string ChatSession::playerId() const { return m_PlayerManager->data.playerId(); }
std::string ChatSession::token() const { return m_Login->loginData.GetLogin().token; }
int ChatSession::clanRank() const { return std::max(m_ClanManager->rank(), 0); }
bool ChatSession::isChatBanned() const { return m_PlayerManager->isChatBanned(); }

std::map<std::string, std::string> ChatSession::chatCard() const {
  return {{"name", m_PlayerManager->data.playerName()},
          {"level", std::to_string(m_PlayerManager->data.playerLevel())},
          {"vip", std::to_string(m_Vip ? m_Vip->vipExpireTimestamp() : 0)},
          {"ico", std::to_string(m_PlayerCustomizationInventory->GetSelectedIco())},
          {"title", std::to_string(m_PlayerCustomizationInventory->GetSelectedTitle())},
          {"flag", std::to_string(m_PlayerCustomizationInventory->GetSelectedFlag())},
          {"rank", std::to_string(m_TrophyManager->rank())}};
}

// The font's characters for what players wrote are prepared before they are drawn.
void ChatSession::UpdateFromChat(const CoreChatMessage& message) {
  players.UpdateFromChat(message);
  for (const char* written : {CoreChatMessage::TEXT_DATA_KEY, CoreChatMessage::AUTOR_NAME, "u2name"})
    m_FontPreloadManager->AddText(message.value(written));
  m_FontPreloadManager->Commit();
}

}  // namespace QV
