#include "tests/ui/MotionRecorder.h"
#include <algorithm>
#include <cmath>
#include <set>
#include "game/data/sheets/audio/sounds.h"
#include "tests/World.h"
#include "tests/ui/MotionText.h"
#include "tests/ui/PartChanges.h"

using namespace engine;

// Returns the ids of the interface's sounds that are playing.
static std::set<std::string> PlayingInterfaceSounds() {
  std::set<std::string> ids;
  for (const auto sound : Data_Audio::sounds())
    if (sound->id.starts_with("UI") && sound->IsPlaying()) ids.insert(sound->id);
  return ids;
}

void MotionRecorder::RecordAct(
    const std::string& title, int tenths, const std::function<void()>& trigger, const std::function<void(float)>& run) {
  constexpr float oneFrame = 1 / 60.f, oneTenth = .1f;  // s
  constexpr float minShake = .3f;                       // units
  act = {};
  const std::set<std::string> previousSounds = PlayingInterfaceSounds();
  std::set<std::string> newSounds;

  trigger();
  for (int i = 0; i < tenths; ++i) {
    run(i == 0 ? oneFrame : oneTenth);  // some changes take less than a tenth of a second
    for (const std::string& sound : PlayingInterfaceSounds())
      if (!previousSounds.contains(sound)) newSounds.insert(sound);
    const float shake = Magnitude(RectOf(*shaken).AnchoredPosition());
    act.shaking += shake > minShake ? 'x' : '.';
    for (auto& object : watched) Observe(*object, size_t(i));
  }

  if (IsShaking()) AddLine(/*parent=*/"", "the screen shakes", act.shaking);
  for (auto& [object, states] : act.parts)
    if (object) DescribePart(*object, states, size_t(tenths));  // the line of its parent shows that a destroyed part has gone
  for (auto& sound : newSounds) AddLine(/*parent=*/"", "heard", sound);

  record += title + "\n";
  for (const Line& line : act.lines) record += TextOf(line);
}

void MotionRecorder::Compare(const std::string& name) const { MotionText::Compare(name, record); }

// ---- observation

void MotionRecorder::Observe(SceneObject& object, size_t tenth) {
  auto* const rect = dynamic_cast<RectTransform*>(object.Transform().Get());
  if (!rect) return;
  auto part = std::ranges::find(act.parts, &object, [](const Part& known) { return known.object.Get(); });
  if (part == act.parts.end()) {
    const bool wasInvisible = FindOrAddFinalState(object).look.empty();
    if (!object.IsSwitchedOn() && wasInvisible) return;
    part = act.parts.insert(act.parts.end(), {&object, /*states=*/{}});
  }

  const PartState state(*rect);
  part->states.resize(tenth);  // adds a default state for each tenth in which the parent was hidden
  part->states.push_back(state);
  if (!state.IsVisible()) return;
  for (auto& child : object.Children()) Observe(*child, tenth);
}

MotionRecorder::FinalState& MotionRecorder::FindOrAddFinalState(SceneObject& object) {
  for (FinalState& finalState : finalStates)
    if (finalState.object == &object) return finalState;
  return finalStates.emplace_back(&object);
}

// ---- lines

static bool HasConstantOpacity(const PartStates& states, char opacity) {
  return std::ranges::all_of(states, [&](const PartState& state) { return !state.IsKnown() || state.opacity == opacity; });
}

static std::string OpacitiesOf(const PartStates& states) {
  std::string opacities;
  for (const PartState& state : states) opacities += state.opacity;
  return opacities;
}

// Returns the last state in which the part's parent was visible.
static PartState LastKnownState(const PartStates& states) {
  const auto found = std::ranges::find_if(states.rbegin(), states.rend(), &PartState::IsKnown);
  return found == states.rend() ? PartState() : *found;
}

// Adds a line for a part that moves, fades, or looks different from the end of the last act.
void MotionRecorder::DescribePart(SceneObject& object, PartStates states, size_t tenths) {
  states.resize(tenths);  // adds the tenths at the end in which the parent was hidden
  const PartState end = LastKnownState(states);
  const std::string words = PartChanges::Words(states);
  const std::string look = end.IsVisible() ? std::string(1, end.opacity) + words : "";
  const FinalState previous = std::exchange(FindOrAddFinalState(object), {&object, look, end});

  // Movements start where the part was at the end of the last act.
  PartStates history = states;
  if (previous.state.IsVisible()) history.insert(history.begin(), previous.state);
  std::string changes = PartChanges(history, end, IsShaking()).Movements();
  const bool isCopy = object.name.ends_with("(Clone)");  // made from a template while the game runs, and positioned by code
  const bool hasPlace = isCopy || recordsPositions;
  if (previous.look.empty()) changes += PartChanges::InitialPlace(end, hasPlace, changes);

  const bool looksAsBefore = look == previous.look;
  const bool isSteady = changes.empty() && HasConstantOpacity(states, end.opacity);
  const bool isPlainGroup = end.IsVisible() && end.color.empty() && !hasPlace;  // draws nothing; its children have their own lines
  if (isSteady && (looksAsBefore || isPlainGroup)) return;

  const bool isWatched = std::ranges::count(watched, &object, [](auto& other) { return other.Get(); });
  const auto originalName = [](const std::string& name) { return name.substr(0, name.find("(Clone)")); };
  const std::string parentName = isWatched ? "" : originalName(object.Parent()->name);
  AddLine(parentName, originalName(object.name), OpacitiesOf(states) + "  " + changes + words);
}

// Neighbouring parts with the same changes share a line, which names the first and the last of these parts.
void MotionRecorder::AddLine(const std::string& parent, const std::string& name, const std::string& description) {
  std::vector<Line>& lines = act.lines;
  const bool doesTheSame =
      !lines.empty() && !parent.empty() && lines.back().parent == parent && lines.back().description == description;
  if (doesTheSame) lines.back().lastName = name;
  else lines.push_back({parent, name, /*lastName=*/"", description});
}

std::string MotionRecorder::TextOf(const Line& line) {
  std::string text = "  ";
  if (!line.parent.empty()) text += line.parent + "/";
  text += line.firstName;
  if (!line.lastName.empty()) text += " to " + line.lastName;
  text.resize(std::max(text.size() + 1, MotionText::nameWidth), ' ');
  text += line.description;
  return text.substr(0, text.find_last_not_of(' ') + 1) + "\n";
}
