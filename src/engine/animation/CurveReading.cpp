// Reads curves from JSON (see Ease.h) and from the fields of templates.
#include <stdexcept>
#include "engine/animation/Ease.h"
#include "engine/core/Declaration.h"
#include "engine/core/Value.h"

namespace engine {

using CurvePoints = std::vector<std::pair<float, float>>;  // time and value

// Approximates an eased movement by straight lines: adds the points between the last point and `to`. The caller adds `to` itself.
static void AddEasedPoints(CurvePoints& points, std::pair<float, float> to, Ease ease) {
  constexpr int steps = 16;
  const auto [time, value] = points.back();
  for (int i = 1; i < steps; ++i) {
    const float t = float(i) / steps;
    points.push_back({LerpUnclamped(time, to.first, t), LerpUnclamped(value, to.second, Evaluate(ease, t))});
  }
}

static Ease ReadEase(const Value& name) {
  if (const auto ease = EnumNames<Ease>::Find(name.AsText())) return *ease;
  throw std::invalid_argument("unknown ease: " + name.AsText());
}

Curve ReadCurve(const Value& from) {
  if (from.IsNumber()) return Curve::Constant(from.AsFloat());
  if (from.IsText()) return CurveOf(ReadEase(from));
  CurvePoints points;
  for (const Value& point : from.AsList()) {
    const std::pair<float, float> to(point[0].AsFloat(), point[1].AsFloat());
    const bool hasEase = point.Count() > 2;
    if (hasEase && !points.empty()) AddEasedPoints(points, to, ReadEase(point[2]));
    points.push_back(to);
  }
  return Curve::Lines(points);
}

// Reads "0.5 1". In a list from a template, itemSeparator stands in place of the space. Returns false if these aren't two numbers.
static bool ReadPoint(std::string_view text, std::pair<float, float>& point) {
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  std::string numbers(text);
  std::ranges::replace(numbers, ' ', itemSeparator);
  float pair[2];
  if (!ReadNumbers(numbers, pair)) return false;
  point = {pair[0], pair[1]};
  return true;
}

// Declared in core/ReadField.h. Accepts the name of an ease, "0 0, 0.5 1" or, from a template, a list of [time, value] pairs.
bool ReadField(Curve& to, std::string_view text, SceneObject&) {
  if (auto ease = EnumNames<Ease>::Find(text)) {
    to = CurveOf(*ease);
    return true;
  }
  // A list from a template has rowTerminator between its points, a text has commas.
  const char separator = text.find(rowTerminator) == text.npos ? ',' : rowTerminator;
  CurvePoints points;
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    std::pair<float, float> point;
    if (!ReadPoint(text.substr(0, end), point)) return false;
    const bool isInOrder = points.empty() || point.first >= points.back().first;
    if (!isInOrder) return false;
    points.push_back(point);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  to = Curve::Lines(points);
  return true;
}

}  // namespace engine
