#pragma once
// Included by .cpp files that contain records; Json.h explains how.

#include "framework/content/config/Json.h"
#include "framework/content/config/JsonFields.h"

#ifdef COMPILED_TOGETHER
#error "Records have a file of their own, such as PopUpRecords.cpp. If this is one: touch CMakeLists.txt"
#else

namespace Corvane::Core {

template <class T> std::string jsonText(const T& record) { return jsonfields::toText(record); }
template <class T> void readJsonText(std::string_view text, T& record) { jsonfields::readText(text, record); }

}  // namespace Corvane::Core

// JSON_RECORD(T) takes the addresses of jsonText<T> and readJsonText<T>. That makes the compiler generate both
// functions in the .cpp file that uses the macro, so that other files can link to them.
#define JSON_RECORD(T) JSON_RECORD_AT(T, __COUNTER__)
#define JSON_RECORD_AT(T, line) JSON_RECORD_NAMED(T, line)
#define JSON_RECORD_NAMED(T, line) \
  [[gnu::used]] static const auto json_##line = std::pair(&Corvane::Core::jsonText<T>, &Corvane::Core::readJsonText<T>);
#endif
