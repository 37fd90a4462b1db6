// What concerns everybody in a match: a crate comes, the area shrinks, so many are left.
#include <deque>

#include "framework/core/SoundsManager.h"
#include "framework/gui/Window.h"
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
  m_KillIsTold.kill();
  m_Card->CleanUp();
}

void IngameInfoWidget::ConnectEvents() {
  Hear<Events::InGameAnimationEvent>([this](const Events::InGameAnimationEvent& event) {
    Announcement told{event.TextureName(), event.ToLocalizedText(*m_Localization), "", event.isMinor()};
    if (const auto* sound = dynamic_cast<const Events::InGameSoundEvent*>(&event)) told.sound = sound->showSoundName();
    m_QueuedInfo.push_back(told);
    CheckContent();
  });
  // One message at a time: his kill, then the level that it brought, then what it means to everybody.
  Hear<Events::PlayerKilledByLocalEvent>([this](auto&) {
    constexpr float LENGTH = 2;  // seconds
    m_KillIsTold.kill();
    m_KillIsTold = delayedCall(this, LENGTH, [this] {
      m_KillIsTold.kill();
      CheckContent();
    });
  });
}

void IngameInfoWidget::CheckContent() {
  if (m_Card->isShown() || m_KillIsTold.isActive() || m_QueuedInfo.empty()) return;
  const Announcement next = std::move(m_QueuedInfo.front());
  m_QueuedInfo.pop_front();
  m_Card->Show(next.picture.substr(next.picture.rfind("texture-") + 8), next.text, next.isMinor ? 0.6f : 1);
  m_EventAggregator->Publish(InGameInfoAnimChangedEvent{true});
  if (!m_SoundsManager) return;
  m_SoundsManager->PlayMenuSound(m_ShowSound, false, SoundLayers::GUI_INFO_LAYER);
  if (!next.sound.empty())
    m_SoundsManager->PlayMenuSound(SoundEntryBase::named(next.sound), false, SoundLayers::GUI_INFO_LAYER);
}

}  // namespace QV::Gui
