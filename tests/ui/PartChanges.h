#pragma once
#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <string>
#include <vector>
#include "tests/ui/PartState.h"

// Describes how a part of the screen changes, from its states in each tenth of a second.
class PartChanges {
 public:
  // states: one for each tenth of a second, perhaps preceded by the part's state before the recording.
  // end: the last of these states in which the part's parent was visible. states and end have to outlive this object.
  // isScreenShaking: leaves out slight movements, which the shaking causes.
  PartChanges(const PartStates& states, const PartState& end, bool isScreenShaking)
      : states(states), end(end), isScreenShaking(isScreenShaking) {}

  // Returns all movements, such as " wide 18 52 100 x -30 -4 0": the part widens from 18 to 100 percent of its final width. It
  // starts 30 units to the left of its final position, and moves there.
  std::string Movements() const {
    struct Measure {
      const char* label;
      float minChange;
      std::function<float(const PartState&)> value;
    };
    // Parts above cars stay in place while the HUD shakes, so they seem to move by a few units.
    const float minDistance = isScreenShaking ? 12 : 3;  // units
    const auto percent = [](float value, float endValue) {
      const bool hasEndSize = std::abs(endValue) >= 1;
      return hasEndSize ? 100 * value / endValue : value;  // a part that ends without a size is measured in units
    };

    const Measure measures[] = {
        {"wide", 1.5f, [&](const PartState& state) { return percent(state.size.x, end.size.x); }},
        {"high", 1.5f, [&](const PartState& state) { return percent(state.size.y, end.size.y); }},
        {"scaled", 1.5f, [](const PartState& state) { return state.scale.x; }},
        // The scale of the height, in percent of that of the width: 100 unless the part is stretched
        {"upright", 1.5f, [](const PartState& state) { return 100 * state.scale.y / std::max(state.scale.x, 1.f); }},
        {"x", minDistance, [&](const PartState& state) { return state.position.x - end.position.x; }},
        {"y", minDistance, [&](const PartState& state) { return state.position.y - end.position.y; }},
        {"turned", 2, [](const PartState& state) { return state.angle; }},
        {"full", 1.5f, [](const PartState& state) { return state.fill * 100; }},
    };

    std::string movements;
    for (const Measure& measure : measures) movements += Series(measure.label, measure.minChange, measure.value);
    if (!isScreenShaking && Trembles()) movements += " trembles";
    return movements;
  }

  // Describes the position, fill and angle of a part that has just appeared, unless its movements already contain them.
  static std::string InitialPlace(const PartState& end, bool withPosition, const std::string& movements) {
    std::string place;
    const auto add = [&](const char* label, float number) { place += label + std::to_string(int(std::lround(number))); };
    if (withPosition) {
      add(" at ", end.position.x);
      add(" ", end.position.y);
    }
    if (end.fill < .99f && movements.find("full") == movements.npos) add(" full ", end.fill * 100);
    if (std::abs(end.angle) > 1 && movements.find("turned") == movements.npos) add(" turned ", end.angle);
    return place;
  }

  // Lists the different texts or pictures that the part has shown, and its colours other than white.
  static std::string Words(const PartStates& states) {
    return DifferentWords(states, [](const PartState& state) { return state.content; }) +
        DifferentWords(states, [](const PartState& state) { return state.color == "#FFF" ? "" : state.color; });
  }

 private:
  using WordOf = std::function<std::string(const PartState&)>;

  // Lists a number for each tenth of a second, until it stops changing; "" if it never changes. Changes of up to minChange are
  // ignored: with a minChange of 2, 10 11 14 14 becomes 10 10 14.
  std::string Series(const char* label, float minChange, const std::function<float(const PartState&)>& number) const {
    std::vector<int> values;
    std::optional<float> last;
    for (const PartState& state : states) {
      if (!state.IsKnown()) continue;
      const float value = number(state);
      if (!last || std::abs(value - *last) > minChange) last = value;
      values.push_back(int(std::lround(*last)));
    }

    while (values.size() > 1 && values.back() == values[values.size() - 2]) values.pop_back();
    const bool neverChanges = values.size() < 2;
    if (neverChanges) return "";

    std::string text = std::string(" ") + label;
    for (const int value : values) text += " " + std::to_string(value);
    return text;
  }

  // Returns true if the part moves up and down by small distances.
  bool Trembles() const {
    constexpr float minMovement = .1f, maxMovement = 3;  // units within a tenth of a second
    int reversals = 0;
    for (size_t i = 2; i < states.size(); ++i) {
      const float previousMovement = states[i - 1].position.y - states[i - 2].position.y;
      const float movement = states[i].position.y - states[i - 1].position.y;
      const bool isSmall = std::abs(movement) > minMovement && std::abs(movement) < maxMovement;
      const bool isReversed = previousMovement * movement < 0;
      if (isSmall && isReversed) ++reversals;
    }
    return reversals >= 2;
  }

  // Lists the words in order, without repetitions. Of more than maxWords, only the first and the last.
  static std::string DifferentWords(const PartStates& states, const WordOf& wordOf) {
    std::vector<std::string> words;
    for (const PartState& state : states) {
      const std::string word = state.IsVisible() ? wordOf(state) : "";
      if (!word.empty() && (words.empty() || words.back() != word)) words.push_back(word);
    }

    constexpr size_t maxWords = 6;  // a part with more different texts shows a number that counts, such as a score
    if (words.size() > maxWords) {
      const bool isStillCounting = wordOf(states[states.size() - 2]) != wordOf(states.back());
      return " " + words.front() + " ..." + (isStillCounting ? "" : " " + words.back());
    }

    std::string text;
    for (const std::string& word : words) text += " " + word;
    return text;
  }

  const PartStates& states;
  const PartState& end;
  const bool isScreenShaking;
};
