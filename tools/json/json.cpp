/*
 * Holds the single compiled copy of the library's reader and writer, and turns its failed
 * assertions into exceptions.
 */
#include "tools/json/json.h"

#include <stdexcept>

void refuseJson(const char* expected) {
  throw std::out_of_range(std::string("JSON that isn't as expected: ") + expected);
}

namespace nlohmann::detail {
// The list has to match the extern declarations in json.h: a template declared there but absent
// here can fail to link.
template class serializer<json>;
template class serializer<ordered_json>;
template class lexer<json, iterator_input_adapter<const char*>>;
template class parser<json, iterator_input_adapter<const char*>>;
template class parser<ordered_json, iterator_input_adapter<const char*>>;
template class lexer<json, iterator_input_adapter<std::string::const_iterator>>;
template class parser<json, iterator_input_adapter<std::string::const_iterator>>;
template class parser<ordered_json, iterator_input_adapter<std::string::const_iterator>>;
}  // namespace nlohmann::detail
