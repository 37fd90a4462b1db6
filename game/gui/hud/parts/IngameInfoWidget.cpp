// Announcements that concern everybody in a match: a crate comes, the area shrinks, or only a few players are left.
#include <deque>

#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/Announcements.h"
#include "game/flow/events/MatchEvents.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/gui/hud/parts/IngameInfoWidget.h"
#include "game/match/hub/Standings.h"

namespace QV::Gui {

COMPONENT(IngameInfoWidget)

void IngameInfoWidget::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &IngameInfoWidget::OnUpdateGame);
}

// If the card tells how long the match still takes, its text counts down with the clock.
void IngameInfoWidget::OnUpdateGame(const Game::MatchView& match) {
  const auto end = Game::endFrameOf(match.frame);
  const int seconds = end ? std::max(0, (*end - match.frame.Number) / match.frame.updateRate()) : 0;
  if (std::exchange(m_SecondsLeft, seconds) != seconds && m_Told.isAboutTime && m_Card->isShown())
    m_Card->setText(timeLeft());
}

std::string IngameInfoWidget::timeLeft() const {
  return Events::PlunderEndTimeComing(m_SecondsLeft).ToLocalizedText(*m_Localization);
}

void IngameInfoWidget::FirstInitialize() {
  m_Card->OnAnimationComplete.add(this, [this] {
    report(false);
    CheckContent();
  });
}

void IngameInfoWidget::Initialize() {
  m_QueuedInfo.clear();
  m_DeedIsTold.kill();
  m_Card->CleanUp();
  report(false);  // a screen that closed may have cut an announcement short
}

void IngameInfoWidget::report(bool isShown) {
  if (std::exchange(m_IsReported, isShown) != isShown) m_EventAggregator->Publish(InGameInfoAnimChangedEvent{isShown});
}

void IngameInfoWidget::ConnectEvents() {
  hear<Events::InGameAnimationEvent>([this](const Events::InGameAnimationEvent& event) {
    Announcement told{.picture = event.TextureName(),
                      .text = event.ToLocalizedText(*m_Localization),
                      .isMinor = event.isMinor(),
                      .heardAt = Time::now(),
                      .holdsFor = event.holdsFor()};
    if (const auto* sound = dynamic_cast<const Events::InGameSoundEvent*>(&event)) told.sound = sound->showSoundName();
    told.isAboutTime = dynamic_cast<const Events::PlunderEndTimeComing*>(&event);
    told.isHeadcount = dynamic_cast<const Events::LivingPlayersChange*>(&event) ||
                       dynamic_cast<const Events::LivingTeamsChange*>(&event);
    if (told.isHeadcount) std::erase_if(m_QueuedInfo, [](const Announcement& old) { return old.isHeadcount; });
    m_QueuedInfo.push_back(told);
    CheckContent();
  });
  hear<Events::SomeoneDiedEvent>([this](auto& event) { recount(*event.modeSpecificData); });
  // One message at a time: announcements wait while KillInfoWidget tells what the player or his team did.
  hear<Events::PlayerKilledByLocalEvent>([this](auto&) { letDeedGoFirst(); });
  hear<Events::PlayerAssistedByLocalEvent>([this](auto&) { letDeedGoFirst(); });
  hear<Events::TeammateDieEvent>([this](auto&) { letDeedGoFirst(); });
  hear<Events::PlayerRevivedEvent>([this](auto& event) {
    if (event.localPlayerRevived) letDeedGoFirst();
  });
}

// The announcement on the screen gives way to the player's deed. It comes again if there was no time to read it.
void IngameInfoWidget::letDeedGoFirst() {
  // Seconds: LENGTH for the first of the player's deeds, NEXT for each deed that waits behind it, READ to read an
  // announcement.
  constexpr float LENGTH = 2, NEXT = 0.8f, READ = 1.2f;
  if (m_Card->isShown()) {
    m_Card->CleanUp();
    if (Time::unscaledNow() < m_ToldAt + READ) m_QueuedInfo.push_front(m_Told);
    report(false);
  }
  m_DeedIsTold.kill();
  m_DeedsEnd = std::max(Time::now() + double(LENGTH), m_DeedsEnd + double(NEXT));
  m_DeedIsTold = delayedCall(this, float(m_DeedsEnd - Time::now()), [this] {
    m_DeedIsTold.kill();
    CheckContent();
  });
}

// If somebody dies while an announcement of how many are left still waits to be shown, it gets the new number.
void IngameInfoWidget::recount(const Events::DieEventData& death) {
  std::string text;
  if (const auto* solo = dynamic_cast<const Events::DeathmatchDieData*>(&death))
    text = Events::LivingPlayersChange(int(solo->place) - 1).ToLocalizedText(*m_Localization);
  else if (const auto* team = dynamic_cast<const Events::TeamDeathmatchDieData*>(&death); team && !team->canRevive)
    text = Events::LivingTeamsChange(int(team->teamPlace) - 1).ToLocalizedText(*m_Localization);
  else return;
  for (Announcement& told : m_QueuedInfo)
    if (told.isHeadcount) told.text = text;
}

void IngameInfoWidget::dropOutdated() {
  std::erase_if(m_QueuedInfo,
                [](const Announcement& told) { return Time::now() > told.heardAt + double(told.holdsFor); });
}

void IngameInfoWidget::CheckContent() {
  if (m_Card->isShown() || m_DeedIsTold.isActive()) return;
  dropOutdated();
  if (m_QueuedInfo.empty()) return;
  m_Told = std::move(m_QueuedInfo.front());
  m_ToldAt = Time::unscaledNow();
  m_QueuedInfo.pop_front();
  if (m_Told.isAboutTime) m_Told.text = timeLeft();
  m_Card->Show(m_Told.picture.substr(m_Told.picture.rfind("texture-") + 8), m_Told.text, m_Told.isMinor ? 0.6f : 1);
  report(true);
  if (!m_SoundsManager) return;
  m_SoundsManager->PlayMenuSound(m_ShowSound, false, SoundLayers::GUI_INFO_LAYER);
  if (!m_Told.sound.empty())
    m_SoundsManager->PlayMenuSound(SoundEntryBase::named(m_Told.sound), false, SoundLayers::GUI_INFO_LAYER);
}

}  // namespace QV::Gui
