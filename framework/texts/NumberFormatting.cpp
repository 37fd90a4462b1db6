/*
 * Turns numbers and times into text for display, and reads numbers back from text. Integers and
 * finite floats become a Decimal, which is rounded digit by digit as text; written() then groups
 * the digits and sets the separators and the sign. The public methods choose scale, decimals,
 * signs and units around that. Times in words take their texts from the LocalizationModule that is
 * passed in, and no state is kept between calls.
 */
#include "framework/texts/NumberFormatting.h"

#include <cmath>
#include <ctime>
#include <stdexcept>

#include "engine/core/Time.h"
#include "framework/texts/LocalizationModule.h"
#include "tools/numbers/ReadNumber.h"

namespace Corvane::Core {
namespace {
// Digits with a decimal point behind the first `whole` of them.
struct Decimal {
  bool isNegative = false;
  std::string digits;
  // Can be negative, for zeros between the point and the digits (0.05f has -1), or larger than the
  // number of digits (1e9f has seven digits and 10 here). roundTo() evens out both, so it must run
  // before the digits are split at this place.
  int whole = 0;

  // Takes the minus sign off the text instead of negating the value, as the smallest int64_t has
  // no positive counterpart.
  explicit Decimal(int64_t value)
      : isNegative(value < 0), digits(std::to_string(value).substr(isNegative)), whole(int(digits.size())) {}
  // Seven digits are what a float is good for: 0.1f is 0.1, not 0.100000001.
  explicit Decimal(float value) : isNegative(value < 0) {
    char text[32];
    // The layout is fixed for finite values: 1234.5 is written as "1.234500e+03", so the digits
    // are at 0 and 2 to 7, and the exponent starts at 9. That gives "1234500" with 3 + 1 = 4
    // digits before the point.
    std::snprintf(text, sizeof text, "%.6e", std::abs(value));
    digits = std::string(1, text[0]) + std::string(text + 2, 6);
    whole = std::atoi(text + 9) + 1;
  }

  void roundTo(int decimals) {
    if (whole < 0) {
      digits.insert(0, size_t(-whole), '0');
      whole = 0;
    }
    size_t kept = size_t(whole + decimals);
    if (digits.size() < kept) digits.append(kept - digits.size(), '0');
    bool isUp = kept < digits.size() && digits[kept] >= '5';
    digits.resize(kept);
    // Carries leftwards through the nines. 9.996 to two decimals keeps "999", is rounded up
    // because of the 6, and becomes "000" with the carry left over.
    for (size_t i = kept; isUp && i-- > 0;) isUp = digits[i] == '9' ? (digits[i] = '0', true) : (digits[i]++, false);
    // The carry went past the first digit, so the number gains one: "000" becomes "1000", which is
    // 10.00. It also covers 0.6 without decimals, where no digit is kept and the result is 1.
    if (isUp) {
      digits.insert(0, "1");
      whole++;
    }
  }
};

std::string written(Decimal value, int leastDecimals, int mostDecimals, const NumberStyle& style = {}) {
  value.roundTo(mostDecimals);
  std::string whole = value.digits.substr(0, size_t(value.whole)), decimals = value.digits.substr(size_t(value.whole));
  // For zeros alone the search gives npos, which min() turns into the full length, so that the
  // whole part becomes empty.
  whole.erase(0, std::min(whole.size(), whole.find_first_not_of('0')));
  while (int(decimals.size()) > leastDecimals && decimals.back() == '0') decimals.pop_back();
  // Tested after rounding, so that -0.004 with two decimals is written as "0" and not as "-0".
  bool isZero = whole.empty() && decimals.find_first_not_of('0') == decimals.npos;
  if (whole.empty()) whole = "0";
  // Goes from right to left, so that an insertion doesn't shift the places still to come: 1234567
  // is split at 4, then at 1. Place 0 is left out, or 123456 would begin with a separator.
  for (int at = int(whole.size()) - 3; at > 0; at -= 3) whole.insert(size_t(at), style.groupSeparator);
  return (value.isNegative && !isZero ? "-" : "") + whole + (decimals.empty() ? "" : style.decimalSeparator + decimals);
}

std::string written(float value, int leastDecimals, int mostDecimals, const NumberStyle& style = {}) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-∞" : "∞";
  return written(Decimal(value), leastDecimals, mostDecimals, style);
}

// Follows the floating-point rounding mode, by default to even: 12.5 gives 12 and 13.5 gives 14.
int roundedToEven(float value) { return int(std::nearbyint(value)); }
std::string plus(bool isPositive) { return isPositive ? "+" : ""; }
}  // namespace

using NF = NumberFormatting;

