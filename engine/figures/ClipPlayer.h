#pragma once
// Plays one clip on the objects below its own: a window that opens, a lid, a sign.

#include "engine/core/Object.h"
#include "engine/figures/Rig.h"

namespace engine {

class ClipPlayer : public Component {
 public:
  void play(std::string_view clip);  // from its start
  void stop() { m_IsPlaying = false; }
  bool isPlaying() const { return m_IsPlaying; }
  void setUnscaled(bool isUnscaled) { m_IsUnscaled = isUnscaled; }
  const std::string& clip() const { return m_Clip; }
  float part() const { return m_Known ? m_Time / m_Known->length : 0; }  // how much of the clip has been played, 0..1
  void setPart(float part);  // shows the clip at this part at once, playing or not

  void onStarted() override;
  void onFrame() override;
  FIELDS(m_Clip, m_IsUnscaled)

 private:
  void show();
  std::string m_Clip;         // if a template sets it, it plays as soon as the component starts
  bool m_IsUnscaled = false;  // goes on while the game's time stands still
  std::shared_ptr<const Clip> m_Known;
  Rig m_Rig;
  float m_Time = 0;
  bool m_IsPlaying = false;
};

}  // namespace engine
