#pragma once
#include <string>

// Formats numbers, times, distances and prices for the player's language: "1,234.5" is "1.234,5" in German.
namespace StringHelpers {

std::string MakeBold(const std::string& text);
std::string MakeYellow(const std::string& text);  // "" stays ""

std::string FormatValueCommas(double value, int decimalPoints = 0);          // 1,234.57; at most 3 decimals
std::string TwoDigits(int number);                                           // 07, 12, 120
std::string FormatShort(double value);                                       // 3, 1.2, 1.23; at most 2 decimals
std::string FormatLargeValue(double value);                                  // 16K, 1M, 2B
std::string FormatValueAsPercent(float value, bool includeSign);             // 0.256: 25%
std::string FormatValueAsPercentWithDecimal(float value, bool includeSign);  // 0.12345: 12.3%

// The two largest units: "05M 30S". HideZeroUnit: "2H", "2H 1M". Bold: the digits are bold.
std::string FormatTimeGreatestDHMS(float seconds);  // in bold
std::string FormatTimeGreatestDHMSNoBold(float seconds);
std::string FormatTimeGreatestHideZeroUnit(float seconds);
std::string FormatTimeGreatestHideZeroUnitBold(float seconds);
// Clock formats; negative times have a "-". Hours may exceed 24; without hours, minutes wrap around at 60.
std::string FormatTimeHHMM(float seconds);
std::string FormatTimeHHMMSS(float seconds);
std::string FormatTimeMMSS(float seconds);
std::string FormatTimeMMSScs(float seconds);  // 01:23.45
std::string FormatTimeMMSSms(float seconds);  // 01:23.456
std::string FormatTimeMS(float seconds);      // 456

// Distances in the player's unit.
std::string DistanceUnit();  // km
struct DistanceOptions {
  bool includeUnits = true;
  bool blankSpaceBetweenValueAndUnit = true;
};
std::string FormatDistance(float meters, DistanceOptions options = {});       // 1.23 km
std::string FormatDistanceOnDecimal(float meters, bool includeUnits = true);  // 1.2km

std::string CurrencyString_SuperscriptCents(const std::string& price);
std::string FilterOutEmoji(const std::string& text);                   // if nothing is left, a smiley that fonts have
std::string GetVersionPoints(const std::string& version, int points);  // "1.8.01" to 2 points: "1.8"

}  // namespace StringHelpers
