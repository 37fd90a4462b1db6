#pragma once
// Lets the player type a text on a desktop's keyboard, in a field that lies over everything else. The field is shown as
// long as this object exists, or until the player is done:
//
//   m_Keyboard.emplace(m_Message, 120);
//   if (m_Keyboard->status() == Keyboard::Status::Done) send(m_Keyboard->text());
//
// A port to phones shows the system's on-screen keyboard instead.

#include "engine/interface/TextField.h"

namespace engine {

class Keyboard : public Referable {
 public:
  enum class Status { Visible, Done, Canceled, LostFocus };  // LostFocus: something else was touched

  explicit Keyboard(std::string_view text, int mostCharacters = 0);  // 0: any number
  ~Keyboard() override;

  Status status() const { return m_Status; }
  const std::string& text() const { return m_Text; }
  bool isVisible() const { return m_Status == Status::Visible; }

 private:
  void end(Status status);
  std::string m_Text;
  Status m_Status = Status::Visible;
  Ref<Object> m_Line;
};

}  // namespace engine
