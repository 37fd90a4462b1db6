#pragma once
#include "framework/gui/WindowKit.h"
#include "framework/server/Chat.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/requests/SocialServices.h"

namespace QV {
class ChatSession;
class IGameFlow;
using Corvane::Core::CoreChatMessage;
}  // namespace QV
namespace QV::Meta {
class PlayerManager;
}

namespace QV::Gui {

// One line of a chat.
class ChatMessageRecordBase : public GUIElement {
 public:
  virtual void Init(const CoreChatMessage&) {}
  virtual float lengthFor(const CoreChatMessage&) const { return object().rect()->size().y; }
  // The height of the author's title, which stands above the text; 0: he has no title. The height can change, as he may
  // choose another title.
  virtual float titleLengthFor(const CoreChatMessage&) const { return 0; }
};

// A chat line that somebody wrote. The player's own lines have no face and no name. A line with a party's code has a
// button to join that party.
class ChatMessageGui : public ChatMessageRecordBase {
 public:
  NEEDS(m_PlayerManager, m_Session, m_GameFlowManager)
  void Init(const CoreChatMessage& message) override;
  float lengthFor(const CoreChatMessage& message) const override;
  float titleLengthFor(const CoreChatMessage& message) const override;
  void press();  // joins the party that the line offers, or opens the author's profile
  void report();
  FIELDS(m_MessageText, m_ReceivedTimeAgo, m_Autor, m_PlayerIconGui, m_FlagGui, m_Title, m_Rank, m_Level, m_VipTag,
         m_PartyJoinIndicator, m_Frame, m_VipBubble)

 private:
  void showAuthor();
  void showVip(bool isVip);
  int titleOf(const CoreChatMessage& message) const;
  bool isOffer() const { return m_Message.data.contains("partycode"); }
  bool isFresh() const;

  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<ChatSession> m_Session;
  OptionalRef<IGameFlow> m_GameFlowManager;
  CoreChatMessage m_Message;
  std::string m_PlayerName;
  Ref<Label> m_MessageText;
  Ref<TimeUpdater> m_ReceivedTimeAgo;
  OptionalRef<Label> m_Autor, m_Level;
  OptionalRef<PlayerIconGui> m_PlayerIconGui;
  OptionalRef<FlagGui> m_FlagGui;
  OptionalRef<PlayerTitleGui> m_Title;
  OptionalRef<RankGui> m_Rank;
  OptionalRef<Object> m_VipTag, m_PartyJoinIndicator, m_Frame;
  OptionalRef<Image> m_VipBubble;
};

// A chat line in which the server tells the members of a clan what has happened.
class ChatSystemMsgGui : public ChatMessageRecordBase {
 public:
  static ClanChatMessageType kindOf(const CoreChatMessage& message);  // Normal: a player's line, or an unknown kind
  void Init(const CoreChatMessage& message) override;
  FIELDS(m_Text)

 private:
  std::string textOf(const CoreChatMessage& message, ClanChatMessageType kind) const;
  Ref<Label> m_Text;
};

}  // namespace QV::Gui
