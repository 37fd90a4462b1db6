/*
 * Fills the rows of a chat: lines that players wrote, and clan news that the server sends as a
 * kind and a few values. The height methods work from the message they are given, so a row can be
 * measured without calling Init first. Init then stores or reads the message and sets texts,
 * colours and buttons. What is shown of an author comes from the session's player data where these
 * are known, else from the values in the message itself. Presses and reports leave the row as
 * published events.
 */
#include "game/gui/chat/ChatMessageGui.h"

#include <charconv>

#include "framework/presets/ColorPreset.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/social/ChatSession.h"

namespace QV::Gui {

COMPONENT(ChatMessageRecordBase)
COMPONENT(ChatMessageGui)
OPERATION(ChatMessageGui, press)
OPERATION(ChatMessageGui, report)
COMPONENT(ChatSystemMsgGui)

static std::optional<int> numberIn(const CoreChatMessage& message, const char* key) {
  // The whole text must be a number that fits an int: "12" gives 12, while "", "12a", " 12" and
  // "99999999999" give nullopt.
  const std::string text = message.value(key);
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

// ---- What players write

// Returns a number that describes the message's author, such as the id of his title. If his data are known, the number
// comes from there, as it may be newer than the one in the message.
static int fact(const Meta::PlayerInfo* author, Meta::PlayerInfo::Fact<int32_t> Meta::PlayerInfo::*which,
                const CoreChatMessage& message, const char* key, int otherwise) {
  // A timestamp of 0 means that this fact hasn't been learnt, even if others of the same author
  // have. So each fact falls back on its own, first to the message and then to the default.
  if (author && (author->*which).timestamp > 0) return (author->*which).value;
  return numberIn(message, key).value_or(otherwise);
}
int ChatMessageGui::titleOf(const CoreChatMessage& message) const {
  const Meta::PlayerInfo* author = m_Session ? m_Session->players.GetForPlayer(message.author) : nullptr;
  return fact(author, &Meta::PlayerInfo::title, message, "title", Meta::PlayerCustomizationInventory::NULL_TITLE_ID);
}

float ChatMessageGui::titleLengthFor(const CoreChatMessage& message) const {
  // lengthFor leaves this height out. showAuthor moves the text down by the same amount, so both
  // must keep using this method.
  constexpr float TITLE = 32;
  return m_Title && m_Title->isKnown(titleOf(message)) ? TITLE : 0;
}

// The template's height is enough for one line of text. Further lines and a button need more.
float ChatMessageGui::lengthFor(const CoreChatMessage& message) const {
  constexpr float BUTTON = 104;
  constexpr float MOST_LINES = 8;  // enough for 120 wide letters; extremely wide characters mustn't fill the chat
  // The text is measured at the label's present width, and "A" gives the height of one line. With
  // lines of 40, a text of three lines adds 80 to the template's height, and one of ten lines adds
  // 280, the limit of seven further lines.
  const float width = m_MessageText->object().rect()->size().x,
              all = m_MessageText->preferredSize(message.value(CoreChatMessage::TEXT_DATA_KEY), width).y,
              one = m_MessageText->preferredSize("A", 0).y;
  // Looks into the given message, as isOffer() would answer for the one from the last Init.
  const bool hasButton = m_PartyJoinIndicator && message.data.contains("partycode");
  return object().rect()->size().y + std::clamp(all - one, 0.0f, (MOST_LINES - 1) * one) + (hasButton ? BUTTON : 0);
}

bool ChatMessageGui::isFresh() const {
  // Counts whole minutes, rounded down. With a limit of 5, an offer is still fresh after 359
  // seconds and old after 360. A timestamp ahead of the server's time counts as fresh.
  const auto minutes = int64_t(m_PlayerManager->serverTime.currentTimeStamp() - double(m_Message.timestamp)) / 60;
  return minutes <= m_PlayerManager->data.chatConsiderMessageOldMinutes;
}

void ChatMessageGui::Init(const CoreChatMessage& message) {
  // Must come first, as isOffer(), isFresh() and showAuthor() read m_Message.
  m_Message = message;
  m_MessageText->setText(message.value(CoreChatMessage::TEXT_DATA_KEY));
  // Must come before showAuthor(), as showVip() takes this alpha over into the colour it sets.
  m_MessageText->setAlpha(isOffer() && !isFresh() ? 0.4f : 1);
  m_ReceivedTimeAgo->Initialize([this] {  // at least 1, as 0 would stop the updater
    return std::max(int(m_PlayerManager->serverTime.currentTimeStamp() - double(m_Message.timestamp)), 1);
  });
  if (m_PartyJoinIndicator) {
    m_PartyJoinIndicator->setActive(isOffer());
    // Freshness is judged here once for each Init. press() judges it again, as an offer can grow
    // old while its row is on view.
    m_PartyJoinIndicator->get<Button>()->setInteractable(isFresh());
  }
  if (m_Frame) m_Frame->setActive(isOffer() && isFresh());
  // showAuthor() and showVip() use m_Autor without a check, so they may run only behind this one.
  if (m_Autor) showAuthor();
}

void ChatMessageGui::showAuthor() {
  const Meta::PlayerInfo* known = m_Session ? m_Session->players.GetForPlayer(m_Message.author) : nullptr;
  const auto valueOf = [&](const char* key, auto Meta::PlayerInfo::*which, int otherwise) {
    return fact(known, which, m_Message, key, otherwise);
  };
  const std::string name = m_Message.value(CoreChatMessage::AUTOR_NAME);
  m_PlayerName = known && known->name.timestamp > 0 ? known->name.value : name.empty() ? "???" : name;
  m_Autor->setText(m_PlayerName);
  constexpr int FIRST_ICON = 1;
  if (m_PlayerIconGui) m_PlayerIconGui->Initialize(valueOf("ico", &Meta::PlayerInfo::ico, FIRST_ICON));
  if (m_FlagGui) m_FlagGui->Initialize(valueOf("flag", &Meta::PlayerInfo::flag, 0));
  if (m_Rank) m_Rank->Initialize(valueOf("rank", &Meta::PlayerInfo::rank, 0));
  if (m_Title) {
    constexpr float BELOW_NAME = 54;
    m_Title->Initialize(titleOf(m_Message));
    Rect& text = *m_MessageText->object().rect();
    // The upper offset is computed from constants and not from its former value, so a repeated
    // Init doesn't push the text further down. It is -54 without a title and -86 with one.
    text.setOffsets(text.offsetMin(), {text.offsetMax().x, -BELOW_NAME - titleLengthFor(m_Message)});
  }
  if (m_Level) m_Level->setText(std::to_string(valueOf("level", &Meta::PlayerInfo::playerLevel, 1)));
  // The message isn't asked for this: an author without known data counts as no VIP.
  const int64_t vipExpire = known ? known->vipExpire.value : 0;
  showVip(m_PlayerManager->serverTime.currentTimeStamp() < double(vipExpire));
}

// The message of a VIP stands on a bright plate, so its text is dark.
void ChatMessageGui::showVip(bool isVip) {
  if (m_VipTag) m_VipTag->setActive(isVip);
  // A template without the plate keeps its own colours.
  if (!m_VipBubble) return;
  m_VipBubble->object().setActive(isVip);
  const Color ink = *paletteColor("ink");
  const auto& colors = Graphic::ColorPreset::get();
  m_VipBubble->setColor(colors.yellowSoft);
  m_Autor->setColor(isVip ? ink : colors.chatOtherMessageName);
  // Keeps the alpha from Init, or the text of an old offer would no longer be faded.
  m_MessageText->setColor((isVip ? ink : colors.chatOtherMessageText).withAlpha(m_MessageText->alpha()));
  m_ReceivedTimeAgo->get<Label>()->setColor(isVip ? ink : *paletteColor("dim"));
  if (m_Title && isVip) m_Title->get<Label>()->setColor(ink);  // without VIP, a title keeps its own colour
}

void ChatMessageGui::press() {
  // Once the team is ready, a press does nothing at all, not even open the profile.
  if (m_GameFlowManager && m_GameFlowManager->teamState() == Events::TeamCreatingState::IsReady) return;
  const bool isOwn = m_Message.author == m_PlayerManager->data.playerId();
  const bool mayJoin = !m_GameFlowManager || m_GameFlowManager->mayJoin();
  // The player's own offers, old ones and those he can't join now lead to the author's profile,
  // just as a plain line does. Without a game flow, nothing forbids joining.
  if (isOffer() && isFresh() && !isOwn && mayJoin)
    m_EventAggregator->Publish(Events::OpenJoinParty{m_Message.value("partycode")});
  else m_EventAggregator->Publish(Events::OpenProfile{m_Message.author});
}

void ChatMessageGui::report() {
  m_EventAggregator->Publish(m_PlayerManager->GetReportPlayerGenericData(
      m_PlayerName, m_Message.author, "chat", {{"message", m_Message.value(CoreChatMessage::TEXT_DATA_KEY)}}));
}

// ---- What the server tells

ClanChatMessageType ChatSystemMsgGui::kindOf(const CoreChatMessage& message) {
  const int kind = numberIn(message, "t").value_or(0);
  // ClanWarDivisionDemote has to stay the last kind: one added behind it is taken for Normal until
  // this bound is moved. A missing number, 0 and negative ones are Normal too.
  const bool isKnown = kind > 0 && kind <= int(ClanChatMessageType::ClanWarDivisionDemote);
  return isKnown ? ClanChatMessageType(kind) : ClanChatMessageType::Normal;
}

void ChatSystemMsgGui::Init(const CoreChatMessage& message) {
  using enum ClanChatMessageType;
  const ClanChatMessageType kind = kindOf(message);
  // Kinds in neither group get the "good" colour.
  const bool isBad = kind == ClanKicked || kind == ClanLeft || kind == Demoted || kind == ClanWarDivisionDemote,
             isFeast = kind == ClanCreated || kind == ClanLevelUp;
  m_Text->setText(textOf(message, kind));
  m_Text->setColor(*paletteColor(isBad ? "enemy" : isFeast ? "action" : "good"));
}

std::string ChatSystemMsgGui::textOf(const CoreChatMessage& message, ClanChatMessageType kind) const {
  using enum ClanChatMessageType;
  static const std::string ERROR = "ERROR";
  // These are checked for being empty only after plainName, so a name of which nothing remains
  // counts as missing.
  const std::string name = Clan::ClansGui::plainName(message.value("name")),
                    other = Clan::ClansGui::plainName(message.value("u2name"));
  const auto number = numberIn(message, "cNum");
  // If a value is missing, the line reads ERROR instead of a sentence with a gap.
  const auto about = [&](const char* id, const std::string& who) { return who.empty() ? ERROR : translated(id, who); };
  const auto ranked = [&](const char* id) {
    // Only the ranks 0 to 3 are accepted; a 4 makes the line read ERROR.
    const bool isRank = number && *number >= 0 && *number <= 3;
    return !isRank || other.empty()
               ? ERROR
               : translated(id, other, Clan::ClansGui::GetRankName(*number, *m_Localization, true));
  };
  const auto division = [&](const char* id) {
    return number ? translated(id, NumberFormatting::FormatRoman(*number)) : ERROR;
  };
  // There is no default case, so that a compiler can warn about a kind that has no text yet.
  switch (kind) {
    case ClanCreated: return about("ID_ChatSysClanCreatedX", name);
    case ClanJoined: return about("ID_ChatSysClanJoined", name);
    // The translation takes "u2name" first and "name" second, so the order of the arguments
    // matters.
    case ClanKicked: return name.empty() || other.empty() ? ERROR : translated("ID_ChatSysClanKicked", other, name);
    case ClanLeft: return about("ID_ChatSysClanLeft", name);
    case Promoted: return ranked("ID_ChatSysClanPromoted");
    case Demoted: return ranked("ID_ChatSysClanDemoted");
    case ClanAccepted: return about("ID_ChatSysClanAccepted", other);
    case ClanLevelUp: return number ? translated("ID_ChatSysClanLevelUp", *number) : ERROR;
    case ClanWarDivisionPromote: return division("ID_ChatSysClanDivisionPromote");
    case ClanWarDivisionDemote: return division("ID_ChatSysClanDivisionDemote");
    case Normal: break;
  }
  // Reached for Normal, to which kindOf also turns unknown kinds: such a line stays empty.
  return "";
}

}  // namespace QV::Gui
