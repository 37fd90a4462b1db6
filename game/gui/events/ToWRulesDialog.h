#pragma once
#include "framework/gui/WindowKit.h"
#include "game/liveevents/LadderEvent.h"

namespace Corvane::Core {
class RemoteImage;
}
namespace QV::Meta {
class LegendsManager;
}

namespace QV::Gui {

// The window that tells how the player earns an event's points.
class ToWRulesDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Meta::LadderEvent& event);
  void Initialize() override;
  void ConnectEvents() override;
  FIELDS(m_Behind, m_Left, m_BoxesGrid)

 private:
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<const Meta::LadderEvent> m_Event;
  Ref<Corvane::Core::RemoteImage> m_Behind;
  Ref<TimeUpdater> m_Left;
  Ref<Tiles> m_BoxesGrid;
};

}  // namespace QV::Gui
