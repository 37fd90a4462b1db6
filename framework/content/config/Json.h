#pragma once
// Records as JSON text, for whoever only wants the text. How a record becomes JSON is compiled once, in a .cpp file of
// records such as PopUpRecords.cpp. There this line stands below the record's list of keys (JsonFields.h), or alone if
// the keys are the names in its FIELDS:
//
//   JSON_RECORD(PlayerSettings)

#include <string>
#include <string_view>

namespace Corvane::Core {

template <class T> std::string jsonText(const T& record);
// Fields that the text lacks stay as they are. Throws a std::exception for text that doesn't fit.
template <class T> void readJsonText(std::string_view text, T& record);

}  // namespace Corvane::Core
