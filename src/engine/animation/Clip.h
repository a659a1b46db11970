#pragma once
#include <string>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"

namespace engine {

enum class eShape : int;

// An animation of an object and its descendants, with events that call operations. Positions and angles are added to the rest pose,
// scales multiply it, so that a clip fits wherever its object is. The rest pose is the one in which the animation began.
// Properties are "x" "y" "z" (units), "angle" (degrees in the plane), "turnX" "turnY", "scale" "scaleX" "scaleY", "alpha" (of a
// group or a graphic, absolute), "active" (above 0.5), or any number that a component declares: "Camera.fieldOfView"
struct AnimationClip {
  struct Track {
    std::string path, property;  // path: below the animated object; "" is itself
    Curve curve;
  };
  struct Event {
    float time;
    // an operation that a component of the animated object declares, "FlipCard(2)"
    std::string call;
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
  ClipPose(const AnimationClip& clip, SceneObject& root);  // the current pose becomes the rest pose
  void Show(float time, float weight = 1);                 // weight: 0 for the rest pose, 1 for the clip
  void ShowRest();

 private:
  struct Target {
    const AnimationClip::Track* track;
    Ref<SceneObject> object;
    Ref<Component> component;
    int kind = 0;
    float rest = 0, shown = 0;
  };
  float Read(const Target& target) const;
  void Write(Target& target, float value);
  void FollowShape();
  std::vector<Target> targets;
  eShape shape{};  // screen shape that the rest positions are for
};

// Calls the events of a clip after `from` and up to `to`; with `begins` also those at `from`.
void CallEvents(const AnimationClip& clip, SceneObject& root, float from, float to, bool begins);
// Calls an operation, "FlipCard(2)", of the component that declares it. False if the object has no such component.
bool CallByName(SceneObject& object, std::string_view call);

// Plays one clip at a time on its object.
class ClipPlayer : public Component {
 public:
  const AnimationClip* Clip() const { return clip; }
  void Play();
  void Stop();
  void Rewind() { time = 0; }
  void Sample();  // applies the clip at the current time, at once
  bool IsPlaying() const { return playing; }
  float Time() const { return time; }
  void SetTime(float to) { time = to; }
  void SetSpeed(float to) { speed = to; }
  void SetUnscaled(bool to) { unscaled = to; }
  void Advance(float delta);
  void AtEnable() override;
  void AtDisable() override;

 private:
  const AnimationClip* clip = nullptr;
  ClipPose pose;
  float time = 0, speed = 1;
  bool playing = false, unscaled = false, begins = true;
};

}  // namespace engine
