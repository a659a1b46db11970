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
std::string FormatValueAsPercent(float value, bool includeSign);             // 0.256: 25%, rounded down; includeSign: adds the "%"
std::string FormatValueAsPercentWithDecimal(float value, bool includeSign);  // 0.256: 25.6%, rounded to the nearest tenth

// The two largest units of days, hours, minutes and seconds. HideZeroUnit leaves out a unit that is 0.
std::string FormatTimeGreatestDHMS(float seconds);              // 05M 30S, with bold digits
std::string FormatTimeGreatestDHMSNoBold(float seconds);        // 05M 30S
std::string FormatTimeGreatestHideZeroUnit(float seconds);      // 7200 s: 2H; 7260 s: 2H 1M; 45 s: " 45S", with a blank
std::string FormatTimeGreatestHideZeroUnitBold(float seconds);  // the same with bold digits

// Clock formats; negative times have a "-". Hours may exceed 24; without hours, minutes wrap around at 60.
std::string FormatTimeHHMM(float seconds);    // 01:23
std::string FormatTimeHHMMSS(float seconds);  // 01:23:45
std::string FormatTimeMMSS(float seconds);    // 23:45
std::string FormatTimeMMSScs(float seconds);  // 23:45.67, with hundredths
std::string FormatTimeMMSSms(float seconds);  // 23:45.678, with thousandths
std::string FormatTimeMS(float seconds);      // 678, only the thousandths

// Distances in the player's unit.
std::string DistanceUnit();  // km
struct DistanceOptions {
  bool includeUnits = true;
  bool blankSpaceBetweenValueAndUnit = true;
};
std::string FormatDistance(float meters, DistanceOptions options = {});       // 1.23 km
std::string FormatDistanceOnDecimal(float meters, bool includeUnits = true);  // 1.2km

std::string FilterOutEmoji(const std::string& text);                   // returns a smiley if no other character is left
std::string GetVersionPoints(const std::string& version, int points);  // "1.8.01" to 2 points: "1.8"

// ---- not called by the game yet
// "$4.99": the symbol and the cents become small: "<sup>$</sup>4<sup> 99</sup>".
std::string CurrencyString_SuperscriptCents(const std::string& price);

}  // namespace StringHelpers
