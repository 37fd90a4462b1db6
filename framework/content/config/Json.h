#pragma once
// Turns records into JSON text and back, for callers that need only the text. Each record's conversion is compiled
// once, in a .cpp file of records such as PopUpRecords.cpp. That file has the line below, either under the record's
// list of keys (JsonFields.h) or, if the keys are the names in the record's FIELDS, without such a list:
//
//   JSON_RECORD(PlayerSettings)

#include <string>
#include <string_view>

namespace Corvane::Core {

template <class T> std::string jsonText(const T& record);
// Fields that the text lacks stay as they are. Throws a std::exception for text that doesn't fit.
template <class T> void readJsonText(std::string_view text, T& record);

}  // namespace Corvane::Core
