#include "engine/interface/TextField.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/core/Utf8.h"

namespace engine {

COMPONENT(TextField)

void TextField::setText(std::string_view text) {
  std::u32string characters = shownCharacters(text);
  int end = int(characters.size());
  write(std::move(characters), end);
}

int TextField::characterCount() const { return int(shownCharacters(m_Typed).size()); }

void TextField::write(std::u32string text, int caret) {
  if (m_MostCharacters > 0 && int(text.size()) > m_MostCharacters) text.resize(size_t(m_MostCharacters));
  m_At = std::clamp(caret, 0, int(text.size()));
  m_ShownAt = Time::unscaledNow();
  std::string typed = utf8(text);
  bool isChanged = typed != m_Typed;
  m_Typed = std::move(typed);
  show();
  if (isChanged) changed();
}

void TextField::select() {
  Pointer::select(&object());
  if (std::exchange(m_IsSelected, true)) return;
  m_At = characterCount();
  m_ShownAt = Time::unscaledNow();
  Screen::get().showKeyboard(true);
  selected();
}

void TextField::leave() {
  if (!std::exchange(m_IsSelected, false)) return;
  Screen::get().showKeyboard(false);
  show();
  deselected();
}

void TextField::onClick(const Finger& finger) {
  if (!isUsable()) return;
  select();
  float x = m_Written->object().world().inverse().point(finger.position).x;
  int best = 0;
  for (int i = 0; i <= characterCount(); i++)
    if (std::abs(m_Written->edgeOf(i) - x) < std::abs(m_Written->edgeOf(best) - x)) best = i;
  m_At = best;
}

// Listens before all others, so that they don't hear the keys that are meant for this field.
void TextField::onCreated() {
  Engine::current().at(Stage::Touch).add(this, [this] { listen(); });
}

void TextField::listen() {
  if (!m_IsSelected) return;
  if (Input::take(Key::Back)) {
    canceled();
    Pointer::select(nullptr);
  }
  if (Pointer::selected() != &object()) return leave();
  const Ref<TextField> self = *this;
  for (const Stroke& stroke : Input::takeStrokes()) {
    stroke.key ? obey(*stroke.key) : insert(shownCharacters(stroke.text));
    if (!self || !m_IsSelected) return;  // the enter key has ended the writing
  }
}

void TextField::insert(std::u32string typed) {
  const std::u32string text = shownCharacters(m_Typed);
  if (m_MostCharacters > 0)
    typed.resize(std::min(typed.size(), size_t(std::max(0, m_MostCharacters - int(text.size())))));
  write(std::u32string(text).insert(size_t(m_At), typed), m_At + int(typed.size()));
}

void TextField::obey(Key key) {
  std::u32string text = shownCharacters(m_Typed);
  switch (key) {
    case Key::Erase:
      if (m_At > 0) write(text.erase(size_t(m_At - 1), 1), m_At - 1);
      break;
    case Key::Delete:
      if (m_At < int(text.size())) write(text.erase(size_t(m_At), 1), m_At);
      break;
    case Key::Left: write(text, m_At - 1); break;
    case Key::Right: write(text, m_At + 1); break;
    case Key::Home: write(text, 0); break;
    case Key::End: write(text, int(text.size())); break;
    case Key::Enter: submit(); break;
    default: break;
  }
}

// The field is left only after `submitted`: a listener that heard `deselected` first would think the text was given up.
void TextField::submit() {
  const Ref<TextField> self = *this;
  submitted();
  if (!self) return;
  if (Pointer::selected() == &object()) Pointer::select(nullptr);
  leave();
}

void TextField::onFrame() {
  const bool isOutdated = m_Written->text() != m_Typed;  // a closed window empties its labels; the typed text remains
  if (m_IsSelected || isOutdated) show();                // draws the caret again, which blinks
}

// Moves a text that is longer than the field aside, so that the caret is seen.
void TextField::keepCaretInView() {
  Rect& rect = *m_Written->object().rect();
  float low = rect.min().x, high = rect.max().x, begin = m_Written->edgeOf(0), end = m_Written->textArea().max.x;
  float caret = m_IsSelected ? m_Written->edgeOf(m_At) : begin, aside = 0;
  if (high > low && end - begin > high - low) {  // else it has no size yet, or the text fits
    aside = std::clamp(rect.anchoredPosition().x, low - caret, high - caret);
    aside = std::clamp(aside, high - end, low - begin);
  }
  rect.setAnchoredPosition({aside, rect.anchoredPosition().y});
}

void TextField::show() {
  if (!m_Written) return;
  m_Written->setText(m_Typed);
  if (m_Hint) m_Hint->setActive(m_Typed.empty() && !m_IsSelected);
  keepCaretInView();
  if (!m_Caret) return;
  bool isLit = std::fmod(Time::unscaledNow() - m_ShownAt, 1.0) < 0.6;
  m_Caret->object().setActive(m_IsSelected && isLit);
  Vector3 at = m_Written->object().world().point({m_Written->edgeOf(m_At), 0, 0});
  m_Caret->object().setPosition({at.x, m_Caret->object().position().y, 0});
}

}  // namespace engine
