/*
 * Shows the player's letters as a list, opens one of them and lets him claim its gifts.
 * InboxDialog keeps the choice in m_SelectedMessage: a press on a row goes up to MessageClicked(),
 * which marks the letter as read and hands it to MessageContentGui. Whether the list or the letter
 * is seen follows from that one field, so going back only has to clear it. An InboxChangedEvent
 * either rebuilds the sorted list or refreshes its rows in place. A claim goes through
 * InboxManager, and the server's reply is passed on as a RewardsGranted event.
 */
#include "engine/interface/Group.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/HeroSigns.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/requests/SocialRequests.h"
#include "game/social/InboxManager.h"

namespace QV::Gui {
using Letter = Meta::InboxManager::Letter;

// Text that begins with ID_ is the id of a translated text: the game's own letters are written so. `details` holds the
// values to put into it: ["2", "IV"].
static std::string written(const std::string& text, const LocalizationModule& localization,
                           const std::string& details = "") {
  if (!text.starts_with("ID_")) return text;
  std::vector<std::string> values;
  // Details that don't begin as a JSON list, such as the empty default, aren't parsed and leave
  // the values empty.
  if (details.starts_with('[')) readJsonText(details, values);
  // Makes it exactly two values, so that both can be read below. A list with only "2" gives 2 and
  // an empty text, and a third value would be dropped.
  values.resize(2);
  return localization.LocalizeFormat(text, values[0], values[1]);
}

// The day on which the letter was written, in the player's time zone.
static std::string dateOf(const Letter& letter, const Server::ServerTime& time) {
  return NumberFormatting::FormatDate(time.ConvertToLocal(letter->created));
}

// A letter in the list. Its picture is the first gift in it.
class InboxMessageGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(const Letter& letter) {
    constexpr float READ_ALPHA = 0.55f;
    // Has to come before when(), which reads m_Letter. press() hands the same letter to the
    // dialog.
    m_Letter = letter;
    // A letter waits while it holds unclaimed rewards, even if it was read. Such a letter has no
    // glow any more, but keeps its red badge and full opacity. Once it is claimed, the badge goes
    // and the row fades to 0.55.
    const bool hasGift = letter->haveRewards(), isWaiting = hasGift && !letter->isClaimed();
    m_Title->setText(written(letter->title, *m_Localization));
    m_When->setText(when());
    m_When->setColor(*paletteColor(isWaiting ? "action" : "dim"));
    m_RedBadge->setActive(!letter->read || isWaiting);
    m_Glow->setActive(!letter->read);
    m_Look->setAlpha(!letter->read || isWaiting ? 1 : READ_ALPHA);
    // The test of hasGift comes first because front() must not be called on an empty list. If
    // show() returns false for a gift, the envelope takes its place with the "gift" picture.
    const bool isThing = hasGift && m_Gift->show(letter->rewards.front());
    m_Gift->object().setActive(isThing);
    m_Envelope->object().setActive(!isThing);
    m_Envelope->setSprite(hasGift ? "gift" : letter->read ? "email-open" : "email");
  }
  // Defined at the end of the file, because it needs InboxDialog, which is declared after this
  // class.
  void press();
  FIELDS(m_Title, m_When, m_RedBadge, m_Glow, m_Look, m_Envelope, m_Gift)

