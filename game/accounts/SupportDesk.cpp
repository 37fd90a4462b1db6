/*
 * Brings the player to the support: to the conversation if it has unread answers, else to the help
 * page, or to a mail if there is no such page. The page and the mail carry the id of a log that
 * sendLog() uploads first. The functions in platform may be unset, so each is tested before its
 * call. Logging in there comes before asking for unread messages and registering the push token.
 * The request to delete an account goes its own way, as a form sent by HTTP.
 */
#include "game/accounts/SupportDesk.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/basics/GameName.h"
#include "framework/device/INotificationService.h"
#include "framework/device/URLOpener.h"
#include "framework/gui/TextWithLink.h"
#include "framework/server/HttpPost.h"
#include "framework/server/SendLogsAction.h"
#include "game/flow/events/FlowEvents.h"
#include "tools/json/json.h"

namespace QV::Meta {

COMPONENT(SupportDesk)

static constexpr char BOUNDARY[] = "--a9f27c60b1d84e35";

engine::Task<> SupportDesk::InitAsync() {
  hear<Gui::SupportWanted>([this](auto&) { (void)SupportClick(); });
  hear<Events::PlayerDataGetDone>([this](auto&) {
    const std::string& player = m_PlayerManager->data.playerId();
    // exchange() notes the new id and gives back the old one, so a repeated download for the same
    // player doesn't log in again.
    if (platform.login && std::exchange(m_LoggedInAs, player) != player)  // he may have changed his account
      platform.login(player, m_PlayerManager->data.playerName());
    askUnreadMessages();
    (void)registerPushToken();
  });
  // A banned player never gets a record: his id comes from this error.
  hear<PlayerBannedServerError>([this](const PlayerBannedServerError& ban) {
    // From now on playerId() gives this id, so that logs and mails name the banned player although
    // he has no record.
    m_Banned = ban.responce.playerId;
    if (platform.login) platform.login(ban.responce.playerId, ban.responce.playerName);
  });
  // The token may come before or after the login. Both events call registerPushToken(), which does
  // nothing until the login is noted.
  if (m_Notifications) hear(m_Notifications->OnDeviceTokenReceived, [this](auto&) { (void)registerPushToken(); });
  co_return;
}

// ---- Answers

void SupportDesk::onAppFocused(bool isFocused) {
  if (isFocused && !m_LoggedInAs.empty()) askUnreadMessages();
}

void SupportDesk::askUnreadMessages() {
  if (!platform.askUnreadMessages) return;
  // The desk may be gone when the answer comes. The reference is therefore tested inside the
  // posted function, right before its use.
  platform.askUnreadMessages([desk = engine::Ref(this)](int count) {
    engine::Engine::post([desk, count] {
      // The change is told only if the count differs from the last one.
      if (!desk || std::exchange(desk->m_NumberOfUnreadMessages, count) == count) return;
      desk->unreadMessagesChanged();
    });
  });
}

engine::Task<> SupportDesk::registerPushToken() {
  if (!platform.registerPushToken || !m_Notifications || m_LoggedInAs.empty()) co_return;
  const auto token = co_await m_Notifications->GetDeviceTokenAsync();
  if (token) platform.registerPushToken(token->Token);
}

// ---- Questions

const std::string& SupportDesk::playerId() const {
  return m_Banned.empty() ? m_PlayerManager->data.playerId() : m_Banned;
}

// If the last log is still on its way, waits for that one instead of sending another.
engine::Task<> SupportDesk::sendLog(double longest) {
  // The new request is needed even if it isn't sent: its id tells whether a log is already under
  // way.
  const auto request = std::make_shared<SendLogsAction>(*m_LogModule, playerId());
  const auto isSending = [&] { return m_ServerModule->isAsked(request->id()); };
  if (!isSending()) try {
      // Emptied first, so that after a failure the page or mail doesn't name an older log.
      m_LogModule->logId.clear();
      co_await m_LogModule->CreateLogFile();
      (void)m_ServerModule->LoadRequest(request, ServerRequest::High);
    } catch (const std::exception& error) {
      engine::logWarning(std::string("the support gets no log: ") + error.what());
    }
  // The time counts from here, after the log file is made. When it runs out, only the waiting
  // ends; the request isn't cancelled. If nothing was sent, the wait ends at once.
  const double end = engine::Time::unscaledNow() + longest;
  co_await engine::until([&] { return !isSending() || engine::Time::unscaledNow() > end; });
}

engine::Task<> SupportDesk::SupportClick() {
  if (m_NumberOfUnreadMessages > 0 && platform.showConversation) co_return platform.showConversation(GAME_NAME);
  const std::string pages = m_Links ? m_Links->helpUrl : "";
  if (pages.empty()) {
    co_await SendMail();
    co_return;
  }
  // The page opens after 2 seconds at the latest, then perhaps without a log id.
  co_await sendLog(2);
  const std::string& log = m_LogModule->logId;
  URLOpener::OpenUrl(log.empty() ? pages : pages + "?log-id=" + urlEncoded(log));
}

engine::Task<> SupportDesk::SendMail() {
  // The mail waits up to 10 seconds. If there is still no id, its "Log:" line stays empty.
  co_await sendLog(10);
  const std::string& player = playerId();
  const std::string& version = m_ClientVersion->version;
  // Blanks, line breaks and signs such as "&" would break the link, so the subject and the body
  // are encoded.
  URLOpener::OpenUrl("mailto:" + m_Mail + "?subject=" + urlEncoded(GAME_NAME + (" " + version) + " - Support ticket") +
                     "&body=" +
                     urlEncoded("Support information:\r\nVersion: " + version + "\r\nPlayer Id: " + player +
                                "\r\nLog: " + m_LogModule->logId + "\r\nAdditional Information:\r\n"));
}

// Gives true only for a status from 200 to 299. Exceptions are logged and give false, so the
// caller needs no handler for them.
engine::Task<bool> SupportDesk::RequestAccountDeletionAsync() {
  HttpRequest request{.url = m_Tickets.empty() ? m_Enviroment->url + "/tickets" : m_Tickets, .body = deletionTicket()};
  request.headers = {"Accept: application/json",
                     std::string("Content-Type: multipart/form-data; boundary=") + BOUNDARY};
  if (!m_Credential.empty()) request.headers.push_back("Authorization: Basic " + m_Credential);
  request.timeOut = 15;
  try {
    // The certificate goes only with the environment's own server, which is used when m_Tickets is
    // empty. It is read inside the try, so a failure here also gives false.
    if (m_Tickets.empty()) request.certificate = m_Enviroment->certificateText();
    const HttpReply reply = co_await httpPost(request);
    co_return reply.status >= 200 && reply.status < 300;
  } catch (const std::exception& error) {
    engine::logWarning(std::string("the support desk: ") + error.what());
  }
  co_return false;
}

// Builds the multipart body: each field starts with "--" and the boundary, and an empty line parts
// its header from its value. BOUNDARY has two dashes of its own, so those lines begin with four,
// while the Content-Type header names it unchanged.
std::string SupportDesk::deletionTicket() const {
  using nlohmann::json;
  const std::string& player = m_PlayerManager->data.playerId();
  std::string productTag = m_ProductCode;
  // The cast keeps bytes above 127 from becoming negative, which tolower() doesn't allow.
  for (char& c : productTag) c = char(std::tolower(uint8_t(c)));
  const auto line = [](const std::string& value) { return json{{"type", "singleline"}, {"value", value}}; };
  // The tags and custom_fields are JSON texts within the form. The braces decide their kind: a
  // list of plain strings becomes an array, a list of pairs with a string first becomes an object.
  const std::pair<const char*, std::string> fields[] = {
      {"platform-type", m_ClientVersion->platform},
      {"email", m_Mail},
      {"title", m_ProductCode + " Account deletion"},
      {"tags", json{"delete-account", productTag}.dump()},
      {"end_user_id", player},
      {"message-body", "Account with player ID : " + player + " requests account and personal data deletion."},
      {"app-id", m_AppId},
      {"platform-id", m_PlatformId},
      {"identifier", player},
      {"custom_fields", json{{"player_id", line(player)},
                             {"game_name", line(GAME_NAME)},
                             {"issue_category", {{"type", "dropdown"}, {"value", "Account"}}}}
                            .dump()}};
  std::string form;
  // Fields without a value are left out altogether, such as app-id when m_AppId is empty.
  for (const auto& [name, value] : fields)
    if (!value.empty())
      form += std::string("--") + BOUNDARY + "\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n" +
              value + "\r\n";
  // The two dashes after the last boundary mark the end of the form.
  return form + "--" + BOUNDARY + "--\r\n";
}

}  // namespace QV::Meta
