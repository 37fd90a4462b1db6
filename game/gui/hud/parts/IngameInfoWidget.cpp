// What concerns everybody in a match: a crate comes, the area shrinks, so many are left.
#include <deque>

#include "framework/core/SoundsManager.h"
#include "framework/gui/Window.h"
#include "game/flow/events/Announcements.h"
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
  m_Card->CleanUp();
}

void IngameInfoWidget::ConnectEvents() {
  Hear<Events::InGameAnimationEvent>([this](const Events::InGameAnimationEvent& event) {
    Announcement told{event.TextureName(), event.ToLocalizedText(*m_Localization), ""};
    if (const auto* sound = dynamic_cast<const Events::InGameSoundEvent*>(&event)) told.sound = sound->showSoundName();
    m_QueuedInfo.push_back(told);
    CheckContent();
  });
}

void IngameInfoWidget::CheckContent() {
  if (m_Card->isShown() || m_QueuedInfo.empty()) return;
  const Announcement next = std::move(m_QueuedInfo.front());
  m_QueuedInfo.pop_front();
  m_Card->Show(next.picture.substr(next.picture.rfind("texture-") + 8), next.text);
  m_EventAggregator->Publish(InGameInfoAnimChangedEvent{true});
  if (!m_SoundsManager) return;
  m_SoundsManager->PlayMenuSound(m_ShowSound, false, SoundLayers::GUI_INFO_LAYER);
  if (!next.sound.empty())
    m_SoundsManager->PlayMenuSound(SoundEntryBase::named(next.sound), false, SoundLayers::GUI_INFO_LAYER);
}

}  // namespace QV::Gui
