#pragma once
// Records as text in JSON, for headers: they don't need to know how. A .cpp file of records, such as PopUpRecords.cpp,
// says once, beside their fields (JsonFields.h), or after FIELDS alone, if the keys are the names of the fields:
//
//   JSON_RECORD(PlayerSettings)

#include <string>
#include <string_view>

namespace Corvane::Core {

template <class T> std::string jsonText(const T& record);
// What the text lacks stays as it is. Throws a std::exception for text that doesn't fit.
template <class T> void readJsonText(std::string_view text, T& record);

}  // namespace Corvane::Core
