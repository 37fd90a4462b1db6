#pragma once
#include <deque>

#include "engine/core/Tween.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/GUIWindow.h"

namespace QV::Gui {

class GameplayCard;

struct InGameInfoAnimChangedEvent {
  bool shown;  // an announcement has begun, else ended
};

// Shows one announcement after the other.
class IngameInfoWidget : public Corvane::Core::GUIWidget {
 public:
  void FirstInitialize() override;
  void Initialize() override;
  void ConnectEvents() override;
  bool isShowing() const { return !m_QueuedInfo.empty(); }  // others wait behind the present one
  FIELDS(m_Card, m_ShowSound)

 private:
  struct Announcement {
    std::string picture, text, sound;
    bool isMinor = false;
  };
  void CheckContent();

  engine::Ref<GameplayCard> m_Card;
  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_ShowSound;
  std::deque<Announcement> m_QueuedInfo;
  engine::Tween m_KillIsTold;  // that goes first
};

}  // namespace QV::Gui
