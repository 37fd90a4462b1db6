#pragma once

namespace QV {

// What others ask the lessons in the menu. Whoever asks takes a pointer, which may be none.
class IMenuTutorials {
 public:
  virtual ~IMenuTutorials() = default;
  virtual bool tutorialInProgress() const = 0;  // nothing may open by itself, or be closed
};

}  // namespace QV
