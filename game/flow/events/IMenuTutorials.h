#pragma once

namespace QV::Meta {
class PlayerLegend;
}

namespace QV {

// What others ask the lessons in the menu. Whoever asks takes a pointer, which may be none.
class IMenuTutorials {
 public:
  virtual ~IMenuTutorials() = default;
  virtual bool tutorialInProgress() const = 0;                  // nothing may open by itself, or be closed
  virtual bool isTeaching() const = 0;                          // also while it only suggests something
  virtual Meta::PlayerLegend* hero() const { return nullptr; }  // whom the present one is about; none: anybody
};

}  // namespace QV