std::string NF::Format(int64_t value) { return written(Decimal(value), 0, 0); }
std::string NF::Format(float value) { return written(value, 0, 2); }
std::string NF::FormatFloatRound1(float value) { return written(value, 0, 1); }
std::string NF::Format00(float value) { return written(value, 1, 1); }
std::string NF::FormatN0(float value) { return written(value, 0, 0); }
std::string NF::FormatFloat(float value, int precision, const NumberStyle& style) {
  return written(value, 0, std::clamp(precision, 0, 3), style);
}

std::string NF::FormatSigned(int value) { return plus(value > 0) + Format(value); }
std::string NF::FormatSigned(float value) { return plus(value > 0) + Format(value); }
std::string NF::FormatPercent(float part) { return FormatFloatRound1(part * 100) + "%"; }
std::string NF::FormatPercentTwo(float part) { return Format(part * 100) + "%"; }
std::string NF::FormatPercent(int percent) { return Format(percent) + "%"; }
std::string NF::FormatPercentRounded(float part) { return FormatPercent(roundedToEven(part * 100)); }
std::string NF::FormatSignPercentRounded(float part) { return plus(part > 0) + FormatPercentRounded(part); }
std::string NF::FormatPercentSigned(float part) {
  // The conversion to int cuts towards zero: 0.0567 gives 56 tenths of a percent, so "+5.6%". The
  // sign depends on the cut value, so 0.0004 is "0%" without a plus.
  int tenths = int(part * 1000);
  return plus(tenths >= 1) + Format(float(tenths) / 10) + "%";
}
std::string NF::FormatPercentSigned(int percent) { return plus(percent >= 1) + FormatPercent(percent); }
// Rounds through Decimal, so 0.125 gives "13%", where FormatPercentRounded() gives "12%".
std::string NF::FormatPercentP0(float part) { return FormatN0(part * 100) + "%"; }

