#pragma once

namespace QV::Meta {
class PlayerLegend;
}

namespace QV {

// Tells other parts of the game whether a lesson is running in the menu. In a scene without lessons, the pointer to
// this interface is null.
class IMenuTutorials {
 public:
  virtual ~IMenuTutorials() = default;
  virtual bool tutorialInProgress() const = 0;  // a lesson runs: nothing may open by itself, or be closed
  virtual bool isTeaching() const = 0;          // the same, but true also while a lesson only suggests something
  virtual Meta::PlayerLegend* hero() const { return nullptr; }  // whom the lesson is about; none: any hero
};

}  // namespace QV
