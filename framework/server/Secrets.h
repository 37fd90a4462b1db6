#pragma once
#include <string>
#include <string_view>

namespace Corvane::Core {

class TextMap;

// For the log, which players send to the support: the values of tokens, passwords and receipts become "***", also in
// JSON within JSON and in text that is no JSON at all.
std::string withoutSecrets(std::string text);
std::string withoutSecrets(const TextMap& form);

}  // namespace Corvane::Core
