#pragma once
#include "framework/device/SoundEntry.h"
#include "framework/gui/WindowKit.h"
#include "game/requests/ChatChannels.h"

namespace engine {
class Keyboard;
}
namespace QV {
class ConnectionManager;
}

namespace QV::Gui {

ENUM(ShownChannel, uint8_t, None, Global, Party, Clan)

// The messages of one chat channel, and a bar to write in. To add it, write in a .template file:
// `Chat chat-view channel=Clan`
class ChatCoreGui : public GUIElement {
 public:
  NEEDS(m_ConnectionManager)
  void Initialize() override;
  void ConnectEvents() override;
  void DisconnectEvents() override;
  void SelectChannel(ShownChannel channel);  // None: shows and follows no channel
  void onFrame() override;
  void write();  // opens the keyboard
  void send();   // sends what stands in the bar
  void hideError() { m_ErrorOverlay->setActive(false); }
  FIELDS(m_Channel, m_View, m_Table, m_Line, m_OwnLine, m_News, m_Hint, m_Empty, m_InProgresIndicator,
         m_OfflineIndicator, m_ErrorOverlay, m_ErrorText, m_MsgSentSound, m_MsgReceivedSound)

 private:
  struct Line {
    int64_t number;  // the message's number in its channel
    CoreChatMessage message;
    Ref<Object> example;
    float length;
  };
  ChatChannelBase* channelOf(ShownChannel channel) const;  // nullptr: the player has no such channel
  void follow(ChatChannelBase* channel);
  void showStatus();
  void showLines();
  void append(const CoreChatMessage& message, int64_t number);
  void keep(const std::string& text);
  void hideKeyboard();
  void SubmitMessage(const std::string& text);

  OptionalRef<ConnectionManager> m_ConnectionManager;
  Ref<ChatChannelBase> m_SelectedChannel;
  std::vector<Subscription> m_OfChannel;
  std::vector<Line> m_Lines;
  int64_t m_NextNumber = INT64_MIN;  // of the message that comes next
  bool m_ForceAlignLast = false;
  std::unique_ptr<Keyboard> m_Keyboard;
  std::map<ShownChannel, std::string> m_WrittenMessages;  // texts that the player has begun, but not sent

  ShownChannel m_Channel = ShownChannel::None;
  Ref<ScrollView> m_View;
  Ref<RowList> m_Table;
  Ref<Object> m_Line, m_OwnLine, m_News;  // the table's rows are copies of these
  Ref<Label> m_Hint, m_ErrorText;
  Ref<Object> m_Empty, m_InProgresIndicator, m_OfflineIndicator, m_ErrorOverlay;
  Ref<SoundEntryBase> m_MsgSentSound, m_MsgReceivedSound;
};

}  // namespace QV::Gui
