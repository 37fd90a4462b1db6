/*
 * Turns notes into changes of a group's alpha, scale or position. begin() applies the end values
 * at once, while add() makes a tween of each note and puts it into one sequence. start() has to
 * come before add(), as it creates that sequence and sets how long a frame lasts.
 */
#include "game/gui/widgets/Score.h"

namespace QV::Gui {
using namespace engine;

static void set(Group& what, Score::Change change, float value) {
  Object& object = what.object();
  // Read first, so that changing one axis leaves the other as it is.
  const Vector3 scale = object.localScale();
  const Vector2 position = object.rect()->anchoredPosition();
  switch (change) {
    case Score::Alpha: return what.setAlpha(value);
    case Score::Width: return object.setLocalScale({value, scale.y, 1});
    case Score::Height: return object.setLocalScale({scale.x, value, 1});
    case Score::Size: return object.setLocalScale({value, value, 1});
    case Score::X: return object.rect()->setAnchoredPosition({value, position.y});
    case Score::Y: return object.rect()->setAnchoredPosition({position.x, value});
  }
}

static float get(const Group& what, Score::Change change) {
  const Vector3 scale = what.object().localScale();
  const Vector2 position = what.object().rect()->anchoredPosition();
  // Width and Size both read the x scale, so a Size tween starts from x and sets y equal to it.
  return change == Score::Alpha    ? what.alpha()
         : change == Score::Height ? scale.y
         : change == Score::X      ? position.x
         : change == Score::Y      ? position.y
                                   : scale.x;
}

void Score::begin(std::initializer_list<Note> notes) {
  for (const Note& note : notes) set(note.what, note.change, note.to);
}

void Score::start(const Referable& owner, float framesPerSecond) {
  // Ends an earlier run, so that two sequences don't move the same parts. At 60 frames a second,
  // frame 12 then falls on 0.2 seconds.
  kill();
  m_Frame = 1 / framesPerSecond;
  m_Sequence = Sequence(&owner);
  m_Sequence.unscaled();
}

void Score::add(std::initializer_list<Note> notes) {
  for (const auto& [frame, what, change, to, frames, ease] : notes) {
    // `change` is copied, because the list of notes is gone by the time the tween calls these.
    const auto read = [&what, change] { return get(what, change); };
    const auto write = [&what, change](float value) { set(what, change, value); };
    add(frame, tweenValue(&what, read, write, to, seconds(frames)).ease(ease));
  }
}

}  // namespace QV::Gui
