/*
 * Wraps a text field made from a template, copies its text on each change and turns its events
 * into one final status. The first ending wins, as end() ignores later ones.
 */
#include "engine/interface/Keyboard.h"

#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/interface/Button.h"

namespace engine {

Keyboard::Keyboard(std::string_view text, int mostCharacters) : m_Text(text) {
  m_Line = Template::create("keyboard-line", nullptr);
  Engine::current().scenes.keep(*m_Line);
  auto& field = *m_Line->below<TextField>();
  field.setMostCharacters(mostCharacters);
  field.setText(text);
  field.changed.add(this, [this, &field] { m_Text = field.text(); });
  field.submitted.add(this, [this] { end(Status::Done); });
  field.canceled.add(this, [this] { end(Status::Canceled); });
  // Selecting something within the line, such as its Done button, keeps the typing going.
  field.deselected.add(this, [this] {
    Object* touched = Pointer::selected();
    if (!touched || !touched->isBelow(*m_Line)) end(Status::LostFocus);
  });
  m_Line->find("Done")->get<Button>()->clicked.add(this, [this] { end(Status::Done); });
  field.select();
}

Keyboard::~Keyboard() {
  if (m_Line) m_Line->destroy();
}

void Keyboard::end(Status status) {
  if (!isVisible()) return;
  // Set before hiding, so an event caused by hiding finds isVisible() false.
  m_Status = status;
  m_Line->setActive(false);
}

}  // namespace engine
