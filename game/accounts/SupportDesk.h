#pragma once
// Where players ask for help, and to be forgotten. It has pages, or is reached by mail; requests that the law sets a
// time for are filed as tickets.

#include "game/flow/player/PlayerManager.h"

namespace Corvane::Core {
class LogModule;
struct INotificationService;
}  // namespace Corvane::Core

namespace QV::Gui {
class ExternalWebLinks;
}

namespace QV::Meta {

class SupportDesk : public GameManager {
 public:
  NEEDS(m_PlayerManager, m_ServerModule, m_LogModule, m_ClientVersion, m_Enviroment, m_Links, m_Notifications)
  engine::Task<> InitAsync() override;
  void onAppFocused(bool isFocused) override;

  // Both send the log first, so that the support finds it; without a server they name none.
  engine::Task<> SupportClick();  // what was answered, else the help pages, or a mail if there are none
  engine::Task<> SendMail();
  engine::Task<bool> RequestAccountDeletionAsync();  // false: the desk wasn't reached

  int numberOfUnreadMessages() const { return m_NumberOfUnreadMessages; }  // that the support has answered
  engine::Event<> unreadMessagesChanged;

  // The desk's own program on a phone, which a port puts here. It may answer from any thread.
  struct Platform {
    std::function<void(const std::string& playerId, const std::string& name)> login;
    std::function<void(std::function<void(int count)> answer)> askUnreadMessages;
    std::function<void(const std::string& token)> registerPushToken;  // by which it tells him of answers
    std::function<void(const std::string& gameName)> showConversation;
  } platform;
  FIELDS(m_Mail, m_Tickets, m_Credential, m_ProductCode, m_AppId, m_PlatformId)

 private:
  const std::string& playerId() const;
  std::string deletionTicket() const;
  engine::Task<> sendLog(double longest);  // seconds
  void askUnreadMessages();
  engine::Task<> registerPushToken();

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
  engine::OptionalRef<Gui::ExternalWebLinks> m_Links;
  engine::OptionalRef<INotificationService> m_Notifications;
  int m_NumberOfUnreadMessages = 0;
  std::string m_LoggedInAs;  // his id; none yet
  std::string m_Banned;      // the id of whoever can't play any more
};

}  // namespace QV::Meta
