#include "game/liveevents/LiveEvent.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/pictures/LinkedPictures.h"
#include "game/flow/events/FlowEvents.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Meta {

COMPONENT(LiveEvent)

engine::Task<> LiveEvent::InitAsync() {
  hear<Events::GameFlowEnterMenu>([this](auto&) { m_IsInMenu = true; });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  hear<Events::PlayerDataGetDone>([this](auto&) {
    for (const LiveEventCard& card : running())
      for (const std::string& picture : {card.picture, headerTexture(), backgroundTexture()})
        (void)preDownloadPicture(picture);
  });
  // The server sends most events only to players who may take part: once this player may, his data is downloaded again.
  hear<Events::EventsFeatureUnlocked>([this](auto&) { m_PlayerManager->PlanDataRefresh(); });
  co_return;
}

// Checks whether the event has begun or ended, but only while the player is in the menu: what happens during a match is
// announced after it.
void LiveEvent::DoUpdate() {
  constexpr double OFTEN = 0.25;  // seconds between two checks
  if (!m_IsInMenu || engine::Time::unscaledNow() < m_NextLook) return;
  m_NextLook = engine::Time::unscaledNow() + OFTEN;
  const bool isOn = isRunning();
  if (std::exchange(m_WasRunning, isOn) != isOn) isOn ? onBegun() : onExpired();
}

bool LiveEvent::isRunning() const {
  const Times when = times();
  return double(when.start) < now() && now() < double(when.end) && isUnlocked();
}
int LiveEvent::secondsToEnd() const { return isRunning() ? int(double(times().end) - now()) : -1; }
int64_t LiveEvent::endTimestamp() const { return isRunning() ? times().end : -1; }

std::vector<LiveEventCard> LiveEvent::running() const {
  if (!isRunning()) return {};
  LiveEventCard shown = card();
  if (shown.shortName.empty()) shown.shortName = shown.name;
  if (shown.picture.empty()) shown.picture = headerTexture();
  shown.endTimestamp = times().end;
  shown.open = [self = engine::Ref(this)] {
    if (self) self->open();
  };
  return {shown};
}

// Opens the event's window, which marks the event as seen. Returns false if the event is still unseen, as the window
// didn't open: then the event is shown at the next visit to the menu.
engine::Task<bool> LiveEvent::Show() {
  constexpr float OPENS = 0.5f;  // seconds until the window is open
  open();
  co_await engine::unscaledSeconds(OPENS);
  co_return !needPopUp();
}

}  // namespace QV::Meta
