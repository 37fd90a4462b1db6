// What concerns everybody in a match: a crate comes, the area shrinks, so many are left.
#include <deque>

#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/Announcements.h"
#include "game/flow/events/MatchEvents.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/gui/hud/parts/IngameInfoWidget.h"

namespace QV::Gui {

COMPONENT(IngameInfoWidget)

void IngameInfoWidget::FirstInitialize() {
  m_Card->OnAnimationComplete.add(this, [this] {
    m_EventAggregator->Publish(InGameInfoAnimChangedEvent{false});
    CheckContent();
  });
}

void IngameInfoWidget::Initialize() {
  m_QueuedInfo.clear();
  m_DeedIsTold.kill();
  m_Card->CleanUp();
}

void IngameInfoWidget::ConnectEvents() {
  hear<Events::InGameAnimationEvent>([this](const Events::InGameAnimationEvent& event) {
    Announcement told{event.TextureName(), event.ToLocalizedText(*m_Localization), "", event.isMinor()};
    if (const auto* sound = dynamic_cast<const Events::InGameSoundEvent*>(&event)) told.sound = sound->showSoundName();
    m_QueuedInfo.push_back(told);
    CheckContent();
  });
  // One message at a time: what he did, then the level that it brought, then what it means to everybody.
  hear<Events::PlayerKilledByLocalEvent>([this](auto&) { letDeedGoFirst(); });
  hear<Events::PlayerAssistedByLocalEvent>([this](auto&) { letDeedGoFirst(); });
  hear<Events::TeammateDieEvent>([this](auto&) { letDeedGoFirst(); });
  hear<Events::PlayerRevivedEvent>([this](auto& event) {
    if (event.localPlayerRevived) letDeedGoFirst();
  });
}

// What is being told gives way, and comes again if nobody can have read it.
void IngameInfoWidget::letDeedGoFirst() {
  constexpr float LENGTH = 2, NEXT = 0.8f, READ = 1.2f;  // seconds: of one deed, of those that wait behind it
  if (m_Card->isShown()) {
    m_Card->CleanUp();
    if (Time::unscaledNow() < m_ToldAt + READ) m_QueuedInfo.push_front(m_Told);
    m_EventAggregator->Publish(InGameInfoAnimChangedEvent{false});
  }
  m_DeedIsTold.kill();
  m_DeedsEnd = std::max(Time::now() + double(LENGTH), m_DeedsEnd + double(NEXT));
  m_DeedIsTold = delayedCall(this, float(m_DeedsEnd - Time::now()), [this] {
    m_DeedIsTold.kill();
    CheckContent();
  });
}

void IngameInfoWidget::CheckContent() {
  if (m_Card->isShown() || m_DeedIsTold.isActive() || m_QueuedInfo.empty()) return;
  m_Told = std::move(m_QueuedInfo.front());
  m_ToldAt = Time::unscaledNow();
  m_QueuedInfo.pop_front();
  m_Card->Show(m_Told.picture.substr(m_Told.picture.rfind("texture-") + 8), m_Told.text, m_Told.isMinor ? 0.6f : 1);
  m_EventAggregator->Publish(InGameInfoAnimChangedEvent{true});
  if (!m_SoundsManager) return;
  m_SoundsManager->PlayMenuSound(m_ShowSound, false, SoundLayers::GUI_INFO_LAYER);
  if (!m_Told.sound.empty())
    m_SoundsManager->PlayMenuSound(SoundEntryBase::named(m_Told.sound), false, SoundLayers::GUI_INFO_LAYER);
}

}  // namespace QV::Gui
