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
  // Looks for the first time one frame after `trigger`, since some changes take less than a tenth of a second.
  void RecordAct(
      const std::string& title, int tenths, const std::function<void()>& trigger, const std::function<void(float)>& run) {
    parts.clear();
    shaking.clear();
    const std::set<std::string> previousSounds = PlayingSounds();
    std::set<std::string> newSounds;
    trigger();
    for (int i = 0; i < tenths; ++i) {
      run(i ? .1f : 1 / 60.f);
      for (const std::string& sound : PlayingSounds())
        if (!previousSounds.contains(sound)) newSounds.insert(sound);
      const engine::Vector2 position = engine::RectOf(*shaken).AnchoredPosition();
      shaking += engine::Magnitude(position) > .3f ? 'x' : '.';
      for (auto& gauge : watched) Observe(*gauge, size_t(i));
    }
    record += title + "\n";
    lastParent.clear();
    if (shaking.find('x') != shaking.npos) Write("", "the screen shakes", shaking);
    for (auto& [object, states] : parts)
      if (object) Write(*object, states, size_t(tenths));  // destroyed parts are covered by the line of their parent
    for (auto& sound : newSounds) Write("", "heard", sound);
  }

  void Compare(const std::string& name) const { MotionText::Compare(name, record); }

 private:
  struct State {
    char opacity = 0;  // as written in the record; 0 while the parent is invisible
    engine::Vector2 position;
    engine::Vector2 size;
    engine::Vector2 scale;
    float angle = 0, fill = 1;  // degrees; fraction
    std::string content;
    std::string color;
  };
  using States = std::vector<State>;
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
    auto found = std::ranges::find(parts, &object, [](auto& part) { return part.first.Get(); });
    if (found == parts.end()) {
      if (!object.IsSwitchedOn() && FinalStateOf(object).description.empty()) return;
      parts.push_back({&object, {}});
      found = parts.end() - 1;
    }
    found->second.resize(tenth + 1);
    State state = StateOf(*rect);
    const bool isVisible = state.opacity != '.';
    found->second.back() = std::move(state);
    if (isVisible)
      for (auto& child : object.Children()) Observe(*child, tenth);
  }

  static State StateOf(engine::RectTransform& rect) {
    using namespace engine;
    State state;
    float alpha = rect.parts.group && rect.parts.group->IsEnabled() ? rect.parts.group->Alpha() : 1;
    state.position = Vector2(rect.LocalPosition()) + rect.Rect().Center();
    state.size = rect.Size();
    state.scale = Vector2(rect.LocalScale()) * 100.f;
    state.angle = rect.Angle();
    bool isParticles = false;
    if (Graphic* const graphic = rect.parts.graphic; graphic && graphic->IsEnabled()) {
      const Color color = graphic->GetColor() * graphic->Multiplier();
      alpha *= color.a;
      state.color = Hex(color);
      if (auto* particles = dynamic_cast<ParticleImage*>(graphic)) {
        isParticles = true;
        alpha *= particles->System() && particles->System()->Count() ? 1 : 0;
      } else if (auto* label = dynamic_cast<TextLabel*>(graphic)) {
        state.content = label->Text().empty() ? "" : '"' + label->Text() + '"';
        std::ranges::replace(state.content, '\n', '/');
        state.size = Vector2(label->FontSize());
      } else if (auto* image = dynamic_cast<Image*>(graphic)) {
        state.content = image->Sprite().starts_with("shape/") ? "" : image->Sprite();
        state.fill = image->FillAmount();
      } else if (const auto texture = graphic->OwnTexture()) state.content = texture->name;
    }
    state.opacity = rect.object->IsSwitchedOn() ? OpacityCharacter(alpha, isParticles) : '.';
    return state;
  }
  static char OpacityCharacter(float alpha, bool isParticles) {
    const int opacity = int(std::lround(alpha * 9));
    if (opacity <= 0) return '.';
    return isParticles ? '*' : char('0' + std::min(opacity, 9));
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

  // ---- writing

  FinalState& FinalStateOf(engine::SceneObject& object) {
    for (FinalState& finalState : finalStates)
      if (finalState.object == &object) return finalState;
    return finalStates.emplace_back(&object);
  }

  // Lists a number for each tenth of a second while it changes by more than minChange; "" without a change.
  template <class F> static std::string Series(const States& states, const char* label, float minChange, F number) {
    std::vector<int> values;
    std::optional<float> last;
    for (const State& state : states) {
      if (!state.opacity) continue;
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
  template <class F> static std::string Words(const States& states, F word) {
    std::vector<std::string> words;
    for (const State& state : states)
      if (state.opacity && state.opacity != '.' && !word(state).empty() && (words.empty() || words.back() != word(state)))
        words.push_back(word(state));
    constexpr size_t maxWords = 6;  // with more words, the text is counting
    std::string text;
    for (auto& shownWord : words)
      if (words.size() <= maxWords || &shownWord == &words.front()) text += " " + shownWord;
    if (words.size() <= maxWords) return text;
    return text + " ..." + (word(states[states.size() - 2]) == word(states.back()) ? " " + words.back() : "");
  }

  static bool Trembles(const States& states) {  // moves back and forth by a few units
    int reversals = 0;
    for (size_t i = 2; i < states.size(); ++i) {
      const float previousMovement = states[i - 1].position.y - states[i - 2].position.y,
                  movement = states[i].position.y - states[i - 1].position.y;
      if (std::abs(movement) > .1f && std::abs(movement) < 3 && previousMovement * movement < 0) ++reversals;
    }
    return reversals >= 2;
  }

  // Neighbouring parts that do the same share a line, which names the first and the last one.
  void Write(const std::string& parent, const std::string& name, const std::string& description) {
    const bool isSame = !parent.empty() && parent == lastParent && description == lastDescription;
    if (isSame) record.resize(lastLine);
    else lastName = name;
    lastLine = record.size();
    lastParent = parent;
    lastDescription = description;
    std::string line = "  ";
    if (!parent.empty()) line += parent + "/";
    line += lastName;
    if (isSame) line += " to " + name;
    line.resize(std::max(line.size() + 1, MotionText::nameWidth), ' ');
    line += description;
    record += line.substr(0, line.find_last_not_of(' ') + 1) + "\n";
  }
  // Describes all movements. end: the last state in which the parent was visible
  std::string DescribeMovements(const States& states, const State& end) const {
    const float minDistance = shaking.find('x') == shaking.npos ? 3 : 12;  // units; parts above cars don't shake with the HUD
    const auto percent = [](float value, float end) { return 100 * value / (std::abs(end) < 1 ? 100 : end); };
    std::string movements = Series(states, "wide", 1.5f, [&](const State& s) { return percent(s.size.x, end.size.x); }) +
        Series(states, "high", 1.5f, [&](const State& s) { return percent(s.size.y, end.size.y); }) +
        Series(states, "scaled", 1.5f, [](const State& s) { return s.scale.x; }) +
        Series(states, "upright", 1.5f, [](const State& s) { return 100 * s.scale.y / std::max(s.scale.x, 1.f); }) +
        Series(states, "x", minDistance, [&](const State& s) { return s.position.x - end.position.x; }) +
        Series(states, "y", minDistance, [&](const State& s) { return s.position.y - end.position.y; }) +
        Series(states, "turned", 2, [](const State& s) { return s.angle; }) +
        Series(states, "full", 1.5f, [](const State& s) { return s.fill * 100; });
    if (minDistance < 12 && Trembles(states)) movements += " trembles";
    return movements;
  }
  void Write(engine::SceneObject& object, States& states, size_t tenths) {
    FinalState& previous = FinalStateOf(object);
    states.resize(tenths);
    std::string opacities, visibleOpacities;  // visibleOpacities: only while the parent was visible
    State end = states.back();
    for (State& state : states) {
      opacities += state.opacity ? state.opacity : ' ';
      if (!state.opacity) continue;
      visibleOpacities += state.opacity;
      end = state;
    }
    const bool wasVisible = previous.state.opacity && previous.state.opacity != '.';
    if (wasVisible) states.insert(states.begin(), previous.state);
    std::string changes = DescribeMovements(states, end);
    const bool isCopy = object.name.ends_with("(Clone)");  // positioned by code
    if (previous.description.empty()) {
      const auto add = [&](const char* label, float number) { changes += label + std::to_string(int(std::lround(number))); };
      if (isCopy || recordsPositions) {
        add(" at ", end.position.x);
        add(" ", end.position.y);
      }
      if (end.fill < .99f && changes.find("full") == changes.npos) add(" full ", end.fill * 100);
      if (std::abs(end.angle) > 1 && changes.find("turned") == changes.npos) add(" turned ", end.angle);
    }
    if (wasVisible) states.erase(states.begin());
    const std::string words = Words(states, [](const State& s) { return s.content; }) +
        Words(states, [](const State& s) { return s.color == "#FFF" ? "" : s.color; });
    const std::string description = end.opacity == '.' ? "" : end.opacity + words;
    const bool isSteady = visibleOpacities.find_first_not_of(visibleOpacities[0]) == visibleOpacities.npos && changes.empty();
    const bool hasNoGraphic = end.color.empty();  // only written when it moves or disappears
    const bool isUnchanged =
        isSteady && (previous.description == description || (hasNoGraphic && !isCopy && !recordsPositions && !description.empty()));
    previous.description = description;
    previous.state = end;
    if (isUnchanged) return;
    const bool isGauge = std::ranges::count(watched, &object, [](auto& gauge) { return gauge.Get(); });
    const auto originalName = [](const std::string& name) { return name.substr(0, name.find("(Clone)")); };
    Write(isGauge ? "" : originalName(object.Parent()->name), originalName(object.name), opacities + "  " + changes + words);
  }

  std::vector<engine::Ref<engine::SceneObject>> watched;
  engine::Ref<engine::SceneObject> shaken;
  std::vector<std::pair<engine::Ref<engine::SceneObject>, States>> parts;  // of the current act, in order of appearance
  std::vector<FinalState> finalStates;
  std::string shaking, record;  // shaking: x for each tenth of a second in which the screen shakes
  std::string lastParent;
  std::string lastName;
  std::string lastDescription;
  size_t lastLine = 0;  // offset of the last line in the record
};
