/*
 * Shows the boosters of the hero on the screen as a list and as cards. When the camera goes to
 * another hero, the widget reads his boosters once and gives the same vector to the list and to
 * the card controller. Events of the match then only name a booster type, which the controller
 * looks up in what it was given. Cards wait in a queue, and the end of each animation starts the
 * next one.
 */
#include "game/gui/hud/parts/BoosterIngameWidget.h"

#include "framework/device/PlayerInput.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/gui/hud/parts/IngameInfoWidget.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"

namespace QV::Gui {

COMPONENT(BoosterIngameWidget)
COMPONENT(BoostersListInfo)
COMPONENT(BoosterCardAnimationController)

// ---- The list

class BoosterListElement : public Component {
 public:
  void Initialize(const std::string& text, std::optional<Color> rarity) {
    m_Text->setText(text);
    m_Hexagon->setColor(rarity.value_or(Color{0, 0, 0, 0}));
    // With a hexagon the words begin further right, at 52; without a rarity the hexagon is
    // transparent and they begin at 12.
    const float inset = rarity ? 52 : 12;
    Rect& words = *m_Text->object().rect();
    words.setAnchoredPosition({inset, 0});
    // The row is as wide as its words, but no wider than their rect allows. With a hexagon, words
    // of 200 in a rect of 300 give 52 + 28 + 200 = 280.
    object().rect()->setSize({inset + 28 + std::min(m_Text->preferredSize().x, words.size().x), 62});
  }
  FIELDS(m_Hexagon, m_Text)

 private:
  Ref<Image> m_Hexagon;
  Ref<Label> m_Text;
};
COMPONENT(BoosterListElement)

void BoostersListInfo::onCreated() {
  get<PlayerInput::ButtonInGame>()->ButtonPressed.add(this, [this] { ToggleOpen(!m_IsOpen); });
}

void BoostersListInfo::ForceUpdate(const std::vector<IngameBooster>& boosters) {
  m_Boosters = boosters;
  m_Count->setText(NumberFormatting::Format(int(boosters.size())));
  // Opening with the unchanged state fills the rows anew, so an open list shows the new boosters
  // at once.
  ToggleOpen(m_IsOpen);
}

void BoostersListInfo::ToggleOpen(bool isOpen) {
  m_IsOpen = isOpen;
  m_Arrow->setSprite(isOpen ? "chevron-up" : "chevron-down");
  const bool isEmpty = m_Boosters.empty();
  // A closed list has no rows. An open one without boosters still has one row, which says that
  // there are none.
  m_Rows->show(!isOpen   ? 0
               : isEmpty ? 1
                         : int(m_Boosters.size()),
               [&](int i, Object& row) {
                 const IngameBooster* booster = isEmpty ? nullptr : &m_Boosters[size_t(i)];
                 row.get<BoosterListElement>()->Initialize(
                     booster ? booster->text.description : m_Localization->Localize("ID_NoActiveBoosters"),
                     booster ? std::optional(booster->color) : std::nullopt);
               });
}

// ---- The cards

void BoosterCardAnimationController::Initialize(const std::vector<IngameBooster>& boosters) {
  m_ProcessingQueue.clear();
  m_LookupTable.clear();
  // emplace keeps the first entry, so of two boosters with the same type only the first can be
  // shown by an event.
  for (const IngameBooster& booster : boosters) m_LookupTable.emplace(booster.type, booster);
  // Only the first call queues the cards of the start. Later calls, for another hero, just replace
  // the table and drop the cards that still waited.
  if (std::exchange(m_AlreadyShown, true)) return CheckQueue();
  for (const IngameBooster& booster : boosters)
    if (std::ranges::find(m_ShownLater, booster.type) == m_ShownLater.end()) m_ProcessingQueue.push_back(booster);
  // This sequence only waits. As end() marks it as busy, boosters that act in the meantime join
  // the queue instead of covering the mode's card.
  m_Shown = Sequence(this).wait(GameplayCard::LENGTH);  // the card that introduces the mode goes first
  end();
}

void BoosterCardAnimationController::OnTriggeredBoosterEffect(BoosterType type) {
  constexpr double COOLDOWN = 30;  // seconds between two cards of one booster: some boosters act all the time
  const auto booster = m_LookupTable.find(type);
  if (booster == m_LookupTable.end()) return;
  // The first time, emplace stores the current time and the cooldown isn't checked. Later it
  // leaves the old time in place for the comparison: after a card at 100 s, an event at 129 s is
  // ignored and one at 130 s counts. Ignored events don't prolong the cooldown.
  auto [last, isFirst] = m_LastFired.emplace(type, Time::now());
  if (!isFirst && Time::now() < last->second + COOLDOWN) return;
  last->second = Time::now();
  m_ProcessingQueue.push_back(booster->second);
  CheckQueue();
}

void BoosterCardAnimationController::onDisabled() {
  m_Shown.kill();
  // If this stayed true, CheckQueue() would refuse every later card.
  m_IsBusy = false;
  m_ProcessingQueue.clear();
  get<Group>()->setAlpha(0);
}

void BoosterCardAnimationController::CheckQueue() {
  if (m_IsBusy || m_ProcessingQueue.empty()) return;
  // Taken out by value, because pop_front() destroys the element.
  const IngameBooster booster = std::move(m_ProcessingQueue.front());
  m_ProcessingQueue.pop_front();
  m_Plate->setColor(booster.color);
  m_Icon->setSprite(booster.text.icon);
  m_Name->setText(booster.text.name);
  if (m_SoundsManager)
    m_SoundsManager->PlayMenuSound(SoundEntryBase::named("Booster-you"), false, SoundLayers::GUI_INFO_LAYER);
  animate();
}

// The card turns around once while it comes in, bounces, flashes, and leaves to the side that it came from.
void BoosterCardAnimationController::animate() {
  constexpr float REST = 151, ASIDE = -170;
  Rect& rect = *object().rect();
  // The sequence before may have been killed halfway, so place, scale, rotation and alphas all
  // start from fixed values. The height on the screen is kept.
  rect.setAnchoredPosition({ASIDE, rect.anchoredPosition().y});
  object().setLocalScale(Vector3::one());
  object().setLocalRotation({});
  get<Group>()->setAlpha(1);
  m_White->setAlpha(0);
  m_Name->setAlpha(0);  // the name comes when the card has turned: nobody could read it before
  m_White->object().setLocalScale({0.8f, 0.8f, 1});
  m_Shown = Sequence(this);
  m_Shown.append(scaleTo(object(), 0.8f, 0.16f)).join(anchorXTo(rect, REST, 0.16f));
  m_Shown.join(turnBy(object(), {0, 360, 0}, 0.35f).ease(Ease::Linear));
  m_Shown.append(scaleTo(object(), 1.25f, 0.08f)).append(scaleTo(object(), 0.8f, 0.09f));
  m_Shown.append(scaleTo(object(), 1, 0.1f));
  m_Shown.insert(0.35f, fadeTo(*m_Name, 1, 0.1f));
  // Inserted times count from the start. The turn lasts 0.35 s and the two bounces 0.08 s and 0.09
  // s, so the flash begins at 0.52 s. Its fade and its growth both end at 0.83 s.
  m_Shown.insert(0.52f, fadeTo(*m_White, 0.5f, 0.1f)).insert(0.62f, fadeTo(*m_White, 0, 0.21f));
  m_Shown.insert(0.52f, scaleTo(m_White->object(), 1.8f, 0.31f));
  // A short swing further in, then out to the side by 1.31 s.
  m_Shown.insert(1.01f, anchorXTo(rect, REST + 54, 0.11f)).insert(1.12f, anchorXTo(rect, ASIDE, 0.19f));
  end();
}

void BoosterCardAnimationController::end() {
  m_IsBusy = true;
  // Needs the finished m_Shown, so it is called after the sequence is built. The callback clears
  // m_IsBusy before CheckQueue(), which would otherwise return at once.
  m_Shown.onComplete([this] {
    m_IsBusy = false;
    get<Group>()->setAlpha(0);
    CheckQueue();
  });
}

// ---- The widget with the list and the cards

void BoosterIngameWidget::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &BoosterIngameWidget::OnUpdateGame, 30);
}

