#pragma once
// Waits that can be cancelled, and work that is tried again. A cancelled wait ends early, without an error.

#include <functional>

#include "engine/core/Task.h"
#include "framework/basics/Cancellation.h"

namespace Corvane::Core {

struct AsyncTools {
  static engine::Task<> Wait(int milliseconds, Cancellation cancellation = {}) {
    return Wait(milliseconds, false, std::move(cancellation));
  }
  static engine::Task<> Wait(int milliseconds, bool ignoreTimeScale, Cancellation cancellation = {});
  static engine::Task<> WaitUntil(std::function<bool()> predicate, Cancellation cancellation = {});
  // Waits by the device's clock, not by the engine's.
  static engine::Task<> WaitClassic(int milliseconds, Cancellation cancellation = {});

  // Runs func. Each time it fails, awaits userInput and runs func again, at most retryCount times; then throws func's
  // last error.
  template <class T> static engine::Task<T> RetryAsync(std::function<engine::Task<T>()> func,
                                                       std::function<engine::Task<>()> userInput, int retryCount) {
    for (;; retryCount--) {
      std::exception_ptr error;
      try {
        engine::Task<T> attempt = func();
        if constexpr (std::is_void_v<T>) {
          co_await attempt;
          co_return;
        } else {
          T result = co_await attempt;
          co_return result;
        }
      } catch (...) {
        error = std::current_exception();
      }
      if (retryCount == 0) std::rethrow_exception(error);
      engine::Task<> goAhead = userInput();
      co_await goAhead;
    }
  }
};

}  // namespace Corvane::Core
