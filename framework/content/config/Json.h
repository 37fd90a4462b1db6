#pragma once
// Turns records into JSON text and back, for callers that need only the text. Each record's conversion is compiled
// once, by a line in a .cpp file of records such as PopUpRecords.cpp:
//
//   JSON_RECORD(PlayerSettings)
//
// The JSON keys are the names in the record's FIELDS, unless a list above that line names other keys (JsonFields.h).

#include <string>
#include <string_view>

namespace Corvane::Core {

template <class T> std::string jsonText(const T& record);
// Fields that the text lacks stay as they are. Throws a std::exception for text that doesn't fit.
template <class T> void readJsonText(std::string_view text, T& record);

}  // namespace Corvane::Core