 private:
  // Without rewards this is only the date, and a claimed letter says so before the date. A waiting
  // one gives the number of its gifts and the time left instead: three rewards put 3 into
  // ID_XGifts, while a single one has its own text. The time is worked out when the row is shown
  // and stays as it is until the next show().
  std::string when() const {
    const std::string date = dateOf(m_Letter, m_PlayerManager->serverTime);
    if (!m_Letter->haveRewards()) return date;
    if (m_Letter->isClaimed()) return translated("ID_Claimed") + " · " + date;
    const int count = int(m_Letter->rewards.size()),
              left = m_PlayerManager->serverTime.secondsUntil(m_Letter->expiration);
    return (count == 1 ? translated("ID_AGift") : translated("ID_XGifts", count)) + " · " +
           translated("ID_XLeft", NumberFormatting::FormatTimeShort(left, *m_Localization));
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  Letter m_Letter;
  Ref<Label> m_Title, m_When;
  Ref<Object> m_RedBadge, m_Glow;
  Ref<Group> m_Look;
  Ref<Image> m_Envelope;
  Ref<RewardThingGui> m_Gift;
};
COMPONENT(InboxMessageGui)
OPERATION(InboxMessageGui, press)

// The open letter.
class MessageContentGui : public GUIElement {
 public:
  NEEDS(m_InboxManager, m_PlayerManager)
  void show(const Letter& letter) {
    // Has to be asked before setActive() below. It is true only when the panel goes from closed to
    // open, so a letter that is already open isn't blanked and faded in again when the inbox
    // changes.
    const bool isOpened = letter && !object().isSwitchedOn();
    m_Letter = letter;
    if (isOpened)
      for (Label* line : {m_Title.get(), m_From.get()}) line->setText("");  // write() fills them again
    object().setActive(letter != nullptr);
    if (!isOpened) return;
    get<Group>()->setAlpha(0);
    fadeTo(*get<Group>(), 1, 0.2f).unscaled();
  }
  void Initialize() override {
    // No letter is chosen, as after a return to the list.
    if (!m_Letter) return;
    const std::string sender = written(m_Letter->sender, *m_Localization),
                      date = dateOf(m_Letter, m_PlayerManager->serverTime);
    // A letter without a sender shows only the date. The title starts 0.2 seconds after this line,
    // so the two are written partly at the same time.
    write(*m_From, sender.empty() ? date : translated("ID_FromXInbox", sender) + " · " + date, 0);
    write(*m_Title, written(m_Letter->title, *m_Localization), 0.2f);
    // Only the body gets the letter's data. The title and the sender are translated with two empty
    // values.
    m_Body->setText(written(m_Letter->text, *m_Localization, m_Letter->data));
    showRewards();
  }
  void ConnectEvents() override {
    hear<Server::ClaimMessageAction>([this](const Server::ClaimMessageAction& claim) {
      // The rewards announced are those in the server's reply, not the list in the letter.
      m_EventAggregator->Publish(Events::RewardsGranted{claim.serverResult->rewards, ""});
    });
  }
  Task<> claim() {
    auto wait = Wait();
    co_await m_InboxManager->ClaimMessageRewardsAsync(m_Letter);
    // Reads isClaimed() again, which swaps the claim button for the done mark. If the letter was
    // closed during the wait, Initialize() returns at once.
    Initialize();
  }
  FIELDS(m_Title, m_From, m_Paper, m_Body, m_RewardsPart, m_Rewards, m_Claim, m_Done, m_Left)

 private:
  // Writes a line of text character by character. Each line takes the same time, however long it is.
  static void write(Label& line, const std::string& text, float delay) {
    constexpr float SECONDS = 0.4f;
    // A text of 20 plain letters gets a step of 0.4 / 20 = 0.02 seconds. The max() keeps an empty
    // text from dividing by zero.
    reveal(line, text, SECONDS / std::max(1.f, float(text.size())), delay);
  }
  // Shows up to COLUMNS rewards in one centred row. For more, there is room for two rows, and the list scrolls.
  void showRewards() {
    constexpr int COLUMNS = 4;
    constexpr float BELOW_TEXT = 60, ONE_ROW = 630, ANOTHER = 300;
    const int count = int(m_Letter->rewards.size());
    const bool isClaimed = m_Letter->isClaimed();
    // Four rewards need 630 units and five need 930. The paper's lower edge is then set 10 units
    // above that, at 640 or 940, or at 60 if there are no rewards.
    const float room = count > COLUMNS ? ONE_ROW + ANOTHER : ONE_ROW;
    m_Paper->setOffsets({m_Paper->offsetMin().x, count > 0 ? room + 10 : BELOW_TEXT}, m_Paper->offsetMax());
    m_RewardsPart->setActive(count > 0);
    m_RewardsPart->rect()->setOffsets({}, {0, room});
    // The lambda holds the letter and its state itself, so the tiles don't depend on m_Letter,
    // which show() can replace.
    m_Rewards->show(count, [letter = m_Letter, isClaimed](int i, Object& tile) {
      tile.get<RewardBoxGui>()->show(letter->rewards[size_t(i)],
                                     isClaimed ? RewardBoxGui::State::Claimed : RewardBoxGui::State::Offered);
    });
    engine::Rect& rewards = *m_Rewards->object().rect();
    // The left edge of the first tile plus the right edge of the last one in the first row is
    // twice the middle of that row. Two tiles from 0 to 200 and from 220 to 420 give 420, so the
    // list moves 210 to the left. It needs the tiles placed by show() above, and without rewards
    // there is no tile to ask for.
    const float middle =
        count == 0 ? 0 : m_Rewards->placeOf(0).min.x + m_Rewards->placeOf(std::min(count, COLUMNS) - 1).max.x;
    rewards.setAnchoredPosition({-middle / 2, rewards.anchoredPosition().y});
    m_Claim->setActive(!isClaimed);
    m_Done->setActive(isClaimed);
    m_Left->Initialize([this] { return m_PlayerManager->serverTime.secondsUntil(m_Letter->expiration); });
  }

