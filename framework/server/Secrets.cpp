#include "framework/server/Secrets.h"

#include "framework/server/TextMap.h"

namespace Corvane::Core {

static constexpr std::string_view SECRETS[] = {"token",           "password",   "firebaseToken",
                                               "purchaseReceipt", "push-token", "deviceToken"};

// In the text, a name is followed by its closing quote, with as many backslashes as the nesting of the JSON needs. The
// value ends at a quote with the same number of backslashes.
std::string withoutSecrets(std::string text) {
  for (std::string_view name : SECRETS)
    for (size_t at = text.find(name); at != text.npos; at = text.find(name, at + name.size())) {
      size_t end = at + name.size(), quote = text.find_first_not_of('\\', end);
      if (quote == text.npos || text[quote] != '"' || (at > 0 && text[at - 1] != '"')) continue;
      std::string mark = text.substr(end, quote + 1 - end);
      size_t value = text.find_first_not_of(": \t\r\n", quote + 1);
      if (value == text.npos || text.compare(value, mark.size(), mark) != 0) continue;
      value += mark.size();
      size_t close = text.find(mark, value);
      while (close != text.npos && text[close - 1] == '\\') close = text.find(mark, close + 1);  // a quote in the value
      text.replace(value, (close == text.npos ? text.size() : close) - value, "***");
    }
  return text;
}

std::string withoutSecrets(const TextMap& form) { return withoutSecrets(form.json()); }

}  // namespace Corvane::Core
