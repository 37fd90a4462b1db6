#pragma once
// ChatSession provides the data about the player that his chat messages carry, and keeps what received messages tell of
// their authors.

#include "framework/texts/FontPreloadManager.h"
#include "game/flow/player/PlayerCache.h"
#include "game/social/chat/ConnectionManager.h"

namespace Corvane::Core {
class LocalizationModule;
class PlayerLogin;
}  // namespace Corvane::Core
namespace QV::Meta {
class ClanManager;
struct IVip;
class PlayerCustomizationInventory;
class PlayerManager;
class TrophyManager;
}  // namespace QV::Meta

namespace QV::Gui {
struct ChatOpenStateChanged {  // the chat's dialog was opened or closed
  bool open;
};
}  // namespace QV::Gui

namespace QV {

class ChatSession : public Corvane::Core::GameManager, public IChatSession {
 public:
  NEEDS(m_Login, m_PlayerManager, m_PlayerCustomizationInventory, m_TrophyManager, m_ClanManager, m_Vip)
  void Construct(Corvane::Core::LocalizationModule& localization);
  engine::Task<> InitAsync() override;

  Meta::PlayerCache players;  // what chat messages tell of their authors
  bool isChatOpen() const { return m_IsChatOpen; }

  std::string playerId() const override;
  std::string token() const override;
  std::map<std::string, std::string> chatCard() const override;
  int clanRank() const override;
  bool isChatBanned() const override;
  void UpdateFromChat(const CoreChatMessage& message) override;

 private:
  engine::Ref<Corvane::Core::PlayerLogin> m_Login;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::PlayerCustomizationInventory> m_PlayerCustomizationInventory;
  engine::Ref<Meta::TrophyManager> m_TrophyManager;
  engine::Ref<Meta::ClanManager> m_ClanManager;
  engine::OptionalRef<Meta::IVip> m_Vip;
  std::optional<FontPreloadManager> m_FontPreloadManager;
  bool m_IsChatOpen = false;
};

}  // namespace QV
