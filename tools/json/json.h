#pragma once
// The library for JSON. json.cpp compiles its reader and its writer once: in each file that uses them, they would take
// a second or two.

// Reading a missing field throws. Without this, the library would end the program: a server would be gone for all
// players.
[[noreturn]] void refuseJson(const char* expected);
#undef JSON_ASSERT  // other headers of the library may have been included before
#define JSON_ASSERT(expected) ((expected) ? void() : refuseJson(#expected))

#include <nlohmann/json.hpp>

namespace nlohmann::detail {
extern template class serializer<json>;
extern template class serializer<ordered_json>;
extern template class lexer<json, iterator_input_adapter<const char*>>;
extern template class parser<json, iterator_input_adapter<const char*>>;
extern template class parser<ordered_json, iterator_input_adapter<const char*>>;
extern template class lexer<json, iterator_input_adapter<std::string::const_iterator>>;
extern template class parser<json, iterator_input_adapter<std::string::const_iterator>>;
extern template class parser<ordered_json, iterator_input_adapter<std::string::const_iterator>>;
}  // namespace nlohmann::detail
