#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {

enum class eShape : int;  // defined in Canvas.h

// An animation of an object and its descendants, with events that call operations. Positions and angles are added to the rest pose,
// scales multiply it, so that a clip fits wherever its object is. The rest pose is the one in which the animation began.
struct AnimationClip {
  struct Track {
    std::string path;  // below the animated object, or the name of any descendant; "" is the object itself
    // One of these:
    //   "x" "y" "z": position, in units
    //   "angle": degrees counterclockwise, as seen on the screen; "turnX" "turnY": degrees about the other axes
    //   "scale" "scaleX" "scaleY"
    //   "alpha": of a group or a graphic; replaces the value of the rest pose
    //   "active": the object is active while this is above 0.5
    //   "Camera.fieldOfView": any float that a component declares
    std::string property;
    Curve curve;
  };
  struct Event {
    float time;        // s
    std::string call;  // "FlipCard(2)": an operation that a component of the animated object declares
  };
  std::string name;
  float length = 0;  // s
  bool loops = false;
  std::vector<Track> tracks;
  std::vector<Event> events;  // sorted by time
};

// Applies a clip to one object, at any time of the clip.
class ClipPose {
 public:
  ClipPose() = default;
  ClipPose(const AnimationClip& clip, SceneObject& root);  // the current pose becomes the rest pose; `clip` must outlive this
  void Apply(float time, float weight = 1);                // weight: 0 for the rest pose, 1 for the clip
  void ApplyRestPose();

 private:
  // What a track changes. FindProperty lists the names of these properties in clips.
  enum class Kind { Position, Angle, Scale, ScaleOfAxis, Alpha, Active, Field };
  struct Property {
    Kind kind;
    int axis = 0;  // 0 to 2 for x to z, if the kind has axes
  };
  struct Target {
    const AnimationClip::Track* track;
    Ref<SceneObject> object;
    Property property;
    Ref<Component> component;    // for Kind::Field
    std::string_view fieldName;  // for Kind::Field
    float restValue = 0;         // value in the rest pose; 1 for Kind::Scale, since its values are factors of restScale
    Vector3 restScale{1};
    float appliedValue = 0;  // the value written last
  };
  static Property FindProperty(std::string_view name);
  static float Read(const Target& target);
  static void Write(Target& target, float value);
  static float Combine(Kind kind, float restValue, float clipValue);
  void AdaptToScreenShape();  // if a new screen shape has moved a rectangle, its new position becomes the rest position

  std::vector<Target> targets;
  eShape shape{};  // screen shape that the rest positions are for
};

// A part of a clip, in s. An event exactly at its end belongs to it, one at its start only if includesStart is set.
struct ClipPart {
  float from;
  float to;
  bool includesStart;
};
void CallEvents(const AnimationClip& clip, SceneObject& root, ClipPart part);  // calls the events of that part
// Calls an operation, "FlipCard(2)", of the component that declares it. Returns false if the object has no such component.
bool CallByName(SceneObject& object, std::string_view call);

}  // namespace engine
