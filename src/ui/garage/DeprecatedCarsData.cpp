/*
 * Reads a map in which the keys of "cars" are the ids; a missing case or refund keeps its earlier
 * value.
 */
#include "ui/garage/DeprecatedCarsData.h"

void DeprecatedCarsData::Parse(const engine::Value& data) {
  if (!data.IsMap()) return;
  dataIsValid = true;
  deprecatedCarsList.clear();
  for (auto& [car, value] : data["cars"].AsMap()) deprecatedCarsList.push_back(car);
  if (data.Has("pendingCaseID")) pendingCaseID = data["pendingCaseID"].ToText();
  if (data.Has("refundValue")) refundValue = data["refundValue"].AsInt();
}
