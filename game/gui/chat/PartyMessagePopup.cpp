/*
 * Queues party messages and shows them singly in a popup. ShowFor puts a message into m_Waiting,
 * showNext moves the foremost into m_Shown and starts the popup, and end() goes on to the next or
 * hides it. Opening the chat, losing the team or starting a game drops whatever still waits.
 */
#include <deque>

#include "engine/core/Utf8.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/SocialEvents.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/PopupElementGui.h"
#include "game/social/ChatSession.h"
#include "game/social/chat/ConnectionManager.h"

namespace QV::Gui {

// Shows what the party's members write while the chat is closed, one message after the other. A press opens the chat.
class PartyMessagePopup : public PopupElementGui {
 public:
  NEEDS(m_Session, m_GameFlowManager)
  void ShowFor(const PartyMessageReceived& said) {
    // Messages that come while the chat is open or a game runs are dropped, not kept for later.
    if (m_Session->isChatOpen() || (m_GameFlowManager && m_GameFlowManager->isInGameState())) return;
    m_Waiting.push_back(said.message);
    // If a popup is already up, the message just waits until end() fetches it.
    if (!isOverlayShown()) showNext();
  }
  void Initialize() override {
    const Meta::PlayerInfo* author = m_Session->players.GetForPlayer(m_Shown.author);
    m_Face->Initialize(author ? author->ico.value : 0);
    m_Autor->setText(m_Shown.value(CoreChatMessage::AUTOR_NAME));
    m_MessageText->setText(m_Shown.value(CoreChatMessage::TEXT_DATA_KEY));
  }
  void ConnectEvents() override {
    // Comes when the chat closes as well as when it opens.
    hear<ChatOpenStateChanged>([this](auto&) { stop(); });
    hear<Events::GameStatusChangedEvent>([this](const Events::GameStatusChangedEvent& party) {
      if (party.state == Events::TeamCreatingState::NoTeam) stop();
    });
    hear<Events::StartLoading>([this](const Events::StartLoading& loading) {
      if (loading.type == Events::StartLoading::LoadingType::StartGame) stop();
    });
  }
  void press() { m_EventAggregator->Publish(Events::OpenChat{}); }
  FIELDS(m_Face, m_Autor, m_MessageText)

 protected:
  bool isOfScreen() const override { return false; }
  bool isFromRight() const override { return true; }
  void end() override { m_Waiting.empty() ? HideOverlay() : showNext(); }

 private:
  void showNext() {
    // A message stays A_LETTER seconds for each letter, but at least SHORTEST and at most LONGEST seconds.
    constexpr float A_LETTER = 0.06f, SHORTEST = 1.8f, LONGEST = 7;
    // m_Waiting mustn't be empty here: ShowFor has just added a message, and end() checks before
    // it calls.
    m_Shown = m_Waiting.front();
    m_Waiting.pop_front();
    // Counts characters, not bytes, so text in other scripts doesn't stay longer. 10 letters give
    // 1.8 seconds, 50 give 3 and 200 give 7.
    const size_t letters = characters(m_Shown.value(CoreChatMessage::TEXT_DATA_KEY)).size();
    ShowPopup(std::clamp(A_LETTER * float(letters), SHORTEST, LONGEST));
  }
  void stop() {
    // Without this, a later end() would bring up the messages that were left.
    m_Waiting.clear();
    HideOverlay();
  }

  Ref<ChatSession> m_Session;
  OptionalRef<IGameFlow> m_GameFlowManager;
  std::deque<CoreChatMessage> m_Waiting;
  CoreChatMessage m_Shown;
  Ref<PlayerIconGui> m_Face;
  Ref<Label> m_Autor, m_MessageText;
};
COMPONENT(PartyMessagePopup)
OPERATION(PartyMessagePopup, press)
OPENED_BY(PartyMessagePopup, PartyMessageReceived)

}  // namespace QV::Gui
