/*
 * Keeps the tweens given to Add until they are killed or completed as a group. Both ways go
 * through end(), which skips tweens that are no longer active and then empties the list.
 */
#pragma once
#include "engine/core/Tween.h"

namespace QV {

// The tweens of one widget, to be ended together.
class TweenManager {
 public:
  void Add(const engine::Tween& tween) { m_Tweens.push_back(tween); }
  void KillTweens(bool complete) {
    end([=](engine::Tween& tween) { tween.kill(complete); });
  }
  void CompleteTweens(bool withCallbacks) {
    end([=](engine::Tween& tween) { tween.complete(withCallbacks); });
  }
  const std::vector<engine::Tween>& Tweens() const { return m_Tweens; }
  int Count() const { return int(m_Tweens.size()); }

  static void SetDurationOfSequence(engine::Sequence& sequence, float duration) { sequence.atLeast(duration); }

 private:
  template <class Call> void end(Call call) {
    // Goes by index and takes a copy, because a callback that calls Add can move the vector's
    // elements and leave a reference or iterator dangling.
    for (size_t i = 0; i < m_Tweens.size(); i++)  // a callback may add more tweens
      if (engine::Tween tween = m_Tweens[i]; tween.isActive()) call(tween);
    m_Tweens.clear();
  }
  std::vector<engine::Tween> m_Tweens;
};

}  // namespace QV
