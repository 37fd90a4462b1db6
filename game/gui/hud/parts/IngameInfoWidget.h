#pragma once
#include <deque>

#include "engine/core/Tween.h"
#include "framework/device/SoundsManager.h"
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
  void letDeedGoFirst();

  engine::Ref<GameplayCard> m_Card;
  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_ShowSound;
  std::deque<Announcement> m_QueuedInfo;
  Announcement m_Told;  // last
  double m_ToldAt = 0;
  engine::Tween m_DeedIsTold;  // the player's, which goes first
  double m_DeedsEnd = 0;
};

}  // namespace QV::Gui
