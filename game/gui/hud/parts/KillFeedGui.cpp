// A list of who killed whom: the newest line comes in at the top, the others move down, and each fades after a while.
#include "framework/basics/TweenManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/control/KillFeedManager.h"

namespace QV::Gui {

class KillFeedLineRecord : public Component {
 public:
  void Initialize(const Game::KillFeedLine& line, double recordLiveTime) {
    const auto& colors = Graphic::ColorPreset::get();
    death = line;
    killTime = recordLiveTime;
    get<Group>()->setAlpha(1);
    for (auto [label, player] : {std::pair(m_KillerName, &line.killer), std::pair(m_KilledName, &line.killed)}) {
      label->setText(player->name);
      label->setColor(player->isLocalTeam ? colors.GetInPartyColor(player->inPartyIndex) : colors.white);
    }
    m_Icon->setColor(line.killer.isLocalTeam ? colors.friendly : colors.enemy);
  }
  Game::KillFeedLine death;
  double killTime = 0;
  FIELDS(m_KillerName, m_KilledName, m_Icon)

 private:
  Ref<Label> m_KillerName, m_KilledName;
  Ref<Image> m_Icon;
};
COMPONENT(KillFeedLineRecord)

class KillFeedGui : public Component {
 public:
  NEEDS(m_KillFeedManager)
  void onFrame() override;
  void onDisabled() override;
  FIELDS(m_Records, m_FirstRecordArrivalOffset, m_LastRecordExitOffset, m_LinesYOffset, m_MaxLines, m_LineKillTime,
         m_LineAnimationTime)

 private:
  void add(const Game::KillFeedLine& death);
  void leave(Vector2 way);

  Ref<Game::KillFeedManager> m_KillFeedManager;
  std::vector<Ref<KillFeedLineRecord>> m_Records;  // some more than are seen at once; free ones are switched off
  std::deque<Ref<KillFeedLineRecord>> m_Lines;     // the newest first
  TweenManager m_Moves;
  double m_BusyUntil = 0;  // until this time a new line moves in, and the next one waits
  Vector2 m_FirstRecordArrivalOffset{0, 300}, m_LastRecordExitOffset{0, -200};
  float m_LinesYOffset = 50, m_LineKillTime = 3, m_LineAnimationTime = 0.35f;
  int m_MaxLines = 5;
};
COMPONENT(KillFeedGui)

void KillFeedGui::onFrame() {
  // seconds; older deaths are left out, or a player who returns after half a minute would read all of them
  constexpr double NEWS = 5;
  auto& waiting = m_KillFeedManager->killFeedDataQueue;
  while (!waiting.empty() && waiting.front().at + NEWS < Time::now()) waiting.pop_front();
  if (!waiting.empty() && Time::now() >= m_BusyUntil) {
    add(waiting.front());
    waiting.pop_front();
  }
  if (!m_Lines.empty() && m_Lines.back()->killTime < Time::now()) leave({});
}

// Lines that nobody can have read yet go back into the queue and are shown on the next screen: one of them may tell who
// killed the player.
void KillFeedGui::onDisabled() {
  constexpr float READ = 1.5f;  // seconds
  for (auto& line : m_Lines)
    if (line->killTime - m_LineKillTime + READ > Time::now())
      m_KillFeedManager->killFeedDataQueue.push_front(line->death);
  m_Moves.KillTweens(false);
  m_Lines.clear();
  for (auto& record : m_Records) record->object().setActive(false);
}

void KillFeedGui::add(const Game::KillFeedLine& death) {
  auto free = std::ranges::find_if(m_Records, [](auto& record) { return !record->object().isSwitchedOn(); });
  if (free == m_Records.end()) return;
  Ref<KillFeedLineRecord> line = *free;
  line->object().setActive(true);
  line->Initialize(death, Time::now() + m_LineKillTime);
  line->object().rect()->setAnchoredPosition(m_FirstRecordArrivalOffset);
  m_Lines.push_front(line);
  if (int(m_Lines.size()) > m_MaxLines) leave(m_LastRecordExitOffset);
  for (size_t i = 0; i < m_Lines.size(); i++)
    m_Moves.Add(anchorTo(*m_Lines[i]->object().rect(), {0, -m_LinesYOffset * float(i)}, m_LineAnimationTime));
  m_BusyUntil = Time::now() + m_LineAnimationTime;
}

void KillFeedGui::leave(Vector2 way) {  // removes the oldest line
  Ref<KillFeedLineRecord> line = m_Lines.back();
  m_Lines.pop_back();
  Rect& rect = *line->object().rect();
  m_Moves.Add(Sequence(line)
                  .append(fadeTo(*line->get<Group>(), 0, m_LineAnimationTime))
                  .join(anchorTo(rect, rect.anchoredPosition() + way, m_LineAnimationTime))
                  .onComplete([line] { line->object().setActive(false); }));
}

}  // namespace QV::Gui
