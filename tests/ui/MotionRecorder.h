#pragma once
#include <algorithm>
#include <cmath>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>
#include "game/data/sheets/audio/sounds.h"
#include "tests/World.h"
#include "tests/ui/MotionText.h"
#include "tests/ui/PartChanges.h"

// Records how gauges move, as text that a person can read: grouped by act, with a line for each part that changes.
//   BoostBar/Glow     .998765432   wide 18 52 100
// Each character stands for a tenth of a second: the part's own opacity from 1 to 9, a dot while it is inactive or transparent, a *
// while particles are visible. Then follows what else changes, from the state before, tenth by tenth as long as it does: width and
// height in percent of their final values, scale, distance to the final position in units, angle, fill, texts, pictures and
// colours. Unchanged values are omitted.
class MotionRecorder {
 public:
  // shaken: the object that shakes with everything on it.
  MotionRecorder(std::vector<engine::Ref<engine::SceneObject>> watched, engine::Ref<engine::SceneObject> shaken)
      : watched(std::move(watched)), shaken(shaken) {}

  bool recordsPositions = false;  // true: records the positions of all new parts, not only those of copies

  // Records what happens within this many tenths of a second after the trigger. run: advances the game by so many seconds
  void RecordAct(
      const std::string& title, int tenths, const std::function<void()>& trigger, const std::function<void(float)>& run) {
    constexpr float oneFrame = 1 / 60.f, oneTenth = .1f;  // s
    parts.clear();
    lines.clear();
    shaking.clear();
    const std::set<std::string> previousSounds = PlayingSounds();
    std::set<std::string> newSounds;
    trigger();
    for (int i = 0; i < tenths; ++i) {
      run(i == 0 ? oneFrame : oneTenth);  // some changes take less than a tenth of a second
      for (const std::string& sound : PlayingSounds())
        if (!previousSounds.contains(sound)) newSounds.insert(sound);
      const engine::Vector2 position = engine::RectOf(*shaken).AnchoredPosition();
      shaking += engine::Magnitude(position) > .3f ? 'x' : '.';
      for (auto& gauge : watched) Observe(*gauge, size_t(i));
    }

    if (IsShaking()) AddLine("", "the screen shakes", shaking);
    for (auto& [object, states] : parts)
      if (object) DescribePart(*object, states, size_t(tenths));  // destroyed parts are covered by the line of their parent
    for (auto& sound : newSounds) AddLine("", "heard", sound);
    record += title + "\n";
    for (const Line& line : lines) record += TextOf(line);
  }

  void Compare(const std::string& name) const { MotionText::Compare(name, record); }

 private:
  struct Part {
    engine::Ref<engine::SceneObject> object;
    PartStates states;
  };
  struct FinalState {  // state of an object at the end of the last act
    engine::Ref<engine::SceneObject> object;
    std::string description;  // "" if it was invisible
    PartState state;
  };

  // ---- observation

  void Observe(engine::SceneObject& object, size_t tenth) {
    auto* const rect = dynamic_cast<engine::RectTransform*>(object.Transform().Get());
    if (!rect) return;
    auto part = std::ranges::find(parts, &object, [](const Part& known) { return known.object.Get(); });
    if (part == parts.end()) {
      if (!object.IsSwitchedOn() && FinalStateOf(object).description.empty()) return;
      part = parts.insert(parts.end(), {&object, {}});
    }
    const PartState state(*rect);
    part->states.resize(tenth);  // adds the tenths in which the parent was hidden
    part->states.push_back(state);
    if (!state.IsVisible()) return;
    for (auto& child : object.Children()) Observe(*child, tenth);
  }

  // Returns the ids of the interface's sounds that are playing.
  static std::set<std::string> PlayingSounds() {
    std::set<std::string> ids;
    for (const auto sound : Data_Audio::sounds())
      if (sound->id.starts_with("UI") && sound->IsPlaying()) ids.insert(sound->id);
    return ids;
  }

  bool IsShaking() const { return shaking.find('x') != shaking.npos; }

  FinalState& FinalStateOf(engine::SceneObject& object) {
    for (FinalState& finalState : finalStates)
      if (finalState.object == &object) return finalState;
    return finalStates.emplace_back(&object);
  }

  // ---- lines

  void DescribePart(engine::SceneObject& object, PartStates states, size_t tenths) {
    states.resize(tenths);  // adds the tenths at the end in which the parent was hidden
    std::string opacities;
    PartState end;  // the last state that is known
    for (const PartState& state : states) {
      opacities += state.opacity;
      if (state.IsKnown()) end = state;
    }

    FinalState& previous = FinalStateOf(object);
    PartStates history = states;
    if (previous.state.IsVisible()) history.insert(history.begin(), previous.state);
    std::string changes = PartChanges(history, end, IsShaking()).Movements();
    const bool isCopy = object.name.ends_with("(Clone)");  // positioned by code
    const bool hasPlace = isCopy || recordsPositions;
    if (previous.description.empty()) changes += PartChanges::InitialPlace(end, hasPlace, changes);
    const std::string words = PartChanges::Words(states);

    const std::string description = end.IsVisible() ? std::string(1, end.opacity) + words : "";
    const bool looksAsBefore = description == previous.description;
    previous.description = description;
    previous.state = end;

    const bool isSteady = changes.empty() && HasConstantOpacity(states, end.opacity);
    const bool isPlainGroup = end.IsVisible() && end.color.empty() && !hasPlace;  // players only see its children
    if (isSteady && (looksAsBefore || isPlainGroup)) return;
    const bool isGauge = std::ranges::count(watched, &object, [](auto& gauge) { return gauge.Get(); });
    const auto originalName = [](const std::string& name) { return name.substr(0, name.find("(Clone)")); };
    AddLine(isGauge ? "" : originalName(object.Parent()->name), originalName(object.name), opacities + "  " + changes + words);
  }
  static bool HasConstantOpacity(const PartStates& states, char opacity) {
    return std::ranges::all_of(states, [&](const PartState& state) { return !state.IsKnown() || state.opacity == opacity; });
  }

  struct Line {
    std::string parent;  // "" for gauges, and for lines about the whole screen
    std::string firstName;
    std::string lastName;  // "" if the line describes a single part
    std::string description;
  };

  // Neighbouring parts that do the same share a line, which names the first and the last one.
  void AddLine(const std::string& parent, const std::string& name, const std::string& description) {
    const bool doesTheSame =
        !lines.empty() && !parent.empty() && lines.back().parent == parent && lines.back().description == description;
    if (doesTheSame) lines.back().lastName = name;
    else lines.push_back({parent, name, /*lastName=*/"", description});
  }

  static std::string TextOf(const Line& line) {
    std::string text = "  ";
    if (!line.parent.empty()) text += line.parent + "/";
    text += line.firstName;
    if (!line.lastName.empty()) text += " to " + line.lastName;
    text.resize(std::max(text.size() + 1, MotionText::nameWidth), ' ');
    text += line.description;
    return text.substr(0, text.find_last_not_of(' ') + 1) + "\n";
  }

  std::vector<engine::Ref<engine::SceneObject>> watched;
  engine::Ref<engine::SceneObject> shaken;
  std::vector<FinalState> finalStates;
  std::string record;

  // ---- the current act
  std::vector<Part> parts;  // recorded parts in order of appearance
  std::vector<Line> lines;
  std::string shaking;  // x for each tenth of a second in which the screen shakes
};
