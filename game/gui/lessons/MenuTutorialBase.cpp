/*
 * Each frame asks the derived lesson for its way and searches it from the goal backwards for a
 * signpost whose first element lies on the topmost dialog. If that one can be pressed now, the
 * overlay shows it; otherwise the overlay waits or steps aside, and getLost() counts the time.
 * Presses reach the lesson through their own event: they delay the next signpost for a moment, and
 * too many in vain set the player free. The object destroys itself when the lesson is learned and
 * its way is empty, or when nothing could be shown for too long.
 */
#include "game/gui/lessons/MenuTutorialBase.h"

#include "engine/core/Log.h"
#include "game/flow/events/AnalyticsEvent.h"

namespace QV::Gui {

COMPONENT(MenuTutorialBase)

void MenuTutorialBase::ConnectEvents() {
  m_HighlightElementsOverlay = object().above<GUIMenu>()->Get<HighlightElementsOverlay>();
  m_HighlightElementsOverlay->ShowOverlay();
  hear(Button::anyClicked(), [this](Button&) { onPressed(); });
}
void MenuTutorialBase::DisconnectEvents() {
  if (m_HighlightElementsOverlay) m_HighlightElementsOverlay->HideOverlay();  // null while the menu is being destroyed
}

void MenuTutorialBase::onFrame() {
  if (isLearned()) Complete();
  const Way way = this->way();
  const auto next = std::find_if(way.rbegin(), way.rend(), [this](const Signpost& post) {
    return !post.elements.empty() && isOnTop(*post.elements.front());
  });
  if (next != way.rend() && isReady(*next)) return show(*next);
  if (next != way.rend()) m_HighlightElementsOverlay->hold();
  else m_HighlightElementsOverlay->stepAside();
  // An empty way alone doesn't end a lesson that isn't learned yet: getLost() gives it ten seconds
  // more.
  if (m_IsCompleted && way.empty()) object().destroy();
  else getLost(next != way.rend());
}

void MenuTutorialBase::Complete() {
  // isLearned() stays true on later frames, so the exchange lets the player's record be written
  // just once by this lesson.
  if (std::exchange(m_IsCompleted, true)) return;
  m_PlayerManager->data.completeTutorial(tutorialId());
}

void MenuTutorialBase::onPressed() {
  m_PressedAt = Time::unscaledNow();
  m_Presses++;
  if (!m_IsFree) m_HighlightElementsOverlay->hold();
}

void MenuTutorialBase::show(const Signpost& next) {
  constexpr int IN_VAIN = 5;  // presses, after which the player may press anything
  m_LostFor = 0;
  // show() runs every frame, so the count starts anew only when the text changes. Four presses
  // under the same text leave a strict signpost strict; after the fifth it is shown as a mere
  // suggestion.
  if (std::exchange(m_Said, next.text) != next.text) m_Presses = 0;
  m_IsFree = next.how == Leading::Suggest || m_Presses >= IN_VAIN;
  m_HighlightElementsOverlay->Show(next.elements, next.text, m_IsFree ? Leading::Suggest : next.how, next.lit);
  if (!next.report.empty() && m_Reported.insert(next.report).second)
    m_EventAggregator->Publish(Events::AnalyticsEvent{next.report});
}

// Ends the lesson of a player who does something else instead. If he hasn't learned it by then, it comes again.
void MenuTutorialBase::getLost(bool isAlmostThere) {
  constexpr float UNTIL_OVER = 1, UNTIL_GIVEN_UP = 10;
  // The count only pauses here. It goes back to 0 in show().
  if (!m_GuiModule->visibleDialogs.empty() || object().above<GUIMenu>()->isWaiting()) return;  // the player is busy
  m_LostFor += Time::unscaledDelta();
  if (m_LostFor < (m_IsCompleted && !isAlmostThere ? UNTIL_OVER : UNTIL_GIVEN_UP)) return;
  if (!m_IsCompleted) logWarning("#MenuTutorial# nothing to press is there for " + std::string(nameOf(tutorialId())));
  object().destroy();
}

// ---- Where the player is

MenuTutorialBase::Elements MenuTutorialBase::at(std::string_view path, std::string_view screen) const {
  const Object& menu = object().above<GUIMenu>()->object();
  Object* found = menu.find(path, Search::ActiveOnly);
  const bool isThere = found && (screen.empty() || menu.find(screen, Search::ActiveOnly));
  return isThere ? Elements{found} : Elements();
}

MenuTutorialBase::Elements MenuTutorialBase::buttonAt(std::string_view path) const {
  Elements found = at(path);
  // Climbs until the same test holds that isReady() makes later. It relies on an active button
  // somewhere further up.
  for (Object*& part : found)
    while (!part->below<Button>(Search::ActiveOnly)) part = part->parent();
  return found;
}

MenuTutorialBase::Elements MenuTutorialBase::childOf(std::string_view path, int index) const {
  Elements found = at(path);
  for (Object*& child : found) child = child->children()[size_t(index)].get();
  return found;
}

bool MenuTutorialBase::isOnTop(const Object& element) const {
  const auto& dialogs = m_GuiModule->visibleDialogs;
  // Without dialogs the element must have none above it either, as null then equals null. With two
  // open, only elements of the last one count.
  return element.above<GUIDialog>() == (dialogs.empty() ? nullptr : dialogs.back().get());
}

// A list that still rolls would carry the element away from under the finger.
static bool isRolling(const Object* element) {
  const auto* list = element->above<ScrollView>();
  return list && list->isRolling();
}

// Whether the element can be pressed now. Just after another press it can't, as a second press might undo the first.
bool MenuTutorialBase::isReady(const Signpost& next) const {
  constexpr float BETWEEN_PRESSES = 0.4f;
  // m_IsFree still tells how the last signpost was shown. A free player may press anything, so
  // there is no pause for him.
  if (!m_IsFree && Time::unscaledNow() < m_PressedAt + BETWEEN_PRESSES) return false;
  if (!m_GuiModule->isScreenStateMachineInIdleState() || !m_GuiModule->isDialogInIdleState() ||
      object().above<GUIMenu>()->isWaiting() || std::ranges::any_of(next.elements, isRolling))
    return false;
  // Tell and Watch ask for no press, so their elements needn't have a button.
  return next.how == Leading::Tell || next.how == Leading::Watch ||
         std::ranges::all_of(next.elements, [](const Object* element) {
           const auto* button = element->below<Button>(Search::ActiveOnly);
           return button && button->isUsable();
         });
}

}  // namespace QV::Gui
