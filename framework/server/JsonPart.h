#pragma once
#include "framework/content/config/Json.h"

namespace Corvane::Core {

// A part of a reply that belongs to a feature, as text until that feature reads it. So requests needn't know the
// records of all features.
struct JsonPart {
  std::string text;  // empty: the reply has no such part
  explicit operator bool() const { return !text.empty(); }

  template <class T> T as() const {
    T record{};
    if (!text.empty()) readJsonText(text, record);
    return record;
  }
};

}  // namespace Corvane::Core
