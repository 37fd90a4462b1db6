#pragma once
// The outside services that learn how players get on. A port puts its platform's own in their place; here each report
// is a line of JSON in reports.jsonl, in the data folder.

#include "framework/modules/Analytics.h"
#include "framework/modules/BaseModule.h"
#include "tools/json/json.h"

namespace Corvane::Core {

class AnalyticsSites : public BaseModule, public IAnalyticsUser {
 public:
  using Parameters = nlohmann::ordered_json;  // an object
  void Send(std::string_view site, std::string_view event, const Parameters& parameters);
  void setUserProperty(std::string_view name, const std::string& value) override;

  static std::string file();  // where they are kept

 private:
  void write(const Parameters& line);
};

}  // namespace Corvane::Core
