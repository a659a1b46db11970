#pragma once
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>
#include "tests/ui/PartState.h"

// Records how gauges move, as text that a person can read: grouped by act, with a line for each part that changes.
//   BoostBar/Glow     .998765432   wide 18 52 100
//
// First comes a character for each tenth of a second:
//   1 to 9    the part's own opacity
//   .         it is inactive or transparent
//   *         particles are visible
//   x         the screen shakes
// Then follows what else changes, from the state before, tenth by tenth as long as it does: width and height in percent of their
// final values, scale, distance to the final position in units, angle, fill, texts, pictures and colours. Here, the glow widens
// from 18 to 100 percent within two tenths. Unchanged values are omitted.
class MotionRecorder {
 public:
  // shaken: the object that shakes with everything on it.
  MotionRecorder(std::vector<engine::Ref<engine::SceneObject>> watched, engine::Ref<engine::SceneObject> shaken)
      : watched(std::move(watched)), shaken(shaken) {}

  // true: records the positions of all new parts, not only of those that are made from a template while the game runs
  bool recordsPositions = false;

  // Records what happens within this many tenths of a second after the trigger. run: advances the game by so many seconds
  void RecordAct(const std::string& title, int tenths, const std::function<void()>& trigger, const std::function<void(float)>& run);

  void Compare(const std::string& name) const;  // with the record of this name in tests/ui/motion/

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
  struct Line {
    std::string parent;  // "" for gauges, and for lines about the whole screen
    std::string firstName;
    std::string lastName;  // "" if the line describes a single part
    std::string description;
  };

  void Observe(engine::SceneObject& object, size_t tenth);  // and its children
  FinalState& FinalStateOf(engine::SceneObject& object);
  bool IsShaking() const { return shaking.find('x') != shaking.npos; }
  void DescribePart(engine::SceneObject& object, PartStates states, size_t tenths);
  void AddLine(const std::string& parent, const std::string& name, const std::string& description);
  static std::string TextOf(const Line& line);

  std::vector<engine::Ref<engine::SceneObject>> watched;
  engine::Ref<engine::SceneObject> shaken;
  std::vector<FinalState> finalStates;
  std::string record;

  // ---- the current act
  std::vector<Part> parts;  // recorded parts in order of appearance
  std::vector<Line> lines;
  std::string shaking;  // x for each tenth of a second in which the screen shakes
};
