#pragma once
#include "engine/core/Task.h"

namespace QV {

// The form in which the player says whether his data may leave the device. It remembers the answer. Each platform has
// its own form.
struct IConsentForm {
  enum class Status { Unknown, NotRequired, Required, Obtained };
  virtual ~IConsentForm() = default;
  virtual engine::Task<Status> Load() = 0;  // fails if the form can't be loaded
  virtual engine::Task<> Show() = 0;        // ends when the player has closed the form
};

}  // namespace QV
