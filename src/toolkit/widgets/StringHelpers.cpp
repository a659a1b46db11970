/*
 * Turns numbers, times, distances and prices into text for display. Decimal numbers take a fixed
 * route: Fixed rounds them and writes a decimal point, commas are inserted if groups are wanted,
 * and Localise then exchanges the separators, before units or signs are appended. Times are split
 * either by SplitTime, into two named units, or by ClockDigits, into padded clock fields. Nothing
 * is stored between calls, but results depend on the current language and distance unit.
 */
#include "toolkit/widgets/StringHelpers.h"
#include <charconv>
#include <cmath>
#include "core/DzMath.h"
#include "core/SuperString.h"
#include "engine/core/Text.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/General.h"

using StringCollider::SuperString;

namespace {

std::string Bold(const std::string& number) { return "<b>" + number + "</b>"; }
std::string Plain(const std::string& number) { return number; }

// Rounds halves away from 0.
std::string Fixed(double value, int decimals) {
  const double scale = std::pow(10., decimals);
  const double rounded = std::round(value * scale) / scale + 0.;  // adding 0 turns -0 into 0, for example after rounding -0.001
  char text[400];                                                 // enough for the largest double
  // The output of to_chars has a decimal point whatever the C locale is, and the callers that
  // search for '.' rely on that. It has no terminating null, so the string is built from the range
  // up to ptr.
  return {text, std::to_chars(text, text + sizeof text, rounded, std::chars_format::fixed, decimals).ptr};
}

// Converts "1,234.5" to the format of the player's language: "1.234,5", "1 234,5".
std::string Localise(std::string number) {
  using L = DCopy::eLanguage;
  const L language = DCopy::Language();
  const bool hasSpaces = language == L::fr || language == L::ru;
  const bool hasPoints = language == L::de || language == L::es || language == L::it || language == L::pt;
  if (!hasSpaces && !hasPoints) return number;
  std::string localised;
  for (const char c : number) {
    // Both separators are exchanged in a single pass. Two replacements in a row would mix them up:
    // in German, "1,234.5" would become "1.234.5" first, and then both points would turn into
    // commas.
    if (c == '.') localised += ',';
    else if (c != ',') localised += c;
    else localised += hasSpaces ? "\u00A0" : ".";
  }
  return localised;
}

// Drops the fraction and fills up with zeros on the left: 7 becomes "07", while 123 keeps its
// three digits. The comparison of sizes keeps the unsigned subtraction from wrapping around for
// long numbers.
std::string Padded(float number, size_t digits = 2) {
  const std::string text = std::to_string(int64_t(number));
  return std::string(text.size() < digits ? digits - text.size() : 0, '0') + text;
}

enum class TimeUnit { Seconds, Minutes, Hours, Days };  // in the order of the translated names
std::string NameOf(TimeUnit unit) { return UICopy::General_Time_Unit()->Item(int(unit)); }

// A time in two units: the largest unit that fits, at least minutes, and the remainder in the next smaller unit.
struct TwoUnits {
  float first;
  TimeUnit firstUnit;
  float rest;
  TimeUnit restUnit;
};
// Whatever is smaller than the second unit is dropped, not rounded. For example, 7299 s are 2
// hours; 7299 / 60 is 121.65 minutes, which leaves 1.65 after whole hours and so 1 minute. The
// last 39 s don't appear.
TwoUnits SplitTime(float seconds) {
  using enum TimeUnit;
  constexpr float minute = 60, hour = 3600, day = 86400;  // s
  constexpr float minutesPerHour = 60, hoursPerDay = 24;
  if (seconds < hour) return {std::floor(seconds / minute), Minutes, std::floor(std::fmod(seconds, minute)), Seconds};
  if (seconds < day) return {std::floor(seconds / hour), Hours, std::floor(std::fmod(seconds / minute, minutesPerHour)), Minutes};
  return {std::floor(seconds / day), Days, std::floor(std::fmod(seconds / hour, hoursPerDay)), Hours};
}

// The style is applied to the digits alone, so the names of the units stay outside the bold tags.
std::string FormatPadded(float seconds, std::string (*style)(const std::string&)) {
  const TwoUnits t = SplitTime(seconds);
  return style(Padded(t.first)) + NameOf(t.firstUnit) + " " + style(Padded(t.rest)) + NameOf(t.restUnit);
}

// Returns the two units without those that are 0. Times below a minute begin with a blank: " 45S".
std::string FormatWithoutZeros(float seconds, std::string (*style)(const std::string&)) {
  // Both parts can be empty: 0 s gives an empty string.
  const TwoUnits t = SplitTime(seconds);
  const std::string first = t.first > 0 ? style(Padded(t.first, 1)) + NameOf(t.firstUnit) : "";
  const std::string rest = t.rest > 0 ? " " + style(Padded(t.rest, 1)) + NameOf(t.restUnit) : "";
  return first + rest;
}

// Keeps the sign apart and computes with the absolute value, because floor rounds negative numbers
// away from 0. This way -90 s gives "-", "01" and "30", whereas floor(-90 / 60) would be -2.
struct ClockDigits {
  explicit ClockDigits(float seconds) : time(std::abs(seconds)), sign(seconds < 0 ? "-" : "") {}
  std::string Hours() const { return Padded(std::floor(time / 3600)); }
  std::string Minutes() const { return Padded(std::floor(std::fmod(time / 60, 60.f))); }
  std::string Seconds() const { return Padded(std::floor(std::fmod(time, 60.f))); }
  std::string Fraction(size_t digits) const {
    // Truncates, since rounding could give one digit too many: 0.999 s would become 100 hundredths
    // instead of 99. The padding keeps leading zeros: 0.0625 s is "06" or "062".
    return Padded(std::floor((time - std::floor(time)) * (digits == 2 ? 100.f : 1000.f)), digits);
  }
  const float time;
  const std::string sign;
};

// Converts a distance to the player's unit: truncates it to hundredths, then rounds it to the decimals that are shown.
double ToPlayersUnit(float meters, int decimals) {
  const double truncated = std::floor(DzMath::MetersToDistance(meters) * 100) / 100;
  const double scale = std::pow(10., decimals);
  // With the default rounding mode, halves go to the even neighbour. For example, 1.259 shown with
  // one decimal is truncated to 1.25, scaled to 12.5 and rounded to 12, so the result is 1.2.
  return std::nearbyint(truncated * scale) / scale;
}

// Returns true for the currency symbols of Unicode, as far as fonts have them.
bool IsCurrencySymbol(char32_t c) {
  return c == '$' || (c >= 0xA2 && c <= 0xA5) || (c >= 0x20A0 && c <= 0x20C0) || c == 0xE3F || c == 0x17DB || c == 0xFDFC ||
      c == 0xFE69 || c == 0xFF04 || c == 0xFFE0 || c == 0xFFE1 || c == 0xFFE5 || c == 0xFFE6;
}

}  // namespace

