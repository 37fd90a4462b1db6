#pragma once
// Reports for outside analytics services on what players do. Here, each report becomes a line of JSON in reports.jsonl,
// in the data folder; a port sends it to its platform's services instead.

#include "framework/modules/Analytics.h"
#include "framework/modules/BaseModule.h"
#include "tools/json/json.h"

namespace Corvane::Core {

class AnalyticsSites : public BaseModule, public IAnalyticsUser {
 public:
  using Parameters = nlohmann::ordered_json;  // a JSON object
  void Send(std::string_view site, std::string_view event, const Parameters& parameters);
  void setUserProperty(std::string_view name, const std::string& value) override;

  static std::string file();  // the path of reports.jsonl

 private:
  void write(const Parameters& line);
};

}  // namespace Corvane::Core
