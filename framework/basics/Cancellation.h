#pragma once
#include <memory>

namespace Corvane::Core {

// Ends a wait before its time. All copies share one state: cancelling one of them cancels all.
class Cancellation {
 public:
  void cancel() { *m_IsCancelled = true; }
  bool isCancelled() const { return *m_IsCancelled; }

 private:
  std::shared_ptr<bool> m_IsCancelled = std::make_shared<bool>(false);
};

}  // namespace Corvane::Core