  Ref<Meta::InboxManager> m_InboxManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Letter m_Letter;
  Ref<Label> m_Title, m_From, m_Body;
  Ref<Rect> m_Paper;
  Ref<Object> m_RewardsPart, m_Claim, m_Done;
  Ref<RowList> m_Rewards;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(MessageContentGui)
OPERATION(MessageContentGui, claim)

// The window of the player's letters. The chosen letter lies over the list, and the back key returns to the list.
class InboxDialog : public GUIDialog {
 public:
  NEEDS(m_InboxManager)
  void ShowFor(const Events::OpenInbox& wanted) {
    ShowDialog();
    // If no letter has the wanted id, none is opened and the list stays in view.
    for (const Letter& letter : m_InboxManager->allMessages())
      if (letter->messageId == wanted.messageId) MessageClicked(letter);
  }
  void Initialize() override {
    std::vector<Letter> letters = m_InboxManager->allMessages();
    // False sorts before true, so unread letters come first. The sort is stable, which keeps the
    // manager's order within both groups, and it works on a copy.
    std::ranges::stable_sort(letters, {}, [](const Letter& letter) { return letter->read; });
    // The chosen letter may have been removed. The choice is then dropped, and the list comes
    // back.
    if (std::ranges::find(letters, m_SelectedMessage) == letters.end()) m_SelectedMessage = nullptr;
    m_Messages->show<InboxMessageGui>(letters);
    m_None->setActive(letters.empty());
    InitializeContent();
  }
  void ConnectEvents() override {
    hear<Events::InboxChangedEvent>([this](const Events::InboxChangedEvent& change) {
      if (change.removed || change.added) return Initialize();
      // A letter that was just read stays where it is: Initialize() would move it below the unread letters.
      m_Messages->refresh();
      InitializeContent();
    });
  }
  // Forgets the choice, so that the window begins with the list the next time.
  void DisconnectEvents() override { m_SelectedMessage = nullptr; }
  void MessageClicked(const Letter& letter) {
    // Set before ReadMessage(), so that an InboxChangedEvent sent during that call would already
    // find the new choice. Null means a return to the list, and nothing is marked as read.
    m_SelectedMessage = letter;
    if (letter) m_InboxManager->ReadMessage(*letter);
    InitializeContent();
  }
  void toList() { MessageClicked(nullptr); }
  void OnBack() override { m_SelectedMessage ? toList() : HideDialog(); }
  // Unlike the back key, this closes the window even while a letter is open.
  void close() override { HideDialog(); }
  FIELDS(m_List, m_Unread, m_Messages, m_None, m_Content)

 private:
  void InitializeContent() {
    const auto unread =
        std::ranges::count(m_InboxManager->allMessages(), false, [](auto& letter) { return letter->read; });
    m_Unread->setText(unread == 0   ? ""
                      : unread == 1 ? translated("ID_1UnreadMessage")
                                    : translated("ID_XUnreadMessages", NumberFormatting::Format(int(unread))));
    m_List->setActive(!m_SelectedMessage);
    m_Content->show(m_SelectedMessage);
  }

  Ref<Meta::InboxManager> m_InboxManager;
  Letter m_SelectedMessage;
  Ref<Object> m_List, m_None;
  Ref<Label> m_Unread;
  Ref<RowList> m_Messages;
  Ref<MessageContentGui> m_Content;
};
COMPONENT(InboxDialog)
OPERATION(InboxDialog, toList)
OPENED_BY(InboxDialog, Events::OpenInbox)

void InboxMessageGui::press() { object().above<InboxDialog>()->MessageClicked(m_Letter); }

}  // namespace QV::Gui