namespace StringHelpers {

std::string MakeBold(const std::string& text) { return Bold(text); }
std::string MakeYellow(const std::string& text) { return text.empty() ? text : "<color=#FBD900>" + text + "</color>"; }

std::string FormatValueCommas(double value, int decimalPoints) {
  std::string text = Fixed(value, engine::Clamp(decimalPoints, 0, 3));
  const int first = text.starts_with('-') ? 1 : 0;
  const int point = int(std::min(text.find('.'), text.size()));
  // Goes from the point to the left, so an insertion doesn't move the places still to come. In
  // "-1234567.5" the commas go to positions 5 and 2, which gives "-1,234,567.5". Stopping at
  // `first` prevents a comma directly after the minus sign or at the start.
  for (int position = point - 3; position > first; position -= 3) text.insert(size_t(position), 1, ',');
  return Localise(text);
}
std::string TwoDigits(int number) { return (number >= 0 && number < 10 ? "0" : "") + std::to_string(number); }
std::string FormatShort(double value) {
  // The two fixed decimals guarantee a point, at which the removal of zeros stops: "100.00"
  // shrinks to "100." and then to "100". Without the point, the zeros of 100 itself would go too.
  std::string text = Fixed(value, 2);
  while (text.back() == '0') text.pop_back();
  if (text.back() == '.') text.pop_back();
  return Localise(text);
}
std::string FormatLargeValue(double value) {
  if (value >= 1e9) return FormatValueCommas(value * 1e-9) + "B";
  if (value >= 1e6) return FormatValueCommas(value * 1e-6) + "M";
  if (value >= 1e3) return FormatValueCommas(value * 1e-3) + "K";
  return Fixed(value, 0);
}
std::string FormatValueAsPercent(float value, bool includeSign) {
  return Fixed(std::floor(value * 100), 0) + (includeSign ? "%" : "");
}
std::string FormatValueAsPercentWithDecimal(float value, bool includeSign) {
  // Counting in whole tenths of a percent shows whether a decimal is needed: 0.256 gives 256 and
  // "25.6", but 0.25 gives 250, a multiple of 10, and "25".
  const float tenths = std::nearbyint(value * 1000);
  return Localise(Fixed(double(tenths) / 10, std::fmod(tenths, 10.f) ? 1 : 0)) + (includeSign ? "%" : "");
}

std::string FormatTimeGreatestDHMS(float seconds) { return FormatPadded(seconds, Bold); }
std::string FormatTimeGreatestDHMSNoBold(float seconds) { return FormatPadded(seconds, Plain); }
std::string FormatTimeGreatestHideZeroUnit(float seconds) { return FormatWithoutZeros(seconds, Plain); }
std::string FormatTimeGreatestHideZeroUnitBold(float seconds) { return FormatWithoutZeros(seconds, Bold); }

std::string FormatTimeHHMM(float seconds) {
  const ClockDigits c(seconds);
  return c.sign + c.Hours() + ":" + c.Minutes();
}
// The second ClockDigits adds only digits, so the sign from FormatTimeHHMM appears once. The
// formats with fractions below work likewise.
std::string FormatTimeHHMMSS(float seconds) { return FormatTimeHHMM(seconds) + ":" + ClockDigits(seconds).Seconds(); }
std::string FormatTimeMMSS(float seconds) {
  const ClockDigits c(seconds);
  return c.sign + c.Minutes() + ":" + c.Seconds();
}
std::string FormatTimeMMSScs(float seconds) { return FormatTimeMMSS(seconds) + "." + ClockDigits(seconds).Fraction(2); }
std::string FormatTimeMMSSms(float seconds) { return FormatTimeMMSS(seconds) + "." + FormatTimeMS(seconds); }
std::string FormatTimeMS(float seconds) { return ClockDigits(seconds).Fraction(3); }

std::string DistanceUnit() { return UICopy::Game_Screen_Unit_Distance()->Item(DzMath::usesKilometers ? 0 : 1); }
std::string FormatDistance(float meters, DistanceOptions options) {
  const std::string value = Localise(Fixed(ToPlayersUnit(meters, 2), 2));
  if (!options.includeUnits) return value;
  return value + (options.blankSpaceBetweenValueAndUnit ? " " : "") + DistanceUnit();
}
std::string FormatDistanceOnDecimal(float meters, bool includeUnits) {
  return Localise(Fixed(ToPlayersUnit(meters, 1), 1)) + (includeUnits ? DistanceUnit() : "");
}

std::string CurrencyString_SuperscriptCents(const std::string& price) {
  if (engine::CountCharacters(price) < 2) return price;
  std::string text = price;
  const size_t lastDigit = text.find_last_of("0123456789");
  const size_t separator = text.find_last_of(".,", lastDigit);
  const bool hasCents = separator != text.npos && lastDigit == separator + 2;  // the comma in "¥1,200" separates thousands
  if (hasCents) {
    // The closing tag goes in first: it lies behind the separator, whose position therefore stays
    // valid for the replacement.
    text.insert(lastDigit + 1, "</sup>");
    text.replace(separator, 1, "<sup> ");
  }
  // This view is taken after the edits, because changing the text could invalidate it.
  // TakeCharacter shortens it by the first character, so the difference in size is the symbol's
  // length in bytes: 1 for "$", 3 for "€".
  std::string_view rest = text;
  if (!IsCurrencySymbol(engine::TakeCharacter(rest))) return text;
  const size_t symbol = text.size() - rest.size();
  return "<sup>" + text.substr(0, symbol) + "</sup>" + text.substr(symbol);
}

std::string FilterOutEmoji(const std::string& text) {
  constexpr char32_t lastCommonCharacter = 0xFFFF;  // emoji and other characters that fonts lack lie above it
  constexpr const char* smiley = "\u263A\uFE0F";
  std::string filtered;
  std::string_view rest = text;
  while (!rest.empty()) {
    const char32_t c = engine::TakeCharacter(rest);
    if (c <= lastCommonCharacter) engine::AppendCharacter(filtered, c);
  }
  // An empty input stays empty; the smiley stands in only for a text that has lost all its
  // characters.
  return filtered.empty() && !text.empty() ? smiley : filtered;
}

std::string GetVersionPoints(const std::string& version, int points) {
  if (points <= 0) return version;
  size_t end = version.find('.');
  // Each round moves to the next point. For "1.8.01" and 2 points, `end` goes from 1 to 3, which
  // leaves "1.8". If there are too few points, `end` becomes npos and the whole version is
  // returned.
  for (int i = 1; i < points && end != version.npos; ++i) end = version.find('.', end + 1);
  return version.substr(0, end);
}

}  // namespace StringHelpers
