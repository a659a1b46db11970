#pragma once
#include <functional>
#include <string>
#include <utility>
#include <vector>
#include "tests/ui/PartState.h"

// Records how parts of the screen move, as text that a person can read: a heading for each act, then a line for each part that
// changes. In this example, the glow fades, and widens from 18 to 100 percent of its final width within two tenths of a second:
//   BoostBar/Glow     .998765432   wide 18 52 100
//
// The first column has a character for each tenth of a second. The first character shows the frame after the trigger.
//   1 to 9    the part's own opacity; 9 is opaque
//   .         the part is inactive or transparent
//   (blank)   the part's parent is hidden
//   *         particles are visible
//   x         the screen shakes
//
// Then follow the other changes: a word, and the values for each tenth of a second until the last change.
//   wide, high   size in percent of the final size
//   scaled       scale in percent
//   upright      scale of the height in percent of that of the width
//   x, y         distance to the final position, in units
//   turned       angle in degrees
//   full         visible share of a partly filled image, in percent
//   at           position of a part that has just appeared
// Texts, pictures and colours come last.
class MotionRecorder {
 public:
  // watched: recorded with all their descendants. shaken: the object that shakes with everything on it.
  MotionRecorder(std::vector<engine::Ref<engine::SceneObject>> watched, engine::Ref<engine::SceneObject> shaken)
      : watched(std::move(watched)), shaken(shaken) {}

  // true: records the position of each part that appears; false: only of copies that the game has made of a template
  bool recordsPositions = false;

  // Records the changes in the given number of tenths of a second after the trigger. run: advances the game by a time in s
  void RecordAct(const std::string& title, int tenths, const std::function<void()>& trigger, const std::function<void(float)>& run);

  void Compare(const std::string& name) const;  // compares the record with the stored one in tests/ui/motion/

 private:
  struct Part {
    engine::Ref<engine::SceneObject> object;
    PartStates states;
  };
  struct FinalState {  // of an object at the end of the last act
    engine::Ref<engine::SceneObject> object;
    std::string look;  // opacity, texts, pictures and colours; "" if the object was invisible
    PartState state;
  };
  struct Line {          // a line of the record; see above
    std::string parent;  // "" for the watched parts, and for lines about the whole screen
    std::string firstName;
    std::string lastName;  // "" if the line describes a single part
    std::string description;
  };
  struct Act {
    std::vector<Part> parts;  // recorded parts in order of appearance
    std::vector<Line> lines;
    std::string shaking;  // for each tenth of a second: x if the screen shakes, otherwise a dot
  };

  void Observe(engine::SceneObject& object, size_t tenth);  // also observes the object's children
  FinalState& FindOrAddFinalState(engine::SceneObject& object);
  bool IsShaking() const { return act.shaking.find('x') != std::string::npos; }
  void DescribePart(engine::SceneObject& object, PartStates states, size_t tenths);
  void AddLine(const std::string& parent, const std::string& name, const std::string& description);
  static std::string TextOf(const Line& line);

  std::vector<engine::Ref<engine::SceneObject>> watched;
  engine::Ref<engine::SceneObject> shaken;
  std::vector<FinalState> finalStates;
  Act act;             // the current one
  std::string record;  // the text of all acts
};
