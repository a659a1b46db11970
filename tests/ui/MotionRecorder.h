#pragma once
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>
#include "engine/interface/ParticleImage.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/World.h"
#include "tests/ui/MotionText.h"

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

  bool recordsPositions = false;  // of all new parts, not only of copies

  // Records what happens within this many tenths of a second after the trigger. run: advances the game by so many seconds
  void RecordAct(
      const std::string& title, int tenths, const std::function<void()>& trigger, const std::function<void(float)>& run) {
    parts.clear();
    lines.clear();
    shaking.clear();
    const std::set<std::string> previousSounds = PlayingSounds();
    std::set<std::string> newSounds;
    trigger();
    for (int i = 0; i < tenths; ++i) {
      run(i ? .1f : 1 / 60.f);  // looks after the first frame already, since some changes take less than a tenth of a second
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
  // A part in one tenth of a second.
  struct State {
    static constexpr char parentHidden = ' ', invisible = '.', particles = '*';
    char opacity = parentHidden;  // as written in the record: one of these, or a digit
    // The rest is unknown while the parent is hidden.
    engine::Vector2 position;
    engine::Vector2 size;
    engine::Vector2 scale;
    float angle = 0;  // degrees
    float fill = 1;   // fraction
    std::string content;
    std::string color;
    bool IsKnown() const { return opacity != parentHidden; }
    bool IsVisible() const { return IsKnown() && opacity != invisible; }
  };
  using States = std::vector<State>;
  struct Part {
    engine::Ref<engine::SceneObject> object;
    States states;
  };
  struct FinalState {  // at the end of the last act
    engine::Ref<engine::SceneObject> object;
    std::string description;  // "" if it was invisible
    State state;
  };

  // ---- observation

  void Observe(engine::SceneObject& object, size_t tenth) {
    using namespace engine;
    auto* const rect = dynamic_cast<RectTransform*>(object.Transform().Get());
    if (!rect) return;
    auto part = std::ranges::find(parts, &object, [](const Part& known) { return known.object.Get(); });
    if (part == parts.end()) {
      if (!object.IsSwitchedOn() && FinalStateOf(object).description.empty()) return;
      part = parts.insert(parts.end(), {&object, {}});
    }
    const State state = StateOf(*rect);
    part->states.resize(tenth);  // adds the tenths in which the parent was hidden
    part->states.push_back(state);
    if (state.IsVisible())
      for (auto& child : object.Children()) Observe(*child, tenth);
  }

  static State StateOf(engine::RectTransform& rect) {
    using namespace engine;
    State state;
    state.position = Vector2(rect.LocalPosition()) + rect.Rect().Center();
    state.size = rect.Size();
    state.scale = Vector2(rect.LocalScale()) * 100.f;
    state.angle = rect.Angle();
    float alpha = rect.parts.group && rect.parts.group->IsEnabled() ? rect.parts.group->Alpha() : 1;
    Graphic* const graphic = rect.parts.graphic && rect.parts.graphic->IsEnabled() ? rect.parts.graphic : nullptr;
    if (graphic) {
      const Color color = graphic->GetColor() * graphic->Multiplier();
      alpha *= color.a;
      state.color = Hex(color);
    }
    auto* const particles = dynamic_cast<ParticleImage*>(graphic);
    if (particles && !(particles->System() && particles->System()->Count())) alpha = 0;
    if (graphic && !particles) DescribeContent(*graphic, state);
    state.opacity = rect.object->IsSwitchedOn() ? OpacityCharacter(alpha, /*isParticles=*/particles) : State::invisible;
    return state;
  }
  static void DescribeContent(engine::Graphic& graphic, State& state) {
    using namespace engine;
    if (auto* label = dynamic_cast<TextLabel*>(&graphic)) {
      state.content = label->Text().empty() ? "" : '"' + label->Text() + '"';
      std::ranges::replace(state.content, '\n', '/');
      state.size = Vector2(label->FontSize());
    } else if (auto* image = dynamic_cast<Image*>(&graphic)) {
      state.content = image->Sprite().starts_with("shape/") ? "" : image->Sprite();
      state.fill = image->FillAmount();
    } else if (const auto texture = graphic.OwnTexture()) state.content = texture->name;
  }
  static char OpacityCharacter(float alpha, bool isParticles) {
    const int opacity = int(std::lround(alpha * 9));
    if (opacity <= 0) return State::invisible;
    return isParticles ? State::particles : char('0' + std::min(opacity, 9));
  }

  static std::string Hex(engine::Color color) {
    char text[8];
    const auto digit = [](float channel) { return unsigned(std::clamp(int(std::lround(channel * 15)), 0, 15)); };
    std::snprintf(text, sizeof text, "#%X%X%X", digit(color.r), digit(color.g), digit(color.b));
    return text;
  }

  static std::set<std::string> PlayingSounds() {  // of the interface
    std::set<std::string> ids;
    for (const auto sound : Data_Audio::sounds())
      if (sound->id.starts_with("UI") && sound->IsPlaying()) ids.insert(sound->id);
    return ids;
  }

  bool IsShaking() const { return shaking.find('x') != shaking.npos; }

  // ---- description of a part

  FinalState& FinalStateOf(engine::SceneObject& object) {
    for (FinalState& finalState : finalStates)
      if (finalState.object == &object) return finalState;
    return finalStates.emplace_back(&object);
  }

  // Lists a number for each tenth of a second, as long as it changes; "" without a change. A value that differs by no more than
  // minChange repeats the last one: 10 11 14 14 becomes 10 10 14 with a minChange of 2.
  template <class F> static std::string Series(const States& states, const char* label, float minChange, F number) {
    std::vector<int> values;
    std::optional<float> last;
    for (const State& state : states) {
      if (!state.IsKnown()) continue;
      const float value = number(state);
      if (!last || std::abs(value - *last) > minChange) last = value;
      values.push_back(int(std::lround(*last)));
    }
    while (values.size() > 1 && values.back() == values[values.size() - 2]) values.pop_back();
    if (values.size() < 2) return "";
    std::string text = std::string(" ") + label;
    for (const int value : values) text += " " + std::to_string(value);
    return text;
  }

  // Lists the different words that the part has shown, such as texts or colours.
  template <class F> static std::string Words(const States& states, F word) {
    std::vector<std::string> words;
    for (const State& state : states)
      if (state.IsVisible() && !word(state).empty() && (words.empty() || words.back() != word(state))) words.push_back(word(state));
    constexpr size_t maxWords = 6;
    std::string text;
    if (words.size() <= maxWords) {
      for (auto& shownWord : words) text += " " + shownWord;
      return text;
    }
    // The text is counting. Its last value is only written if it has been reached.
    text = " " + words.front() + " ...";
    const bool hasEnded = word(states[states.size() - 2]) == word(states.back());
    return hasEnded ? text + " " + words.back() : text;
  }

  static bool Trembles(const States& states) {  // moves back and forth by a few units
    int reversals = 0;
    for (size_t i = 2; i < states.size(); ++i) {
      const float previousMovement = states[i - 1].position.y - states[i - 2].position.y;
      const float movement = states[i].position.y - states[i - 1].position.y;
      if (std::abs(movement) > .1f && std::abs(movement) < 3 && previousMovement * movement < 0) ++reversals;
    }
    return reversals >= 2;
  }

  // Describes all movements. end: the last state in which the parent was visible
  std::string DescribeMovements(const States& states, const State& end) const {
    const float minDistance = IsShaking() ? 12 : 3;  // units; parts above cars don't shake with the HUD
    const auto percent = [](float value, float endValue) { return 100 * value / (std::abs(endValue) < 1 ? 100 : endValue); };
    std::string movements = Series(states, "wide", 1.5f, [&](const State& s) { return percent(s.size.x, end.size.x); }) +
        Series(states, "high", 1.5f, [&](const State& s) { return percent(s.size.y, end.size.y); }) +
        Series(states, "scaled", 1.5f, [](const State& s) { return s.scale.x; }) +
        Series(states, "upright", 1.5f, [](const State& s) { return 100 * s.scale.y / std::max(s.scale.x, 1.f); }) +
        Series(states, "x", minDistance, [&](const State& s) { return s.position.x - end.position.x; }) +
        Series(states, "y", minDistance, [&](const State& s) { return s.position.y - end.position.y; }) +
        Series(states, "turned", 2, [](const State& s) { return s.angle; }) +
        Series(states, "full", 1.5f, [](const State& s) { return s.fill * 100; });
    if (!IsShaking() && Trembles(states)) movements += " trembles";
    return movements;
  }

  // Describes where a new part has appeared, as far as its movements don't say it.
  static std::string InitialPlace(const State& end, bool withPosition, const std::string& movements) {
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

  void DescribePart(engine::SceneObject& object, States states, size_t tenths) {
    states.resize(tenths);  // adds the tenths at the end in which the parent was hidden
    std::string opacities;
    State end;  // the last state that is known
    for (const State& state : states) {
      opacities += state.opacity;
      if (state.IsKnown()) end = state;
    }

    FinalState& previous = FinalStateOf(object);
    States history = states;
    if (previous.state.IsVisible()) history.insert(history.begin(), previous.state);
    std::string changes = DescribeMovements(history, end);
    const bool isCopy = object.name.ends_with("(Clone)");  // positioned by code
    const bool hasPlace = isCopy || recordsPositions;
    if (previous.description.empty()) changes += InitialPlace(end, hasPlace, changes);
    const std::string words = Words(states, [](const State& s) { return s.content; }) +
        Words(states, [](const State& s) { return s.color == "#FFF" ? "" : s.color; });

    const std::string description = end.IsVisible() ? end.opacity + words : "";
    const bool isSteady = changes.empty() &&
        std::ranges::all_of(states, [&](const State& state) { return !state.IsKnown() || state.opacity == end.opacity; });
    const bool isInteresting = !end.color.empty() || hasPlace || !end.IsVisible();  // groups without a graphic of their own aren't
    const bool isUnchanged = isSteady && (description == previous.description || !isInteresting);
    previous.description = description;
    previous.state = end;
    if (isUnchanged) return;
    const bool isGauge = std::ranges::count(watched, &object, [](auto& gauge) { return gauge.Get(); });
    const auto originalName = [](const std::string& name) { return name.substr(0, name.find("(Clone)")); };
    AddLine(isGauge ? "" : originalName(object.Parent()->name), originalName(object.name), opacities + "  " + changes + words);
  }

  // ---- lines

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
  std::vector<Part> parts;  // in order of appearance
  std::vector<Line> lines;
  std::string shaking;  // x for each tenth of a second in which the screen shakes
};
