#pragma once
// Where players ask for help, and to be forgotten. It is reached by mail; requests that the law sets a time for are
// filed as tickets.

#include "game/flow/player/PlayerManager.h"

namespace Corvane::Core {
class LogModule;
}

namespace QV::Meta {

class SupportDesk : public GameManager {
 public:
  void Construct(PlayerManager& playerManager, ServerModule& server, LogModule& log, ClientVersion& version,
                 ServerEnviroment& enviroment);
  engine::Task<> InitAsync() override;

  // Sends the log first, so that the mail can name it; without a server it names none.
  engine::Task<> SendMail();
  engine::Task<bool> RequestAccountDeletionAsync();  // false: the desk wasn't reached
  FIELDS(m_Mail, m_Tickets, m_Credential, m_ProductCode, m_AppId, m_PlatformId)

 private:
  std::string deletionTicket() const;

  std::string m_Mail;                 // where letters go
  std::string m_Tickets;              // where tickets are filed; empty: with the game server
  std::string m_Credential;           // for that; empty: it asks for none
  std::string m_ProductCode = "BL";   // the game's, before the titles of its tickets
  std::string m_AppId, m_PlatformId;  // as the desk knows the game
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LogModule> m_LogModule;
  engine::Ref<ClientVersion> m_ClientVersion;
  engine::Ref<ServerEnviroment> m_Enviroment;
};

}  // namespace QV::Meta
