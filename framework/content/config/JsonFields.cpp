/*
 * Wraps the JSON library in plain functions, with which the templates of JsonFields.h walk
 * records. Reading goes from parse() through find(), elements() or members() down to readValue();
 * writing starts with the null of blank(), fills it and ends in dump(). Readers share one key per
 * thread, so that errors can name the field.
 */
#include "framework/content/config/JsonFields.h"

#include "tools/json/json.h"

namespace jsonfields {

std::shared_ptr<json> parse(std::string_view text) { return std::make_shared<json>(json::parse(text)); }

// Whether a text nests deeper than any genuine message between servers and clients. With many thousands of levels, the
// JSON would overflow the stack when it is written or freed.
bool isTooDeep(std::string_view text) {
  constexpr int DEEPEST = 30;
  int depth = 0;
  bool isInText = false;
  for (size_t i = 0; i < text.size(); i++) {
    // Brackets inside texts don't count. A backslash there skips the next character too, so an
    // escaped quote doesn't end the text.
    if (text[i] == '"') isInText = !isInText;
    else if (isInText) i += text[i] == '\\';
    else if (text[i] == '[' || text[i] == '{') depth++;
    else if (text[i] == ']' || text[i] == '}') depth--;
    if (depth > DEEPEST) return true;
  }
  return false;
}

std::shared_ptr<json> blank() { return std::make_shared<json>(); }
std::string dump(const json& from) { return from.dump(-1, ' ', false, json::error_handler_t::replace); }

static thread_local std::string s_LastKey;  // the key whose value is being read

// For a value that isn't an object, the library's find() gives end(), so a listed record keeps its
// fields.
const json* find(const json& object, const char* key) {
  s_LastKey = key;
  auto found = object.find(key);
  return found == object.end() || found->is_null() ? nullptr : &*found;
}

// The pointers lead into `from`, which must outlive them. A lone 5 gives one element, null gives
// none.
std::vector<const json*> elements(const json& from) {
  std::vector<const json*> all;
  for (const json& element : from) all.push_back(&element);
  return all;
}

std::vector<std::pair<std::string, const json*>> members(const json& from) {
  std::vector<std::pair<std::string, const json*>> all;
  for (const auto& [key, element] : from.items())
    if (!element.is_null()) all.emplace_back(key, &element);
  return all;
}

bool isNull(const json& from) { return from.is_null(); }
bool isText(const json& from) { return from.is_string(); }

template <class T> static T valueOf(const json& from) {
  try {
    return from.get<T>();
  } catch (const json::type_error& error) {
    const std::string what = error.what();  // "[json.exception.type_error.302] type must be number, but is string"
    // Under the key "bt", the example's message becomes "bt: type must be number, but is string",
    // behind a new prefix from create().
    throw json::type_error::create(error.id, s_LastKey + ": " + what.substr(what.find("] ") + 2), &from);
  }
}
void readValue(const json& from, bool& value) { value = valueOf<bool>(from); }
void readValue(const json& from, int64_t& value) {
  value = from.is_boolean() ? from.get<bool>() : valueOf<int64_t>(from);
}
void readValue(const json& from, double& value) { value = valueOf<double>(from); }
void readValue(const json& from, std::string& value) { value = valueOf<std::string>(from); }

void makeObject(json& to) { to = json::object(); }
void makeArray(json& to) { to = json::array(); }
// Finish writing one element before appending the next, which may move them all.
json& append(json& array) { return array.emplace_back(nullptr); }
json& member(json& object, const char* key) { return object[key]; }
// member() has created the entry as null, and an optional without a value leaves it so.
void dropNull(json& object, const char* key) {
  if (auto found = object.find(key); found != object.end() && found->is_null()) object.erase(found);
}
void writeValue(json& to, bool value) { to = value; }
void writeValue(json& to, int64_t value) { to = value; }
void writeValue(json& to, uint64_t value) { to = value; }
void writeValue(json& to, double value) { to = value; }
void writeValue(json& to, const std::string& value) { to = value; }

}  // namespace jsonfields
