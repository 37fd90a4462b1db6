#pragma once

namespace QV::Meta {
class PlayerLegend;
}

namespace QV {

// What other parts of the game ask the lessons in the menu. They take a pointer, which is null in a scene without
// lessons.
class IMenuTutorials {
 public:
  virtual ~IMenuTutorials() = default;
  virtual bool tutorialInProgress() const = 0;  // a lesson runs: nothing may open by itself, or be closed
  virtual bool isTeaching() const = 0;          // the same, but true also while a lesson only suggests something
  virtual Meta::PlayerLegend* hero() const { return nullptr; }  // whom the lesson is about; none: any hero
};

}  // namespace QV
