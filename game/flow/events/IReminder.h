#pragma once
#include <string>

namespace QV {

// Something that is sold all the time, and of which the player is reminded now and then: the pass, the piggy bank, VIP.
struct IReminder {
  virtual ~IReminder() = default;
  virtual std::string reminderId() const = 0;  // the id under which its reminders are counted: "-PiggyBank"
  virtual bool canRemind() const = 0;          // the player could buy it now
  virtual void remind() = 0;                   // opens its dialog
};

}  // namespace QV
