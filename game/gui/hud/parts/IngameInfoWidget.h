#pragma once
#include <deque>

#include "engine/core/Tween.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/GUIWindow.h"
#include "game/match/hub/SimGuiUpdater.h"

namespace QV::Events {
struct DieEventData;
}

namespace QV::Gui {

class GameplayCard;

struct InGameInfoAnimChangedEvent {
  bool shown;  // true: an announcement has begun; false: it has ended
};

// Shows one announcement after the other.
class IngameInfoWidget : public Corvane::Core::GUIWidget {
 public:
  void Construct(Game::SimGuiUpdater& updater);
  void FirstInitialize() override;
  void Initialize() override;
  void ConnectEvents() override;
  // Despite its name, tells whether announcements are queued. The one on the screen doesn't count.
  bool isShowing() const { return !m_QueuedInfo.empty(); }
  FIELDS(m_Card, m_ShowSound)

 private:
  struct Announcement {
    std::string picture, text, sound;
    bool isMinor = false;
    double heardAt = 0;
    float holdsFor = 0;
    bool isAboutTime = false;  // it tells how long the match still takes
    bool isHeadcount = false;  // it tells how many players or teams are left
  };
  void OnUpdateGame(const Game::MatchView& match);
  std::string timeLeft() const;
  void CheckContent();
  void report(bool isShown);
  void letDeedGoFirst();
  void recount(const Events::DieEventData& death);
  void dropOutdated();

  engine::Ref<GameplayCard> m_Card;
  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_ShowSound;
  std::deque<Announcement> m_QueuedInfo;
  Announcement m_Told;  // the announcement that was shown last
  double m_ToldAt = 0;
  bool m_IsReported = false;   // whether listeners were last told that an announcement is shown
  int m_SecondsLeft = 0;       // of the match
  engine::Tween m_DeedIsTold;  // runs while the player's own deeds are told: announcements wait for it
  double m_DeedsEnd = 0;
};

}  // namespace QV::Gui
