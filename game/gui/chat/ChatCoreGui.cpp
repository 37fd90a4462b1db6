/*
 * Shows one chat channel at a time and sends what the player writes there. SelectChannel() is the
 * centre: it puts away the keyboard, subscribes to the new channel through follow() and builds the
 * list anew, after which the channel's events call showLines() and showStatus(). Begun texts are
 * kept per channel in m_WrittenMessages. They come from the keyboard through keep() and go out
 * through SubmitMessage(), which puts them back if the channel doesn't take them.
 */
#include "game/gui/chat/ChatCoreGui.h"

#include "engine/core/Utf8.h"
#include "engine/interface/Keyboard.h"
#include "game/gui/chat/ChatMessageGui.h"
#include "game/social/chat/ConnectionManager.h"

namespace QV::Gui {

COMPONENT(ChatCoreGui)
OPERATION(ChatCoreGui, write)
OPERATION(ChatCoreGui, send)
OPERATION(ChatCoreGui, hideError)

// ---- The chosen channel

void ChatCoreGui::ConnectEvents() {
  hear<ClanStateChanged>([this](auto&) {
    // Looks up the clan's channel again, since the one followed until now may no longer be the
    // right one.
    if (m_Channel == ShownChannel::Clan) SelectChannel(m_Channel);
  });
  // DisconnectEvents() has ended the channel's subscriptions, so the channel is selected afresh at
  // each connection.
  SelectChannel(m_Channel);
}
void ChatCoreGui::DisconnectEvents() {
  hideKeyboard();
  follow(nullptr);
}

ChatChannelBase* ChatCoreGui::channelOf(ShownChannel channel) const {
  if (!m_ConnectionManager) return nullptr;
  if (channel == ShownChannel::Global) return m_ConnectionManager->globalChat.get();
  if (channel == ShownChannel::Party) return m_ConnectionManager->partyChat.get();
  return channel == ShownChannel::Clan ? m_ConnectionManager->clanChannel.get() : nullptr;
}

void ChatCoreGui::Initialize() {
  // Indexed by the number of the ShownChannel, so the order here has to match that enum.
  constexpr const char* HINTS[] = {"", "ID_WriteToEverybody", "ID_WriteToParty", "ID_WriteToClan"};
  const std::string& begun = m_WrittenMessages[m_Channel];
  m_Hint->setText(begun.empty() ? translated(HINTS[size_t(m_Channel)]) : begun);
  m_Hint->setColor(*paletteColor(begun.empty() ? "dim" : "white"));
}

void ChatCoreGui::SelectChannel(ShownChannel channel) {
  hideKeyboard();  // keeps the text that the player has begun, for the channel that was open until now
  m_Channel = channel;
  Initialize();
  hideError();
  follow(channelOf(channel));
  m_Lines.clear();
  // Lower than any message number, so showLines() takes everything the channel still holds.
  m_NextNumber = INT64_MIN;
  m_ForceAlignLast = true;
  showStatus();
  showLines();
}

void ChatCoreGui::follow(ChatChannelBase* channel) {
  // The old subscriptions end first; otherwise messages of a channel that is no longer shown would
  // still make sounds and redraw the list.
  for (Subscription& heard : m_OfChannel) heard.end();
  m_OfChannel.clear();
  m_SelectedChannel = channel;
  if (!channel) return;
  m_OfChannel = {channel->OnNewMessage.add(this, [this] { showLines(); }),
                 channel->OnStatusChanged.add(this, [this] { showStatus(); }),
                 channel->onReceived.add(this, [this](auto&) { PlaySound(m_MsgReceivedSound.get()); }),
                 channel->OnSendDone.add(this,
                                         [this] {
                                           showStatus();
                                           PlaySound(m_MsgSentSound.get());
                                         }),
                 channel->OnFailedSendMessage.add(this, [this](const std::string& text) {
                   // The text goes back into the input, so the player can try again without typing
                   // it anew.
                   keep(text);
                   m_ErrorText->setText(translated("ID_FAILED_SEND_MESSAGE"));
                   m_ErrorOverlay->setActive(true);
                   showStatus();
                 })};
}

void ChatCoreGui::showStatus() {
  m_InProgresIndicator->setActive(m_SelectedChannel && m_SelectedChannel->sendingInProgress);
  m_OfflineIndicator->setActive(!m_SelectedChannel || !m_SelectedChannel->isOnline);
}

// ---- The messages

// New messages are added below. While the player reads further up, the view doesn't move, and old messages stay.
void ChatCoreGui::showLines() {
  constexpr float AT_END = 0.001f;
  const auto all = m_SelectedChannel ? m_SelectedChannel->GetAllMessages() : std::vector<CoreChatMessage>();
  const int64_t first = m_SelectedChannel ? m_SelectedChannel->firstNumber() : 0;
  const Rect &content = m_View->content(), &view = *m_View->object().rect();
  // A list shorter than the view counts as being at its end. The exchange stands first so that the
  // flag is used up even when the view is at the end anyway.
  const bool isAtEnd = m_View->position().y < AT_END || content.size().y <= view.size().y,
             toEnd = std::exchange(m_ForceAlignLast, false) || isAtEnd;

  // Lines that the channel has dropped go away just when the view jumps to the end; removing them
  // earlier would shift what the player is reading.
  if (toEnd) std::erase_if(m_Lines, [first](const Line& line) { return line.number < first; });
  // With first 40, ten messages and m_NextNumber 47, the loop adds numbers 47 to 49 and the next
  // is 50. If m_NextNumber is below first, it starts at index 0.
  for (int64_t i = std::max(m_NextNumber, first) - first; i < int64_t(all.size()); i++)
    append(all[size_t(i)], first + i);
  m_NextNumber = first + int64_t(all.size());

  // The margin from the last call has to go first, or it would be part of the content's size from
  // which the new one is worked out.
  m_Table->setEnds(0, 0);
  m_Table->show(
      int(m_Lines.size()),
      [this](int i, Object& row) { row.get<ChatMessageRecordBase>()->Init(m_Lines[size_t(i)].message); },
      [this](int i) {
        const Line& line = m_Lines[size_t(i)];
        const float title = line.example->get<ChatMessageRecordBase>()->titleLengthFor(line.message);
        return RowList::Kind{line.example, line.length + title};
      });
  // If there are only a few messages, they stand at the view's lower end.
  m_Table->setEnds(std::max(view.size().y - content.size().y, 0.0f), 0);
  // Comes after the table and its margin are set, since both change where the end is.
  if (toEnd) m_View->setPosition({0, 0});
  m_Empty->setActive(m_SelectedChannel && m_Lines.empty());
  if (m_SelectedChannel) m_ConnectionManager->ChatSnown(m_SelectedChannel->channelName);
}

void ChatCoreGui::append(const CoreChatMessage& message, int64_t number) {
  const bool isNews = ChatSystemMsgGui::kindOf(message) != ClanChatMessageType::Normal;
  // Such a message gets no line, but its number is used up, so it isn't looked at again.
  if (!isNews && !message.data.contains(CoreChatMessage::TEXT_DATA_KEY)) return;
  Object& example = isNews ? *m_News : m_SelectedChannel->isOwn(message) ? *m_OwnLine : *m_Line;
  // The length of the text is measured once here; the title's is added at each layout.
  m_Lines.push_back({number, message, example, example.get<ChatMessageRecordBase>()->lengthFor(message)});
}

// ---- Writing a message

// Whether a text has nothing but blanks. Other players would see an empty bubble.
static bool saysNothing(const std::string& text) {
  constexpr std::u32string_view BLANKS = U" \t\n\u00a0\u200b\u3000";
  return characters(text).find_first_not_of(BLANKS) == std::u32string::npos;
}

void ChatCoreGui::write() {
  m_Keyboard = std::make_unique<Keyboard>(m_WrittenMessages[m_Channel], int(ChatChannelBase::CHAR_LIMIT));
}
void ChatCoreGui::send() {
  hideKeyboard();
  // A copy, because keep("") clears the stored text before it is sent. hideKeyboard() has just
  // stored what was being typed.
  const std::string text = m_WrittenMessages[m_Channel];
  if (text.empty()) return write();
  // Clears before sending, so that a failed SubmitMessage() can put the text back; the other way
  // round it would be lost.
  keep("");
  SubmitMessage(text);
}
// Keeps a text that hasn't been sent. The keyboard begins with it when it opens again.
void ChatCoreGui::keep(const std::string& text) {
  m_WrittenMessages[m_Channel] = saysNothing(text) ? "" : text;
  Initialize();
}
void ChatCoreGui::hideKeyboard() {
  using enum Keyboard::Status;
  // A keyboard that was closed by confirming or cancelling isn't kept here; onFrame() deals with
  // those.
  if (m_Keyboard && (m_Keyboard->isVisible() || m_Keyboard->status() == LostFocus)) keep(m_Keyboard->text());
  m_Keyboard.reset();
}

void ChatCoreGui::onFrame() {
  if (!m_Keyboard || m_Keyboard->isVisible()) return;
  // Taken out of the member first, so that the closed keyboard is handled once.
  const auto keyboard = std::exchange(m_Keyboard, nullptr);
  // Losing the focus keeps the text as a draft. Any other end clears it, and a confirmed text is
  // then sent.
  keep(keyboard->status() == Keyboard::Status::LostFocus ? keyboard->text() : "");
  if (keyboard->status() == Keyboard::Status::Done) SubmitMessage(keyboard->text());
}

void ChatCoreGui::SubmitMessage(const std::string& text) {
  // The limit counts characters, not bytes, so a text in a script with long encodings may be just
  // as long.
  if (saysNothing(text) || characters(text).size() > ChatChannelBase::CHAR_LIMIT || !m_SelectedChannel) return;
  // The view jumps to the end for the player's own message, even if he was reading further up, but
  // just when the channel has taken it. If it is offline, nothing is sent and the text is kept.
  m_ForceAlignLast = m_SelectedChannel->isOnline && m_SelectedChannel->SendMessage(text);
  if (!m_ForceAlignLast) keep(text);
  showStatus();
}

}  // namespace QV::Gui
