/*
 * Fills in the form of the request that registers a player or logs him in. The constructor of
 * RegisterOrLoginServerAction puts all fields into postData, with the device's facts from
 * addDeviceFields() among them, so the form is complete once the action exists. Those facts are
 * read at that moment and don't follow later changes.
 */
#include "framework/server/LoginActions.h"

#include "engine/core/Device.h"
#include "framework/server/ReplyRecord.h"
#include "framework/texts/NumberFormatting.h"

namespace Corvane::Core {

JSON_RECORD(LoginServerResult)
JSON_RECORD(RegisterOrLoginServerResult)

static std::string languageName(const std::string& code) {
  static const std::map<std::string, std::string> NAMES{
      {"ar", "Arabic"},     {"de", "German"},     {"en", "English"},  {"es", "Spanish"}, {"fr", "French"},
      {"id", "Indonesian"}, {"it", "Italian"},    {"ja", "Japanese"}, {"ko", "Korean"},  {"nl", "Dutch"},
      {"pl", "Polish"},     {"pt", "Portuguese"}, {"ru", "Russian"},  {"th", "Thai"},    {"tr", "Turkish"},
      {"uk", "Ukrainian"},  {"vi", "Vietnamese"}, {"zh", "Chinese"}};
  auto found = NAMES.find(code);
  // A code that isn't in the table, such as "sv", is sent as "Unknown".
  return found == NAMES.end() ? "Unknown" : found->second;
}

void addDeviceFields(TextMap& form) {
  const engine::Device& device = engine::Device::get();
  form.set("timezone", TimeTools::CurrentTimeInfo());
  form.set("utcOffset", TimeTools::GetUtcOffset());
  form.set("isDST", TimeTools::IsDST());
  form.set("locale", languageName(device.language));
  form.set("device", device.model);
  form.set("platform", device.system);
}

std::string deviceLocale() { return engine::Device::get().language + "-" + engine::Device::get().country; }

RegisterOrLoginServerAction::RegisterOrLoginServerAction(const std::string& password, const std::string& firebaseToken,
                                                         const std::string& registerLanguage)
    : ServerActionOf("registerorlogin") {
  postData.set("password", password).set("firebaseToken", firebaseToken);
  addDeviceFields(postData);
  // With the device language "de" and the country "AT", `locale` is "German" and `localeAndRegion`
  // is "de-AT"; `language` is whatever the caller chose.
  postData.set("language", registerLanguage).set("localeAndRegion", deviceLocale());
}

}  // namespace Corvane::Core