void BoosterIngameWidget::Initialize() { forceHidden = m_BoostersManager && !m_BoostersManager->isBoostersUnlocked(); }

void BoosterIngameWidget::onDisabled() {
  GUIWidget::onDisabled();
  // Forgetting the hero makes the next update fill the list again, even if the same hero is shown.
  m_ShowedFor = {};
  m_OnTriggerBoosterEvent.reset();
}

std::vector<IngameBooster> BoosterIngameWidget::boostersOf(const RuntimePlayer& player) const {
  std::vector<IngameBooster> boosters;
  for (const PlayerBoosters::Booster& booster : player.boosters.boosters) {
    const std::string id = BoosterCatalogue::CreateBoosterFullId(booster.type(), booster.variant());
    // Boosters that the catalogue doesn't know are left out.
    const BoosterBase* known = m_Catalogue->find(id);
    if (known)
      boosters.push_back({booster.type(), Meta::boosterText(m_Tables->tables(), *m_Localization, id, booster.tier),
                          RaritiesGui::GetUiColor(known->rarity)});
  }
  return boosters;
}

void BoosterIngameWidget::OnUpdateGame(const Game::MatchView& match) {
  const auto* live = match.get<LiveData>();
  m_WidgetContent->object().setActive(!forceHidden && live);
  if (!m_WidgetContent->object().isSwitchedOn()) return;
  if (!m_OnTriggerBoosterEvent)
    m_OnTriggerBoosterEvent =
        match.game.events.Subscribe<EventTriggerBoosterEffect>([this](const EventTriggerBoosterEffect& event, int32_t) {
          // m_ShowedPlayer is read when the event comes, so one subscription serves whichever hero
          // is shown.
          if (event.player == m_ShowedPlayer) m_BoosterCard->OnTriggeredBoosterEffect(BoosterType(event.booster));
        });
  // While announcements are queued (isShowing()), the boosters are half transparent, as announcements matter more.
  m_WidgetContent->setAlpha(menu().Get<IngameInfoWidget>()->isShowing() ? 0.5f : 1);
  // Everything below runs only when the shown entity has changed.
  if (std::exchange(m_ShowedFor, match.shown) == match.shown) return;
  m_ShowedPlayer = live->myOwner;
  if (!m_Catalogue) m_Catalogue.emplace(m_Tables->tables());
  const RuntimePlayer* player = match.frame.GetPlayerOrBotDataWithCheck(live->myOwner);
  // Without player data both parts get an empty list, so that nothing of the previous hero
  // remains.
  const auto boosters = player ? boostersOf(*player) : std::vector<IngameBooster>();
  m_BoostersInfoPanel->ForceUpdate(boosters);
  m_BoosterCard->Initialize(boosters);
}

}  // namespace QV::Gui