std::string NF::FormatRoman(int value) {
  if (value < 1 || value > 10000) return Format(value);
  // Must stay in falling order with the pairs such as CM in between, since the loop takes the
  // largest that fits: 1994 gives M, CM, XC, IV.
  constexpr std::pair<int, const char*> letters[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                                     {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                                     {5, "V"},    {4, "IV"},   {1, "I"}};
  std::string text;
  for (auto [worth, letter] : letters)
    for (; value >= worth; value -= worth) text += letter;
  return text;
}

// Uses a unit only for values of at least ten of it, so that at least two digits stand before the point: 9 999, but
// 10k.
std::string NF::FormatSuffix(float value) {
  constexpr std::pair<float, const char*> units[] = {{1e15f, "P"}, {1e12f, "T"}, {1e9f, "G"}, {1e6f, "M"}, {1e3f, "k"}};
  // The largest unit that fits wins. 9 500 000 is less than ten M, so it becomes "9 500k".
  for (auto [worth, letter] : units)
    if (std::abs(value) >= worth * 10) return FormatFloatRound1(value / worth) + letter;
  return Format(value);
}

std::string NF::FormatMegaBytes(int64_t bytes) { return Format(float(bytes) / (1 << 20)) + " MB"; }

std::string NF::FormatStorePrice(float amount, std::string_view price) {
  // Splits the example into what stands before the number, the number, and the rest. Without a
  // digit, the whole example becomes the prefix, and the amount follows it without decimals.
  size_t first = std::min(price.size(), price.find_first_of("0123456789"));
  size_t end = std::min(price.size(), price.find_first_not_of("0123456789 ,.", first));
  std::string_view prefix = price.substr(0, first), number = price.substr(first, end - first);
  if (number.ends_with(' ')) {
    number.remove_suffix(1);
    end--;
  }
  NumberStyle style;
  size_t last = number.npos;
  for (size_t i = 0; i < number.size(); i++) {
    if (std::isdigit(static_cast<unsigned char>(number[i]))) continue;
    // The first separator is taken for groups and the last for decimals: "$1,234.56" gives a
    // comma, a point and two decimals. A space as the first one leaves the default no-break space
    // for groups.
    if (last == number.npos && number[i] != ' ') style.groupSeparator = number[i];
    style.decimalSeparator = number[i];
    last = i;
  }
  // Three digits after the last separator can be decimals, as in "KWD 0.450", or a group of a price without decimals,
  // as in "¥1,200". They count as decimals only if the amount is below 1.
  int precision = last == number.npos ? 0 : std::min(int(number.size() - (last + 1)), 3);
  if (precision > 2 && amount >= 1) precision = 0;
  return std::string(prefix) + written(amount, precision, precision, style) + std::string(price.substr(end));
}

// ---- Times

std::string NF::FormatDate(int64_t timestamp) {
  constexpr const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  time_t time = timestamp;
  tm date{};
  gmtime_r(&time, &date);
  return std::string(months[date.tm_mon]) + " " + std::to_string(date.tm_mday) + ", " +
         std::to_string(date.tm_year + 1900);
}

static std::string twoNumbers(const char* format, int a, int b) {
  const TextArgument numbers[] = {a, b};
  return formatText(format, numbers);
}
std::string NF::FormatTimeDayTime(int minutes) { return twoNumbers("{0}:{1:D2}", minutes / 60, minutes % 60); }
std::string NF::FormatTimeCountdown(int seconds) { return twoNumbers("{0:D2}:{1:D2}", seconds / 60, seconds % 60); }

namespace {
struct TimeUnit {
  int length, partLength;  // seconds; partLength is that of the next smaller unit
  const char *one, *two;   // ids of the texts with one unit, and with both
};
constexpr TimeUnit TIME_UNITS[] = {
    {TimeTools::day, TimeTools::hour, "ID_XDaysShort", "ID_XDaysYHoursShort"},
    {TimeTools::hour, TimeTools::minute, "ID_XHoursShort", "ID_XHoursYMinutesShort"},
    {TimeTools::minute, TimeTools::second, "ID_XMinutesShort", "ID_XMinutesYSecondsShort"}};

// Uses the longest unit that the time exceeds, and drops what is smaller than the next unit: 3659
// seconds are one hour and 0 minutes, so just the hour is written. Zero and negative times end up
// as seconds.
std::string formatTime(int seconds, const LocalizationModule& module, bool isShort) {
  for (const TimeUnit& unit : TIME_UNITS) {
    if (seconds <= unit.length) continue;  // exactly one day is written as 24 hours
    int whole = seconds / unit.length, part = seconds % unit.length / unit.partLength;
    return part == 0 || isShort ? module.LocalizeFormat(unit.one, whole) : module.LocalizeFormat(unit.two, whole, part);
  }
  return module.LocalizeFormat("ID_XSecondsShort", seconds);
}
}  // namespace

std::string NF::FormatTime(int seconds, const LocalizationModule& module) { return formatTime(seconds, module, false); }
std::string NF::FormatTimeShort(int seconds, const LocalizationModule& module) {
  return formatTime(seconds, module, true);
}

std::string NF::FormatTimeOfDay(int hours, const LocalizationModule& module, bool timeFormat) {
  return module.currentLanguage().name != "en" || timeFormat ? FormatTimeDayTime(hours * 60)
                                                             : FormatTime12(hours, module);
}

std::string NF::FormatTime12(int hours, const LocalizationModule& module) {
  bool isAfternoon = hours >= 12 && hours < 24;
  // Midnight, as 0 or 24, is 12 AM and noon is 12 PM; 13 is 1 PM.
  int shown = hours <= 0 || hours >= 24 ? 12 : hours > 12 ? hours - 12 : hours;
  return module.LocalizeFormat(isAfternoon ? "ID_PM" : "ID_AM", shown, "\u00A0");
}

// ---- Numbers from texts

template <class T> static std::optional<T> parsed(std::string_view text) {
  T value{};
  if (text.starts_with('+')) text.remove_prefix(1);
  auto [end, error] = readNumber(text.data(), text.data() + text.size(), value);
  // The number must reach to the end of the text, so "12px" gives nothing instead of 12.
  return error == std::errc{} && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

int NumberTools::ConvertToInt(std::string_view text) {
  if (!text.data()) return 0;
  auto value = parsed<int>(text);
  return value ? *value : throw std::invalid_argument("no whole number: " + std::string(text));
}
bool NumberTools::IsInt(std::string_view text) { return parsed<int>(text).has_value(); }
int NumberTools::ForceConvertToInt(std::string_view text, int defaultValue) {
  return parsed<int>(text).value_or(defaultValue);
}
float NumberTools::ConvertToFloat(std::string_view text) {
  auto value = parsed<float>(text);
  return value ? *value : throw std::invalid_argument("no number: " + std::string(text));
}
float NumberTools::RoundPercentTo5(float part) { return std::nearbyint(part * 20) / 20; }

// ---- The device's time zone

static tm localTime() {
  time_t now = time_t(engine::Time::date());
  tm local{};
  localtime_r(&now, &local);
  return local;
}
// Includes the daylight saving time now in force, so IsDST() must not be added to it.
int TimeTools::GetUtcOffset() { return int(localTime().tm_gmtoff); }
std::string TimeTools::CurrentTimeInfo() {
  // Fills tzname from the time zone settings. Its first entry is the name for standard time, also
  // while daylight saving time is on.
  tzset();
  return tzname[0];
}
int TimeTools::IsDST() { return localTime().tm_isdst > 0; }
// The sign doesn't matter, and the limits belong to the finer step: 3600 gives 1, 3601 gives 60,
// and 86400 still gives 60.
int TimeTools::GetRelevantSeconds(int seconds) {
  int length = std::abs(seconds);
  return length <= hour ? second : length <= day ? minute : hour;
}

}  // namespace Corvane::Core
