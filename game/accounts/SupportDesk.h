#pragma once
// The support desk: players ask for help there, on web pages or by mail. They can also ask for the deletion of their
// accounts, for which the desk gets a ticket.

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

  // Before the help pages or a mail open, the game's log is sent to the server. The page or the mail then gets the
  // log's id, unless the server can't be reached.
  engine::Task<> SupportClick();  // opens unread answers; if there are none, the help pages or else a mail
  engine::Task<> SendMail();
  engine::Task<bool> RequestAccountDeletionAsync();  // false: the desk wasn't reached

  int numberOfUnreadMessages() const { return m_NumberOfUnreadMessages; }  // answers from the support desk
  engine::Event<> unreadMessagesChanged;

  // The functions of the support desk's own library, which the game's port to a phone sets. The library may call back
  // from any thread.
  struct Platform {
    std::function<void(const std::string& playerId, const std::string& name)> login;
    std::function<void(std::function<void(int count)> answer)> askUnreadMessages;
    std::function<void(const std::string& token)> registerPushToken;  // the desk sends notifications to this token
    std::function<void(const std::string& gameName)> showConversation;
  } platform;
  FIELDS(m_Mail, m_Tickets, m_Credential, m_ProductCode, m_AppId, m_PlatformId)

 private:
  const std::string& playerId() const;
  std::string deletionTicket() const;
  engine::Task<> sendLog(double longest);  // `longest`: how many seconds to wait for the answer at most
  void askUnreadMessages();
  engine::Task<> registerPushToken();

  std::string m_Mail;     // the support's e-mail address
  std::string m_Tickets;  // the URL that takes tickets; empty: the game server's
  // Sent with each deletion ticket, as its "Basic" authorization; empty: none is sent.
  std::string m_Credential;
  std::string m_ProductCode = "BL";   // begins the titles of this game's tickets
  std::string m_AppId, m_PlatformId;  // the desk's ids for this game
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LogModule> m_LogModule;
  engine::Ref<ClientVersion> m_ClientVersion;
  engine::Ref<ServerEnviroment> m_Enviroment;
  engine::OptionalRef<Gui::ExternalWebLinks> m_Links;
  engine::OptionalRef<INotificationService> m_Notifications;
  int m_NumberOfUnreadMessages = 0;
  std::string m_LoggedInAs;  // the player last given to platform.login; empty: none yet
  std::string m_Banned;      // the player's id, if he is banned
};

}  // namespace QV::Meta
