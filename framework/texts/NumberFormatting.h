#pragma once
// How the game writes numbers and times: groups of three digits with a no-break space between them, and a point before
// decimals, in every language. Halves are rounded away from zero, except where it says "to even".

#include <cstdint>
#include <string>
#include <string_view>

namespace Corvane::Core {

class LocalizationModule;

struct NumberStyle {
  std::string decimalSeparator = ".", groupSeparator = "\u00A0";
};

struct NumberFormatting {
  static std::string Format(int64_t value);  // 1 234
  static std::string Format(int value) { return Format(int64_t(value)); }
  static std::string Format(float value);  // 1 234.5; at most two decimals
  static std::string FormatInt(int value) { return Format(value); }
  static std::string FormatLong(int64_t value) { return Format(value); }
  static std::string FormatFloat(float value) { return Format(value); }
  static std::string FormatFloatRound2(float value) { return Format(value); }
  static std::string FormatRoundTwoDecimals(float value) { return Format(value); }
  static std::string FormatFloatRound1(float value);  // at most one decimal
  static std::string Format00(float value);           // exactly one decimal
  static std::string FormatN0(float value);
  static std::string FormatN1(float value) { return Format00(value); }
  // At most `precision` decimals, and never more than three.
  static std::string FormatFloat(float value, int precision, const NumberStyle& style);

  static std::string FormatSigned(int value);  // "+5"
  static std::string FormatSigned(float value);
  static std::string FormatSignedRounded(float value) { return FormatSigned(value); }
  static std::string FormatPercent(float part);  // 0.125 is "12.5%"
  static std::string FormatPercentTwo(float part);
  static std::string FormatPercent(int percent);
  static std::string FormatPercentRounded(float part);      // rounds halves to even
  static std::string FormatSignPercentRounded(float part);  // rounds halves to even
  static std::string FormatPercentSigned(float part);       // cut off after one decimal
  static std::string FormatPercentSigned(int percent);
  static std::string FormatPercentP0(float part);

  static std::string FormatAmmo(int value) { return std::to_string(value); }
  static std::string FormatOrdinal(int value) { return Format(value) + "."; }
  static std::string FormatRoman(int value);
  static std::string FormatSuffix(float value);  // 12.3k
  static std::string FormatMegaBytes(int64_t bytes);
  // Writes `amount` as the store writes its prices, of which localizedPriceString is an example.
  static std::string FormatStorePrice(float amount, std::string_view localizedPriceString);

  static std::string FormatDate(int64_t timestamp);                                   // Feb 3, 2026
  static std::string FormatTimeDayTime(int minutes);                                  // 13:05
  static std::string FormatTimeCountdown(int seconds);                                // 62:05
  static std::string FormatTime(int seconds, const LocalizationModule& module);       // in up to two units
  static std::string FormatTimeShort(int seconds, const LocalizationModule& module);  // in one unit
  static std::string FormatTimeOfDay(int hours, const LocalizationModule& module, bool timeFormat = false);
  static std::string FormatTime12(int hours, const LocalizationModule& module);
};

struct NumberTools {
  static int GetNumberOfDigits(int value) { return int(std::to_string(value).size()); }  // counts the sign, too
  static int Sign(float value) { return value > 0 ? 1 : value < 0 ? -1 : 0; }
  // Throws std::invalid_argument if the text isn't a number. A std::string_view() whose data() is null gives 0.
  static int ConvertToInt(std::string_view text);
  static bool IsInt(std::string_view text);
  static int ForceConvertToInt(std::string_view text, int defaultValue);
  static float ConvertToFloat(std::string_view text);  // throws std::invalid_argument, if it's no number
  static float RoundPercentTo5(float part);            // to a multiple of 0.05, halves to even: 0.13 gives 0.15
};

// Time stamps are seconds since 1970 in UTC.
struct TimeTools {
  static constexpr int second = 1, minute = 60, hour = 3600, day = 86400;
  static int GetUtcOffset();                   // of the device, in seconds
  static std::string CurrentTimeInfo();        // the name of the device's time zone
  static int IsDST();                          // 1 while daylight saving time is on
  static int GetRelevantSeconds(int seconds);  // seconds between changes of a countdown of that length: 1, 60 or 3600
};

}  // namespace Corvane::Core
